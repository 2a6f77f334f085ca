/*
 * Follows the register and the sign-in, and stores a copy of the ticket whenever something that
 * matters to it changes. Both subscriptions run the same function, which compares its inputs with
 * the last ones, then writes, removes or does nothing.
 */
import { authStore, type ReadableStore } from '@brivel/core';
import { device, type Stop } from '@brivel/device';
import { mirrorRestaurantCheckpoint, removeRestaurantCheckpoint } from '@brivel/offline';
import type { RestaurantPosViewModel } from '@brivel/register';

export type MirroredTicket = Pick<
  RestaurantPosViewModel,
  | 'ticketCart'
  | 'serviceMode'
  | 'selectedTableId'
  | 'selectedOrderTypeId'
  | 'latestOrderId'
  | 'operatingStoreId'
  | 'manualCardPayment'
  | 'terminalPayment'
  | 'cashConfirmation'
>;

/**
 * The random part is padded to seven characters, because a short fraction gives few digits: 0.5 is
 * "0.i" in base 36 and becomes "i000000".
 */
const newCheckpointId = () =>
  `native-draft-${device.clock.now()}-${Math.random().toString(36).slice(2, 9).padEnd(7, '0')}`;

/** It is a copy for review only; the register keeps its own draft. */
const sellOn = (error: unknown) => device.log.warn('The review copy of the ticket is out of date.', error);

/** Keeps a copy of the open ticket where the device work screen finds it. */
export function startCheckpointMirror(register: ReadableStore<MirroredTicket>): Stop {
  // The copy that the current ticket is written under. It is forgotten once the cart is empty, so
  // the next ticket gets a new id.
  let written: { readonly id: string; readonly signIn: string } | null = null;
  let seen: readonly unknown[] = [];

  function mirror(): void {
    const { tenantSlug: tenant, storeId, loginIdentity } = authStore.getState();
    const view = register.getState();
    const { ticketCart: items, serviceMode, selectedTableId, selectedOrderTypeId, latestOrderId: orderId } = view;
    const draft = { items, serviceMode, selectedTableId, selectedOrderTypeId };
    const paymentPending = Boolean(view.manualCardPayment ?? view.terminalPayment ?? view.cashConfirmation);
    // A single string, so that the comparisons with `===` below work by value.
    const signIn = JSON.stringify([tenant, storeId, loginIdentity]);

    const inputs = [signIn, view.operatingStoreId, orderId, paymentPending, ...Object.values(draft)];
    // Compared by identity: a cart that was changed in place would go unnoticed. On the first run
    // `seen` is empty and the sign-in string never equals undefined, so that run goes through.
    if (inputs.every((input, index) => input === seen[index])) return;
    seen = inputs;
    // While the register still works for another store than the sign-in, nothing is written or
    // removed. `written` survives this, so on returning to the first store the ticket goes on
    // under its old id.
    if (!tenant || !storeId || view.operatingStoreId !== storeId) return;

    const deviceId = `native:${loginIdentity || 'register'}`;
    if (items.length > 0) {
      if (written?.signIn !== signIn) written = { id: newCheckpointId(), signIn };
      const place = { version: 1, id: written.id, tenant, storeId, deviceId, updatedAt: device.clock.now() };
      mirrorRestaurantCheckpoint({ ...place, orderId, paymentPending, draft }).catch(sellOn);
    } else if (written?.signIn === signIn) {
      removeRestaurantCheckpoint(tenant, storeId, deviceId, written.id).catch(sellOn);
      written = null;
    }
  }

  const stops = [register.subscribe(mirror), authStore.subscribe(mirror)];
  mirror();
  // Stopping ends the subscriptions only; a stored copy stays on the device.
  return () => stops.forEach((stop) => stop());
}
