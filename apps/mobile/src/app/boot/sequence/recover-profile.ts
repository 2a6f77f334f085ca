import { sessionRepository } from '@brivel/api';
import { authStore } from '@brivel/core';
import { device } from '@brivel/device';
import { accountProfileOf } from '../../session';

/** A sign-in whose profile read failed leaves an account without id and role, and so without its rights. */
export async function recoverMissingProfile(isCurrent: () => boolean): Promise<void> {
  if (authStore.getState().profileId !== null) return;
  try {
    const profile = await sessionRepository.fetchProfile();
    if (isCurrent() && authStore.getState().profileId === null) authStore.setProfile(accountProfileOf(profile));
  } catch (error) {
    // The next boot run asks again.
    if (isCurrent()) device.log.warn('The profile could not be read.', error);
  }
}
