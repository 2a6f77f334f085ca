import { apiRuntimeConfig } from '../account/api-runtime';
import { authStore } from '../account/auth-store';
import { createScope, heldDemoScope, type OfflineRuntimeScope } from './scope-holder';
import { sha256Namespace } from './sha256-namespace';

/** Shared by everyone who has no store yet, whatever their business. */
export const UNAVAILABLE_SCOPE = createScope({
  key: 'production:unavailable',
  databaseName: 'brivel_offline_unavailable',
});

// The same owner always gets the identical record, so whatever is keyed by it is not rebuilt.
const ownerScopes = new Map<string, OfflineRuntimeScope>();

/** The scope of one account at one store of one service, or a stand-in while nobody is fully signed in. */
export function productionOfflineRuntimeScope(account = authStore.getState()): OfflineRuntimeScope {
  const { token, tenantSlug, profileId, storeId } = account;
  if (!token || !tenantSlug || !profileId || !storeId) return UNAVAILABLE_SCOPE;

  const ownerKey = JSON.stringify([apiRuntimeConfig.baseUrl, tenantSlug.trim().toLowerCase(), profileId, storeId]);
  let scope = ownerScopes.get(ownerKey);
  if (!scope) {
    const databaseName = `brivel_owner_${sha256Namespace(ownerKey)}`;
    scope = createScope({ key: `production:${ownerKey}`, ownerKey, databaseName });
    ownerScopes.set(ownerKey, scope);
  }
  return scope;
}

export function getActiveOfflineRuntimeScope(account = authStore.getState()): OfflineRuntimeScope {
  return heldDemoScope() ?? productionOfflineRuntimeScope(account);
}

export function isOfflineRuntimeScopeActive(scope: OfflineRuntimeScope): boolean {
  return scope.key === getActiveOfflineRuntimeScope().key;
}

export function scopedOfflineStorageKey(key: string, scope = getActiveOfflineRuntimeScope()): string {
  return `${scope.storagePrefix}${key}`;
}
