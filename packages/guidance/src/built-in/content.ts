import type { GuidanceCatalog } from '@brivel/records';
import { ACTIONS } from './actions';
import { aiProviderSetup } from './guides/ai-provider-setup';
import { cannabisCheckoutBlocked } from './guides/cannabis-checkout-blocked';
import { cannabisDav2iSetup } from './guides/cannabis-dav2i-setup';
import { cannabisOperationsTour } from './guides/cannabis-operations-tour';
import { catalogItemUnavailable } from './guides/catalog-item-unavailable';
import { drawerSetupTest } from './guides/drawer-setup-test';
import { ordersSavedOrderRecovery } from './guides/orders-saved-order-recovery';
import { paymentsMethodUnavailable } from './guides/payments-method-unavailable';
import { paymentsReaderConnect } from './guides/payments-reader-connect';
import { paymentsStripeSetup } from './guides/payments-stripe-setup';
import { printerRecoverPaidOrder } from './guides/printer-recover-paid-order';
import { printerSetup } from './guides/printer-setup';
import { restaurantRouting } from './guides/restaurant-routing';
import { retailFastCheckout } from './guides/retail-fast-checkout';
import { scaleSetup } from './guides/scale-setup';
import { scannerSetup } from './guides/scanner-setup';
import { storeFirstSale } from './guides/store-first-sale';
import { storeRegisterBasics } from './guides/store-register-basics';
import { syncPendingOrders } from './guides/sync-pending-orders';

/** After any change here or in a guide, also of the order of fields, run `npm run hash-guides`. */
export const CATALOG_CONTENT: GuidanceCatalog = {
  schemaVersion: 1,
  version: '2026.10.8.2',
  actions: ACTIONS,
  guides: [
    storeFirstSale,
    storeRegisterBasics,
    paymentsMethodUnavailable,
    paymentsStripeSetup,
    paymentsReaderConnect,
    printerSetup,
    printerRecoverPaidOrder,
    drawerSetupTest,
    scannerSetup,
    scaleSetup,
    catalogItemUnavailable,
    ordersSavedOrderRecovery,
    syncPendingOrders,
    restaurantRouting,
    retailFastCheckout,
    cannabisDav2iSetup,
    cannabisCheckoutBlocked,
    cannabisOperationsTour,
    aiProviderSetup,
  ],
};
