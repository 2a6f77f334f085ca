import { sessionRepository } from '@brivel/api';
import { authStore, forgetLeftRegister, restoreLeftRegister, workspaceStore } from '@brivel/core';
import { device } from '@brivel/device';

/** Goes on with the register that was open when the last session expired here, behind its lock. */
export async function resumeLeftRegister(): Promise<void> {
  try {
    // Somebody has opened one since, for example with an offline PIN.
    if (workspaceStore.getState().isWorkspaceReady) return await forgetLeftRegister();
    if (!(await restoreLeftRegister(authStore.getState()))) return;
    await Promise.all([workspaceStore.hydrateWorkspace(), sessionRepository.hydrateStoredSession()]);
  } catch (error) {
    device.log.warn('The open register could not be taken up again.', error);
  }
}
