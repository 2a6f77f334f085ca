import {
  authStore,
  getActiveCashierSession,
  getActiveOfflineRuntimeScope,
  scopedOfflineStorageKey,
  subscribeActiveCashierSession,
  type OfflineRuntimeScope,
} from '@brivel/core';
import { createPrintJobId } from './job-keys';
import type { PrintJobOwner, PrintQueueOwner, QueuedPrintJob } from './queue.types';
import { profilesAgree, type ActiveWebShellScope, type WebShellScopes } from './web-shell-scope';

/** Who is printing, taken at the start of an operation of the queue. */
export interface PrintQueueContext {
  readonly runtime: OfflineRuntimeScope;
  readonly owner: PrintJobOwner | null;
  readonly storageKey: string;
  readonly sessionId: string;
}

function nativeOwner(): PrintQueueOwner | null {
  const account = authStore.getState();
  const tenantSlug = account.tenantSlug?.trim();
  if (!account.isAuthenticated || !account.token || !tenantSlug) return null;
  const { stationId, profileId, cashierId } = getActiveCashierSession();
  return { tenantSlug, storeId: account.storeId, stationId, profileId: account.profileId ?? profileId, cashierId };
}

/** The hosted page prints only as the business and the person that the device itself is signed in as. */
function ownerUnder(webShell: ActiveWebShellScope | null): PrintQueueOwner | null {
  const native = nativeOwner();
  if (!webShell) return native;
  const { owner } = webShell;
  if (!owner || !native) return null;
  return owner.tenantSlug === native.tenantSlug && profilesAgree(owner.profileId, native.profileId) ? owner : null;
}

export function watchQueueOwner(webShell: WebShellScopes, onNewSession: () => void) {
  let lastIdentity: string | undefined;
  let sessionId = '';

  function observeIdentity(): PrintQueueOwner | null {
    const scope = webShell.getActive();
    const owner = ownerUnder(scope);
    const identity = JSON.stringify([scope?.identity ?? 'native', owner]);
    if (identity !== lastIdentity) {
      lastIdentity = identity;
      sessionId = createPrintJobId();
      onNewSession();
    }
    return owner;
  }

  // Looking only when printing would miss a cashier who left and came back in between.
  authStore.subscribe(observeIdentity);
  subscribeActiveCashierSession(observeIdentity);
  webShell.subscribe(observeIdentity);

  function takeContext(): PrintQueueContext {
    const owner = observeIdentity();
    const runtime = getActiveOfflineRuntimeScope();
    const ownerName = owner ? encodeURIComponent(JSON.stringify(owner)) : 'unowned';
    return {
      runtime,
      owner: owner && { ...owner, sessionId },
      storageKey: scopedOfflineStorageKey(`mobile_print_jobs_v1:scope:${ownerName}`, runtime),
      sessionId,
    };
  }

  function isCurrent({ runtime, storageKey, sessionId: taken }: PrintQueueContext): boolean {
    const now = takeContext();
    return now.runtime.key === runtime.key && now.storageKey === storageKey && now.sessionId === taken;
  }

  return { takeContext, isCurrent };
}

/** A demo prints without anybody signed in. */
export function mayPrint({ owner, runtime }: PrintQueueContext): boolean {
  return owner !== null || runtime.key.startsWith('demo:');
}

export function belongsTo(job: QueuedPrintJob, { owner }: PrintQueueContext): boolean {
  return JSON.stringify(job.owner ?? null) === JSON.stringify(owner);
}

export function hasSameOwnerInAnySession(job: QueuedPrintJob, { owner }: PrintQueueContext): boolean {
  const fields = ['tenantSlug', 'storeId', 'stationId', 'profileId', 'cashierId'] as const;
  return fields.every((field) => job.owner?.[field] === owner?.[field]);
}
