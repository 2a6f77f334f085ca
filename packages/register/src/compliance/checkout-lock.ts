import { brivelApi, hasHttpStatus } from '@brivel/api';
import type { RegisterCore } from '../register-core';

const PAUSE_MS = 15_000;

const WITHOUT_DISPENSE = ['NOT_STARTED', 'FAILED', 'VOIDED'];

/** Whether the state is known to hold no sale of the order. */
async function isWithoutDispense(orderId: number): Promise<boolean> {
  try {
    const status = await brivelApi.cannabisCompliance.status(orderId);
    return status?.orderId === orderId && WITHOUT_DISPENSE.includes(status.status);
  } catch (error) {
    // Any other failure says nothing, and the next try asks again.
    return hasHttpStatus(error, 404);
  }
}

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
        const mayOpen = await isWithoutDispense(orderId);
        if (!run.isCurrent()) return;
        if (mayOpen) stampTicket({ rldCheckoutLockedOrderId: null });
        else askLater(ask);
      });
    },
  );
}
