import { ACCOUNT_PATHS } from './account';
import { CATALOG_PATHS } from './catalog';
import { GUEST_PATHS } from './guests';
import { ORDER_PATHS } from './orders';
import { PAYMENT_PATHS } from './payments';
import { REPORT_PATHS } from './reports';
import { STORE_SETUP_PATHS } from './store-setup';

/**
 * The service's paths, relative to the API base: a text, or a function of the values that go into it. Keys name
 * operations, so several hold the same path. A function's arguments need not stand in the order of the path.
 */
export const Endpoint = {
  ...ACCOUNT_PATHS,
  ...STORE_SETUP_PATHS,
  ...CATALOG_PATHS,
  ...ORDER_PATHS,
  ...PAYMENT_PATHS,
  ...GUEST_PATHS,
  ...REPORT_PATHS,
} as const;
