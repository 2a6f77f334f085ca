export { MOBILE_RLD_INVENTORY_SYNC_INTERVAL_MS } from './daily-inventory';
export * from './instance';
export { mobileRldCacheTenant, mobileRldInventoryScope, type RldInventoryContext } from './inventory-scope';
export { mobileRldCatalogCanReplaceVisibleProducts } from './live-catalog';
export type * from './live-catalog.types';
export { reportMobileRldSyncFailure } from './sync-failure-report';
