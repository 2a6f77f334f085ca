export { DAY_MS, HOUR_MS, MINUTE_MS, QUOTE_LIFETIME_MS, YEAR_MS } from './durations';
export { demoMoney, priceFields } from './prices';
export { findGuest, findProduct, sideTable, takeId } from './state-tables';
export { DEMO_ADDRESS, demoStoreName, demoTenantName } from './store-identity';
export type * from './state.types';
