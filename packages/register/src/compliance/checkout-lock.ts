import { WAIT_MS } from '@brivel/api';
import { trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import { readOrderAtState, sentDispenses } from '@brivel/regulator';
import type { RegisterCore } from '../register-core';

const PAUSE_MS = 15_000;

/**
 * Whether the state is known to hold no sale of the order. A failure says nothing, and the next try asks again. Nor does
 * a reply without a status, as long as a dispense may still be on its way: then the order is one that nobody has tried.
 */
const isFree = (orderId: number, mayArrive: boolean): Promise<boolean> =>
  readOrderAtState(orderId).then(
    ({ held, status }) => {
      const tells = trimmedText(status?.status) !== '' && Number(status?.orderId ?? orderId) === orderId;
      return held === 'free' && (tells || !mayArrive);
    },
    () => false,
  );

/** Opens a cart that was locked to a dispense of unknown outcome, once the state holds nothing of it. */
export function releaseCheckoutLock(core: RegisterCore): void {
  const { reactor, getState, stampTicket } = core;
  // A dispense that went unanswered may still be on its way to the service. It arrives while a cashier is away on the
  // order's own screen too, so whoever comes back from voiding the sale there need not wait again.
  let arrival: { readonly orderId: number; readonly at: number } | null = null;
  /** Since when the cart is locked, also while there is no connection to ask by. */
  let lock: { readonly orderId: number; readonly since: number } | null = null;

  reactor.react(
    () => {
      const { isFocused, ticket } = getState();
      const maySettle = core.isNetworkOnline() && !core.isPaymentInProgress();
      return [maySettle ? (ticket.rldCheckoutLockedOrderId ?? null) : null, isFocused];
    },
    (run, [orderId, isFocused]) => {
      if (orderId === null) {
        arrival = null;
        return;
      }
      const now = device.clock.now();
      if (arrival?.orderId !== orderId) arrival = { orderId, at: now + PAUSE_MS };
      if (!isFocused) return;
      if (lock?.orderId !== orderId) lock = { orderId, since: now };
      // One from before a restart is long since there or lost. One that was sent since, nobody can tell.
      const lastArrivalAt = lock.since + WAIT_MS.regulator;
      async function ask(lockedOrderId: number): Promise<void> {
        const mayArrive = sentDispenses.includes(lockedOrderId) || device.clock.now() < lastArrivalAt;
        const mayOpen = await isFree(lockedOrderId, mayArrive);
        if (!run.isCurrent()) return;
        if (mayOpen) stampTicket({ rldCheckoutLockedOrderId: null });
        else run.after(PAUSE_MS, () => void ask(lockedOrderId));
      }
      run.after(Math.max(0, arrival.at - now), () => void ask(orderId));
    },
  );
}
