import { sessionRepository } from '@brivel/api';
import { authStore, EMPTY_WORKSPACE, resetActiveCashierSession, workspaceStore } from '@brivel/core';
import { clearPendingGuestHandoffs } from '@brivel/guests';
import { scrubRestaurantCheckpointGuestIdentity } from '@brivel/offline';

/** Signs the device out. Every screen sees that at once, and no failure of storage or service can undo it. */
export async function clearMobileSession(): Promise<void> {
  // First, so that the request still carries the credentials that it revokes.
  const logout = sessionRepository.revokeSession();

  clearPendingGuestHandoffs();
  resetActiveCashierSession();
  const accountRemoved = authStore.clearAuth();
  workspaceStore.setState(EMPTY_WORKSPACE);

  await Promise.allSettled([
    logout,
    accountRemoved,
    sessionRepository.clearSession(),
    scrubRestaurantCheckpointGuestIdentity(),
    workspaceStore.clearWorkspace(),
  ]);
}
