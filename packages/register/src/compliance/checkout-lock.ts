import { trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import { readOrderAtState } from '@brivel/regulator';
import type { RegisterCore } from '../register-core';

const PAUSE_MS = 15_000;

/**
 * Whether the state is known to hold no sale of the order. A failure says nothing, nor does a reply without a status:
 * the dispense may still be on its way. The next try asks again.
 */
const isFree = (orderId: number): Promise<boolean> =>
  readOrderAtState(orderId).then(
    ({ held, status }) => held === 'free' && status?.orderId === orderId && trimmedText(status.status) !== '',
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
      async function ask(lockedOrderId: number): Promise<void> {
        const mayOpen = await isFree(lockedOrderId);
        if (!run.isCurrent()) return;
        if (mayOpen) stampTicket({ rldCheckoutLockedOrderId: null });
        else run.after(PAUSE_MS, () => void ask(lockedOrderId));
      }
      run.after(Math.max(0, arrival.at - now), () => void ask(orderId));
    },
  );
}
