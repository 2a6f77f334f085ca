import { localDemoStorageKey } from '../local-demo/local-demo-session';

/** The namespace of everything that the device keeps for one owner: queues, caches, ledgers, the database. */
export interface OfflineRuntimeScope {
  /** Two scopes are the same namespace exactly when their keys are equal. */
  readonly key: string;
  /** Only on the scope of a fully signed-in production account. */
  readonly ownerKey?: string;
  readonly databaseName: string;
  readonly storagePrefix: string;
  readonly migrateLegacyStorage: boolean;
}

export function createScope(
  names: Pick<OfflineRuntimeScope, 'key' | 'ownerKey' | 'databaseName'>,
): OfflineRuntimeScope {
  return Object.freeze({ ...names, storagePrefix: `${names.databaseName}_`, migrateLegacyStorage: false });
}

const LEGACY_PRODUCTION_SCOPE: OfflineRuntimeScope = Object.freeze({
  ...createScope({ key: 'production', databaseName: 'brivel_offline' }),
  migrateLegacyStorage: true,
});

let held = LEGACY_PRODUCTION_SCOPE;

export const isDemoScope = (scope: OfflineRuntimeScope): boolean => scope.key.startsWith('demo:');

/** Only a demo's scope is taken from the holder; the production scope follows the account. */
export const heldDemoScope = (): OfflineRuntimeScope | null => (isDemoScope(held) ? held : null);

/** For the app's root alone. Nobody is notified. */
export function setActiveOfflineRuntimeScope(scope: OfflineRuntimeScope): void {
  held = scope;
}

export const isProductionOfflineRuntime = (): boolean => !isDemoScope(held);

/** FNV-1a, 32 bits, over UTF-16 code units. */
function fnv1a(text: string): number {
  let hash = 2166136261;
  for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), 16777619);
  return hash >>> 0;
}

export function demoOfflineRuntimeScope(sessionId: string, issuedAt: number): OfflineRuntimeScope {
  const slug = sessionId
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9_-]+/g, '_')
    .replace(/^_+|_+$/g, '')
    .slice(0, 32);
  const time = Math.trunc(issuedAt).toString(36);
  const hash = fnv1a(`${sessionId}:${issuedAt}`).toString(36);
  const demoId = `${slug || 'session'}_${time}_${hash}`;
  return createScope({ key: `demo:${demoId}`, databaseName: `brivel_demo_offline_${demoId}` });
}

/**
 * The key of an entry of the account, the stored session or the workspace. A demo of either kind gets its own, so
 * that signing out of it or choosing a cashier in it leaves the real register's entries alone.
 */
export function sessionStorageKey(key: string): string {
  const localDemoKey = localDemoStorageKey(key);
  if (localDemoKey !== key) return localDemoKey;
  return `${heldDemoScope()?.storagePrefix ?? ''}${key}`;
}

/** Call it before a wait. The entries stop being current when a demo starts, ends or is replaced. */
export function captureSessionEntries(): { readonly areCurrent: () => boolean } {
  const prefix = sessionStorageKey('');
  return { areCurrent: () => sessionStorageKey('') === prefix };
}
