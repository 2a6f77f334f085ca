import { sessionRepository } from '@brivel/api';
import {
  authStore,
  getActiveCashierSession,
  resetActiveCashierSession,
  setActiveCashierSession,
  SIGNED_OUT_ACCOUNT,
  workspaceStore,
} from '@brivel/core';
import { clearDemoSession } from './stored-demo';

/** Empties account, workspace and cashier session in memory, and gives the way to put them back. */
function takeIdentityAway(): () => void {
  const account = authStore.getState();
  const workspace = workspaceStore.getState();
  const cashier = getActiveCashierSession();
  resetActiveCashierSession();
  authStore.setState(SIGNED_OUT_ACCOUNT);
  return () => {
    authStore.setState(account);
    workspaceStore.setState(workspace);
    setActiveCashierSession(cashier);
  };
}

/**
 * For the app's root, after it has restored the production addresses and scope. When the stored demo can't be removed
 * it fails with the demo's identity still in place, and the root goes back into the demo.
 */
export async function exitDemoAndRestoreProductionSession(): Promise<void> {
  // Before the first wait: the real service would refuse the demo's token, and that refusal would remove the real one.
  const putIdentityBack = takeIdentityAway();
  try {
    await clearDemoSession();
  } catch (error) {
    putIdentityBack();
    throw error;
  }
  await authStore.hydrate();
  await workspaceStore.hydrateWorkspace();
  await sessionRepository.hydrateStoredSession();
}
