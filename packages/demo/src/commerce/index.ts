export { handleLocalDemoCommerce } from './backend';
export { getLocalDemoState, resetLocalDemoData } from './businesses';
export { assertFullPayment, markPaid, recordPayment } from './orders/order-payments';
export { createOrder } from './orders/save-order';
export { localDemoCannabisCatalog, type DemoCannabisEntry } from './seed/cannabis-catalog';
export { type ProductRow, seedPlainCatalog } from './seed/products';
export { createLocalDemoState, type DemoTrade } from './seed/seed';
export {
  demoMoney,
  type DemoCategory,
  type DemoOrder,
  type DemoOrderLine,
  type DemoPayment,
  type DemoProduct,
  type LocalDemoState,
} from './state';
