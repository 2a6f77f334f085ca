export {
  DAY_MS,
  DEMO_ADDRESS,
  demoMoney,
  demoStoreName,
  demoTenantName,
  findGuest,
  findProduct,
  HOUR_MS,
  MINUTE_MS,
  priceFields,
  QUOTE_LIFETIME_MS,
  sideTable,
  takeId,
  YEAR_MS,
} from './state-helpers';
export type * from './state.types';
