import { brivelApi, hasHttpStatus } from '@brivel/api';
import type { RegisterCore } from '../register-core';

const ASK_EVERY_MS = 15_000;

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
      const ask = async () => {
        if ((await isWithoutDispense(orderId)) && run.isCurrent()) stampTicket({ rldCheckoutLockedOrderId: null });
      };
      void ask();
      run.every(ASK_EVERY_MS, () => void ask());
    },
  );
}
