import { cashierApi } from '@brivel/api';
import { cannabisAnonymousGuestEnabled } from '@brivel/regulator';
import type { RegisterCore } from '../register-core';
import { isCannabisStore, storeIdOf } from '../state/store-facts';
import { NO_QUOTE } from './cart-facts';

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
    return known && known.storeId === dispensaryId() ? known.enabled : null;
  }

  reactor.react(
    () => [dispensaryId(), core.isNetworkOnline(), getState().isFocused],
    (run, [storeId, online, isFocused]) => {
      if (storeId === null || !online || !isFocused) return;
      void cashierApi.settings
        .getCannabisSettings(storeId)
        // A permission that can't be read isn't given.
        .then(cannabisAnonymousGuestEnabled, () => false)
        .then((enabled) => run.isCurrent() && core.setState({ anonymousGuestSetting: { storeId, enabled } }));
    },
  );

  reactor.react(
    () => [setting(), getState().ticket.anonymousGuest],
    (_, [enabled, isAnonymous]) => {
      if (enabled !== false || !isAnonymous) return;
      core.changeTicket({ anonymousGuest: false, selectedGuest: null, loyaltyRedemption: null, ...NO_QUOTE });
    },
  );

  return () => setting() === true;
}
