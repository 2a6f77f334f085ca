import { connectivityStore, createExclusive, createLatest, createStore, tell } from '@brivel/core';
import { isNativeOfflineCardId } from '@brivel/offline';
import { stripeDeclineAttemptLabel, type StripePaymentIssue } from '@brivel/payments';
import type { Stop } from '@brivel/device';
import type { RestaurantPosViewModel } from '@brivel/register';
import { DEBIT_READER_CAPABILITY_ID } from '@brivel/sale-rules';
import type { DeclinedPaymentNotice } from '../../payments';
import type { SaleRegister } from '../sale-register';

export interface PaymentFlowState {
  readonly preflightRunning: boolean;
  /** The pay button that was pressed, while the customer's display is read once more. */
  readonly beginning: string | null;
  /** Stays until the next try at paying. */
  readonly declinedNotice: OrderDecline | null;
}

interface OrderDecline extends DeclinedPaymentNotice {
  /** The next guest must not read of it. */
  readonly orderId: number | undefined;
}

/** An order whose card was declined, to be finished on its own screen. */
export interface DeclinedOrder {
  readonly orderId: number;
  readonly paymentDeclined: true;
  readonly autoOpenCardReader: boolean;
  readonly declineMessage: string;
  readonly declineDetail: string | null;
}

const DECLINED = 'Card declined. No payment was taken.';
const DECLINED_AND_VOIDED =
  'Card declined. Brivel initiated an NM RLD compensating void; start a new order after it is confirmed.';

/** From the charge sheet to "All done". */
export function showsPaymentSheet(view: RestaurantPosViewModel): boolean {
  return Boolean(view.chargeStep ?? view.manualCardPayment ?? view.terminalPayment ?? view.cashConfirmation);
}

/** Why this order's last card was not taken. */
export const declineOfOrder =
  (orderId: number | null) =>
  ({ declinedNotice }: PaymentFlowState): DeclinedPaymentNotice | null =>
    declinedNotice?.orderId === orderId ? declinedNotice : null;

/** When each payment sheet opens and closes. What is charged, and what came of it, is the register's. */
export function createPaymentFlow(register: SaleRegister, openDeclinedOrder: (order: DeclinedOrder) => void) {
  const { actions } = register;
  const store = createStore<PaymentFlowState>({ preflightRunning: false, beginning: null, declinedNotice: null });
  const preflight = createExclusive();
  const presses = createLatest();

  function closeSheet(): void {
    presses.cancel();
    store.setState({ beginning: null });
    actions.onChargeStep(null);
  }

  async function charge(): Promise<void> {
    const release = preflight.take();
    if (!release) return;
    closeSheet();
    store.setState({ preflightRunning: true });
    try {
      if (await actions.onPreflightCharge()) actions.onChargeStep('method');
    } finally {
      release();
      store.setState({ preflightRunning: false });
    }
  }

  /** Begins what a pay button stands for, once the tip that the customer may just have chosen is on the ticket. */
  async function begin(beginning: string, pay: () => void, tipRead: Promise<void> | null): Promise<void> {
    if (!tipRead) return pay();
    const isWanted = presses.begin();
    store.setState({ beginning });
    await tipRead;
    if (!isWanted()) return;
    store.setState({ beginning: null });
    // A new tip undoes a total that the cashier typed.
    const { chargeStep, checkoutReady } = register.getState();
    if (chargeStep === 'method' && checkoutReady) pay();
  }

  function openCashTender(): void {
    const isDebit = register.getState().selectedPaymentOptionId === DEBIT_READER_CAPABILITY_ID;
    // The register refuses it too, but only when the card has been charged on the external reader.
    if (!isDebit || connectivityStore.isConnected()) return actions.onChargeStep('tender');
    void tell('You are offline', 'Reconnect before recording a Debit Reader payment.');
  }

  function forgettingDecline<Given extends unknown[], Answer>(action: (...given: Given) => Answer) {
    return (...given: Given): Answer => {
      store.setState({ declinedNotice: null });
      return action(...given);
    };
  }

  function stripeDeclined(issue: StripePaymentIssue, by: 'manualCardPayment' | 'terminalPayment'): void {
    const { orderId, totalCents } = register.getState()[by] ?? {};
    const message = issue.message || DECLINED;
    const detail = stripeDeclineAttemptLabel(issue, totalCents) || issue.detail;
    store.setState({ declinedNotice: { message, detail, orderId } });
    const isReader = by === 'terminalPayment';
    const outcome = actions.onTerminalPaymentDecline({ preserveOrderForRetry: !isReader });
    // The service knows nothing of an order that only this device has: its screen would show an error.
    if (!outcome || isNativeOfflineCardId(outcome.orderId)) return;
    // No other card can be typed on the order's screen.
    if (!isReader && outcome.retryAllowed) {
      // The status line would go on saying "Retrying payment" when the charge sheet is cancelled.
      actions.onDismissManualCardPayment();
      return actions.onChargeStep('method');
    }
    openDeclinedOrder({
      orderId: outcome.orderId,
      paymentDeclined: true,
      autoOpenCardReader: outcome.retryAllowed,
      declineMessage: isReader ? message : DECLINED_AND_VOIDED,
      declineDetail: detail,
    });
  }

  /** The order stays on the register, and the reader is made ready for another card at once. */
  async function squareDeclined({ message, detail }: DeclinedPaymentNotice): Promise<void> {
    const { mode, orderId } = register.getState().terminalPayment ?? {};
    store.setState({ declinedNotice: { message, detail, orderId } });
    if (!actions.onTerminalPaymentDecline({ preserveOrderForRetry: true })?.retryAllowed) return;
    await (mode === 'tap_to_pay' ? actions.onPrepareTapToPayCheckout() : actions.onPrepareCardPresentCheckout());
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    isOpen: () => showsPaymentSheet(register.getState()),
    charge,
    /** The one that asks how, or with how much, the ticket is paid. */
    closeSheet,
    begin,
    openCashTender,
    payCash: forgettingDecline(actions.onPrepareCashCheckout),
    payByManualCard: forgettingDecline(actions.onPrepareManualCardCheckout),
    payByReader: forgettingDecline(actions.onPrepareCardPresentCheckout),
    payByTap: forgettingDecline(actions.onPrepareTapToPayCheckout),
    manualCardApproved: forgettingDecline(actions.onManualCardPaymentSuccess),
    readerApproved: forgettingDecline(actions.onTerminalPaymentSuccess),

    /** The register outlives its screen, and would wait for a sheet that nobody sees. */
    start: (): Stop => closeSheet,

    manualCardDeclined: (issue: StripePaymentIssue) => stripeDeclined(issue, 'manualCardPayment'),
    stripeReaderDeclined: (issue: StripePaymentIssue) => stripeDeclined(issue, 'terminalPayment'),
    squareDeclined,
  };
}

export type PaymentFlow = ReturnType<typeof createPaymentFlow>;
