import { brivelApi, readSquareTerminalCheckout, type SquareTerminalCheckout } from '@brivel/api';
import { pause } from '@brivel/core';
import { squareCheckoutAllowsRetry, squareCheckoutOutcome, SquareTerminalPaymentError } from './checkout-outcome';

const POLL_INTERVAL_MS = 2000;
const POLL_STEPS = 90;

export const CHECK_THE_TERMINAL = 'Check the Terminal and refresh the order before attempting another payment.';

const isCompleted = (checkout: SquareTerminalCheckout | null) => checkout?.status === 'COMPLETED';

/** Follows a checkout on the terminal. It ends when the guest has paid, and fails in every other case. */
export async function followTerminalCheckout(
  storeId: number,
  opened: SquareTerminalCheckout,
  onActive?: (stop: () => void) => void,
): Promise<void> {
  const { square } = brivelApi;
  const read = () => square.getTerminalCheckout(storeId, opened.checkoutId).then(readSquareTerminalCheckout);
  const cancel = () => square.cancelTerminalCheckout(storeId, opened.checkoutId).then(readSquareTerminalCheckout);
  let stopAsked = false;

  async function poll(): Promise<void> {
    let latest = opened;
    let cancelSent = false;
    for (let step = 0; step < POLL_STEPS && !isCompleted(latest); step++) {
      if (!cancelSent && (stopAsked || squareCheckoutOutcome(latest.status) === 'failed')) {
        cancelSent = true;
        latest = await cancel();
        if (isCompleted(latest)) return;
      }
      if (squareCheckoutAllowsRetry(latest.status)) {
        const reason = latest.message ?? 'Square payment declined or canceled.';
        const message = `${reason} The order remains unpaid. Retry payment or choose another payment method.`;
        throw new SquareTerminalPaymentError(message, true);
      }
      await pause(POLL_INTERVAL_MS);
      latest = await read();
    }
    if (isCompleted(latest)) return;
    throw new SquareTerminalPaymentError(`Square payment status is not confirmed. ${CHECK_THE_TERMINAL}`, false);
  }

  try {
    onActive?.(() => (stopAsked = true));
    await poll();
  } catch (error) {
    if (error instanceof SquareTerminalPaymentError) throw error;
    // Nobody follows the terminal any more, so it must not go on asking for a card. If this fails too, the first
    // failure already sends the cashier to the terminal.
    if (!isCompleted(await cancel().catch(() => null))) throw error;
  }
}
