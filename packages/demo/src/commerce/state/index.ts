export {
  DAY_MS,
  demoMoney,
  demoStoreName,
  demoTenantName,
  findGuest,
  findProduct,
  priceFields,
  QUOTE_LIFETIME_MS,
  sideTable,
  takeId,
  YEAR_MS,
} from './state-helpers';
export type * from './state.types';
