import { WAIT_MS } from '@brivel/api';
import { trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import { readOrderAtState } from '@brivel/regulator';
import type { RegisterCore } from '../register-core';

const PAUSE_MS = 15_000;

/**
 * Whether the state is known to hold no sale of the order. A failure says nothing, and the next try asks again. Nor does
 * a reply without a status, as long as a dispense may still be on its way: then the order is one that nobody has tried.
 */
const isFree = (orderId: number, mayArrive: boolean): Promise<boolean> =>
  readOrderAtState(orderId).then(
    ({ held, status }) => {
      const names = status?.orderId === orderId && trimmedText(status.status) !== '';
      return held === 'free' && (names || !mayArrive);
    },
    () => false,
  );

/** Opens a cart that was locked to a dispense of unknown outcome, once the state holds nothing of it. */
export function releaseCheckoutLock(core: RegisterCore): void {
  const { reactor, getState, stampTicket } = core;
  // A dispense that went unanswered may still be on its way to the service. It arrives while a cashier is away on the
  // order's own screen too, so whoever comes back from voiding the sale there need not wait again.
  let arrival: { readonly orderId: number; readonly at: number } | null = null;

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
      const lastArrivalAt = arrival.at + WAIT_MS.regulator;
      async function ask(lockedOrderId: number): Promise<void> {
        const mayOpen = await isFree(lockedOrderId, device.clock.now() < lastArrivalAt);
        if (!run.isCurrent()) return;
        if (mayOpen) stampTicket({ rldCheckoutLockedOrderId: null });
        else run.after(PAUSE_MS, () => void ask(lockedOrderId));
      }
      run.after(Math.max(0, arrival.at - now), () => void ask(orderId));
    },
  );
}
