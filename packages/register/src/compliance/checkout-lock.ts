import { readOrderAtState } from '@brivel/regulator';
import type { RegisterCore } from '../register-core';

const PAUSE_MS = 15_000;

/** Whether the state is known to hold no sale of the order. A failure says nothing, and the next try asks again. */
const isFree = (orderId: number): Promise<boolean> =>
  readOrderAtState(orderId).then(
    ({ held, status }) => held === 'free' && (status === null || status.orderId === orderId),
    () => false,
  );

/** Opens a cart that was locked to a dispense of unknown outcome, once the state holds nothing of it. */
export function releaseCheckoutLock(core: RegisterCore): void {
  const { reactor, getState, stampTicket } = core;

  reactor.react(
    () => {
      const { isFocused, ticket } = getState();
      const mayAsk = isFocused && core.isNetworkOnline() && !core.isPaymentInProgress();
      return [mayAsk ? (ticket.rldCheckoutLockedOrderId ?? null) : null];
    },
    (run, [orderId]) => {
      if (orderId === null) return;
      const askLater = (ask: () => Promise<void>) => run.after(PAUSE_MS, () => void ask());
      // Not at once: a dispense that went unanswered may still be on its way to the service.
      askLater(async function ask() {
        const mayOpen = await isFree(orderId);
        if (!run.isCurrent()) return;
        if (mayOpen) stampTicket({ rldCheckoutLockedOrderId: null });
        else askLater(ask);
      });
    },
  );
}
