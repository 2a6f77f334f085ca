import { authStore, getActiveOfflineRuntimeScope, signInKey } from '@brivel/core';
import type { Stop } from '@brivel/device';
import type { RestaurantPos } from './assemble-register';
import type { RestaurantPosOptions } from './state/register-state';

type Kept = Pick<RestaurantPos<unknown>, 'start' | 'resume' | 'setOptions'>;

/** Equal for one sign-in at one store. */
export function registerOwnerKey(): string {
  return JSON.stringify([getActiveOfflineRuntimeScope().key, signInKey(), authStore.getState().storeId]);
}

/**
 * Holds the one register for as long as its owner is signed in. The screen comes and goes, at every reconnect too,
 * and the ticket, a running payment and the prompt after a sale must not go with it.
 */
export function createRegisterKeeper<Register extends Kept>(create: (options: RestaurantPosOptions) => Register) {
  let kept: { readonly key: string; readonly register: Register; stops: Stop[] | null } | null = null;

  function close(): void {
    const stops = kept?.stops ?? [];
    kept = null;
    for (const stop of stops) stop();
  }

  function closeUnlessOwners(): void {
    if (kept && kept.key !== registerOwnerKey()) close();
  }

  return {
    /** The present owner's register. It does nothing until it is shown, so a view may ask while it draws. */
    registerFor(options: RestaurantPosOptions): Register {
      closeUnlessOwners();
      kept ??= { key: registerOwnerKey(), register: create(options), stops: null };
      return kept.register;
    },

    /** For each screen that begins to show it. The first one opens it. */
    show(register: Register): void {
      if (kept?.register !== register) return;
      if (kept.stops) register.resume();
      else kept.stops = [authStore.subscribe(closeUnlessOwners), register.start()];
    },

    close,
  };
}
