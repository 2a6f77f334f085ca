/*
 * Finds out whether a cannabis store sells to unnamed guests and keeps the answer in the
 * register's state together with the store's id. One reaction asks the service when the store,
 * connection or focus changes; another takes an anonymous guest off the ticket once the answer is
 * no. The returned reader says yes only to a known yes.
 */
import { cashierApi } from '@brivel/api';
import { cannabisAnonymousGuestEnabled } from '@brivel/regulator';
import type { RegisterCore } from '../register-core';
import type { Run } from '../state/reactor';
import { isCannabisStore, storeIdOf } from '../state/store-facts';
import { askAgain } from './ask-again';

/** Gives the reader of whether this dispensary sells to a guest who isn't named. */
export function followAnonymousGuestSetting(core: RegisterCore): () => boolean {
  const { reactor, getState } = core;

  function dispensaryId(): number | null {
    const { snapshot } = getState();
    return isCannabisStore(snapshot) ? storeIdOf(snapshot) : null;
  }

  /** Null while it isn't known for this store. */
  function setting(): boolean | null {
    const known = getState().anonymousGuestSetting;
    // An answer held for store 4 counts as unknown as soon as store 5 is loaded, so it is never
    // applied to another store.
    return known && known.storeId === dispensaryId() ? known.enabled : null;
  }

  async function readSetting(run: Run, storeId: number): Promise<void> {
    const hold = (enabled: boolean) =>
      run.isCurrent() && core.setState({ anonymousGuestSetting: { storeId, enabled } });
    try {
      const settings = await cashierApi.settings.getCannabisSettings(storeId);
      // Thrown inside the `try` so that an unusable reply takes the same path as a failed call:
      // held as no, then handed to `askAgain`.
      if (!Array.isArray(settings)) throw new Error('The store’s cannabis settings could not be read.');
      hold(cannabisAnonymousGuestEnabled(settings));
    } catch (error) {
      // A permission that can't be read isn't given.
      hold(false);
      askAgain(run, error, () => void readSetting(run, storeId));
    }
  }

  reactor.react(
    () => [dispensaryId(), core.isNetworkOnline(), getState().isFocused],
    (run, [storeId, online, isFocused]) => {
      if (storeId !== null && online && isFocused) void readSetting(run, storeId);
    },
  );

  reactor.react(
    () => [setting(), getState().ticket.anonymousGuest],
    (_, [enabled, isAnonymous]) => {
      // Only a definite no clears the guest. While the answer is null the ticket stays as it is,
      // so a slow read doesn't undo the cashier's choice.
      if (enabled !== false || !isAnonymous) return;
      core.changeTicket({ anonymousGuest: false, selectedGuest: null, loyaltyRedemption: null });
    },
  );

  return () => setting() === true;
}
