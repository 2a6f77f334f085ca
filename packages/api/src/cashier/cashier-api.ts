import { brivelApi } from '../facade';
import { catalogAccess } from './catalog-access';
import { guestAccess } from './guest-access';
import { orderAccess } from './order-access';
import { paymentAccess } from './payment-access';
import { reportAccess } from './report-access';
import { signIn } from './sign-in';
import { storeAccess } from './store-access';

/** The service in the register's own words. Most operations are a business area's, passed on unchanged. */
export const cashierApi = {
  auth: signIn,
  resolveTenantForUsername: brivelApi.auth.resolveTenant,
  workforce: brivelApi.workforce,
  ...storeAccess,
  ...guestAccess,
  ...catalogAccess,
  ...paymentAccess,
  ...orderAccess,
  ...reportAccess,
};

export const { cdsLegacyOrderWindowMillis } = brivelApi.bootstrap;
