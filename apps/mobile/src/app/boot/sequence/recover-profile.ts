import { sessionRepository } from '@brivel/api';
import { authStore, getActiveCashierSession } from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { toastMessage } from '@brivel/ui/messages';
import { accountProfileOf } from '../../session';

/** Sales are kept under the id of whoever is signed in. */
const CANNOT_SELL = "This account has no employee record, so it can't sell. Sign in with another account.";

/** A sign-in whose profile read failed leaves an account without id and role, and so without its rights. */
export async function recoverMissingProfile(isCurrent: () => boolean): Promise<void> {
  const isWanted = () => isCurrent() && authStore.getState().profileId === null;
  if (!isWanted()) return;
  const askedAs = getActiveCashierSession();
  try {
    const profile = await sessionRepository.fetchProfile();
    if (!isWanted()) return;
    const account = accountProfileOf(profile);
    authStore.setProfile(account);
    if (account.id === null) toastMessage.warningToastWith15Seconds(CANNOT_SELL);
  } catch (error) {
    // Another cashier, station or drawer ends every read that is on its way, and starts no boot run.
    const wasOvertaken = asRecord(error).name === 'AbortError' && getActiveCashierSession() !== askedAs;
    if (wasOvertaken) return recoverMissingProfile(isCurrent);
    // The next boot run asks again, and so does the opening of the register.
    if (isCurrent()) device.log.warn('The profile could not be read.', error);
  }
}
