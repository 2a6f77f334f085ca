import { sessionRepository } from '@brivel/api';
import { authStore, forgetLeftRegister, restoreLeftRegister, workspaceStore } from '@brivel/core';
import { device } from '@brivel/device';

/** Goes on with the register that was open when the last session expired here, behind its lock. */
export async function resumeLeftRegister(): Promise<void> {
  try {
    // Somebody works at another one by now, for example since an offline PIN.
    if (workspaceStore.getState().selectedCashierId !== null) return await forgetLeftRegister();
    if (!(await restoreLeftRegister(authStore.getState()))) return;
    await workspaceStore.hydrateWorkspace();
    await sessionRepository.hydrateStoredSession();
  } catch (error) {
    device.log.warn('The open register could not be taken up again.', error);
  }
}
