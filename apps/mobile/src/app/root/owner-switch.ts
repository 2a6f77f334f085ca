import {
  authStore,
  connectivityStore,
  demoOfflineRuntimeScope,
  productionOfflineRuntimeScope,
  restoreProductionApiRuntime,
  setActiveOfflineRuntimeScope,
  type OfflineRuntimeScope,
} from '@brivel/core';
import { activateDemoRuntimeSession, exitDemoAndRestoreProductionSession, type MobileDemoSession } from '@brivel/demo';
import { device } from '@brivel/device';
import { clearUnlessSignedIn } from '../session';

/** Whose data the process works on: a demo's, or with null the real business's. */
export type Owner = MobileDemoSession | null;

export interface SwitchOutcome {
  /** Scope, addresses and account all belong to this one, also after a failure. */
  readonly owner: Owner;
  /** Wrapped, since anything can be thrown. */
  readonly failure?: { readonly error: unknown };
}

export function scopeOf(owner: Owner): OfflineRuntimeScope {
  return owner ? demoOfflineRuntimeScope(owner.sessionId, owner.issuedAt) : productionOfflineRuntimeScope();
}

async function install(owner: Owner): Promise<void> {
  // First, so that whoever answers the change of account already writes into the new owner's storage.
  setActiveOfflineRuntimeScope(scopeOf(owner));
  if (owner) {
    activateDemoRuntimeSession(owner);
    // A local demo always answers. That the real service didn't must not hold its screens back.
    if (owner.runtime === 'local') connectivityStore.recordSuccess();
  } else {
    restoreProductionApiRuntime();
    await exitDemoAndRestoreProductionSession();
    await clearUnlessSignedIn();
  }
}

/** Takes back a switch that failed half-way, or sales would be written into the other owner's storage. */
export async function fallBackTo(owner: Owner, error: unknown): Promise<SwitchOutcome> {
  await install(owner).catch((next: unknown) => device.log.warn('The failed demo switch could not be undone.', next));
  return { owner, failure: { error } };
}

/** Never fails: the outcome tells where the process stands. */
export async function switchOwner(from: Owner, to: Owner): Promise<SwitchOutcome> {
  try {
    await install(to);
    return { owner: to };
  } catch (error) {
    const hasLeftDemo = to === null && authStore.getState().token !== from?.auth.accessToken;
    return hasLeftDemo ? { owner: null, failure: { error } } : fallBackTo(from, error);
  }
}
