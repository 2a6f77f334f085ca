export { cashierApi, cdsLegacyOrderWindowMillis } from './cashier-api';
export {
  clearCachedStripeProcessingFees,
  fetchStripeProcessingFeesWithCache,
  readCachedStripeProcessingFees,
  STRIPE_PROCESSING_FEE_CACHE_TTL_MS,
  writeCachedStripeProcessingFees,
} from './processing-fee-cache';
export { type LoginDevice, type LoginRequest, primeDeviceId } from './sign-in';
export type { StoreReader } from './store-access';
export { tenantRegistryApi, tenantRequest } from './tenant-registry';
