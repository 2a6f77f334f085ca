import { sessionRepository } from '@brivel/api';
import { authStore, finishAll, workspaceStore } from '@brivel/core';
import { device, type Stop } from '@brivel/device';

/**
 * An expired session ends only the account. Its cashier, station, drawer and finished wizards must not pass to the
 * next sign-in, which may be another business's. This listens to the store itself, because a sign-out has the
 * navigator built anew before that could see the change in its properties.
 */
export function forgetRegisterOnSignOut(): Stop {
  return authStore.subscribe((account, previous) => {
    if (account.isAuthenticated || !previous.isAuthenticated) return;
    finishAll([sessionRepository.clearSession(), workspaceStore.clearWorkspace()]).catch((error: unknown) =>
      device.log.warn('The register of the ended session could not be cleared.', error),
    );
  });
}
