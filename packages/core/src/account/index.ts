export {
  activateDemoApiRuntime,
  apiRuntimeConfig,
  assertDemoApiRuntimeConfigured,
  restoreProductionApiRuntime,
} from './api-runtime';
export { authStore, SIGNED_OUT_ACCOUNT, type AuthProfile, type AuthState } from './auth-store';
export { clearAuthToken, readAuthToken, writeAuthToken } from './auth-token';
export {
  createBrivelStore,
  type BrivelBootstrap,
  type BrivelStoreState,
  type StoreIdPersistence,
} from './business-store';
export {
  buildLegacyIdentityKey,
  clearLegacySessionStorage,
  getStoredValue,
  legacySessionKeys,
  removeStoredValue,
  selectedStoreStorageKey,
  setStoredValue,
} from './stored-values';
export { useAuthStore } from './use-auth-store';
export { holdSignIn, signInKey, tokenKey } from './sign-in-key';
