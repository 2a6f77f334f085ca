export { parseTaxRateFromSetting as parseTaxRate } from '@brivel/sale-rules';
export { getCapabilities } from './active-payment-methods';
export { mapGuest, mapGuests } from './guests';
export { listReply } from './list-reply';
export { filterPaymentCapabilitiesForLegacyPos, mapPaymentCapabilities } from './payment-capabilities';
export { DEFAULT_CASH_PRICE_DISCLAIMER, mapPricingPolicy } from './pricing';
export { mapCategories, mapProducts } from './products';
export { type BootstrapSource, buildBootstrapSnapshot, mapStoreContext, type StoreContextSource } from './snapshot';
export { mapCheckoutFields, mapOrderTypes, mapTables, pickSelectedStore } from './store-setup';
