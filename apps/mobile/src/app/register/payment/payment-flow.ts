import { connectivityStore, createExclusive, createStore, tell } from '@brivel/core';
import { stripeDeclineAttemptLabel, type StripePaymentIssue } from '@brivel/payments';
import type { Stop } from '@brivel/device';
import type { RestaurantPosViewModel } from '@brivel/register';
import { DEBIT_READER_CAPABILITY_ID } from '@brivel/sale-rules';
import type { DeclinedPaymentNotice } from '../../payments';
import type { SaleRegister } from '../sale-register';

export interface PaymentFlowState {
  readonly preflightRunning: boolean;
  readonly chargeSheetOpen: boolean;
  readonly cashTenderOpen: boolean;
  /** Stays until the next try at paying. */
  readonly declinedNotice: DeclinedPaymentNotice | null;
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

export function holdsPayment(view: RestaurantPosViewModel): boolean {
  return Boolean(view.manualCardPayment ?? view.terminalPayment ?? view.cashConfirmation);
}

export const showsTenderSheet = (state: PaymentFlowState): boolean => state.chargeSheetOpen || state.cashTenderOpen;

/** When each payment sheet opens and closes. What is charged, and what came of it, is the register's. */
export function createPaymentFlow(register: SaleRegister, openDeclinedOrder: (order: DeclinedOrder) => void) {
  const { actions } = register;
  const store = createStore<PaymentFlowState>({
    preflightRunning: false,
    chargeSheetOpen: false,
    cashTenderOpen: false,
    declinedNotice: null,
  });
  const preflight = createExclusive();

  async function charge(): Promise<void> {
    const release = preflight.take();
    if (!release) return;
    store.setState({ chargeSheetOpen: false, preflightRunning: true });
    let hasPassed = false;
    try {
      hasPassed = await actions.onPreflightCharge();
    } finally {
      release();
      store.setState({ chargeSheetOpen: hasPassed, preflightRunning: false });
    }
  }

  function openCashTender(): void {
    const isDebit = register.getState().selectedPaymentOptionId === DEBIT_READER_CAPABILITY_ID;
    // The register refuses it too, but only when the card has been charged on the external reader.
    if (!isDebit || connectivityStore.isConnected()) return store.setState({ cashTenderOpen: true });
    void tell('You are offline', 'Reconnect before recording a Debit Reader payment.');
  }

  function forgettingDecline<Given extends unknown[], Answer>(action: (...given: Given) => Answer) {
    return (...given: Given): Answer => {
      store.setState({ declinedNotice: null });
      return action(...given);
    };
  }

  function stripeDeclined(issue: StripePaymentIssue, by: 'manualCardPayment' | 'terminalPayment'): void {
    const message = issue.message || DECLINED;
    const detail = stripeDeclineAttemptLabel(issue, register.getState()[by]?.totalCents) || issue.detail;
    store.setState({ declinedNotice: { message, detail } });
    const outcome = actions.onTerminalPaymentDecline();
    if (!outcome) return;
    const isReader = by === 'terminalPayment';
    openDeclinedOrder({
      orderId: outcome.orderId,
      paymentDeclined: true,
      autoOpenCardReader: isReader && outcome.retryAllowed,
      declineMessage: isReader || outcome.retryAllowed ? message : DECLINED_AND_VOIDED,
      declineDetail: detail,
    });
  }

  /** The order stays on the register, and the reader is made ready for another card at once. */
  async function squareDeclined({ message, detail }: DeclinedPaymentNotice): Promise<void> {
    store.setState({ declinedNotice: { message, detail } });
    const mode = register.getState().terminalPayment?.mode;
    if (!actions.onTerminalPaymentDecline({ preserveOrderForRetry: true })?.retryAllowed) return;
    await (mode === 'tap_to_pay' ? actions.onPrepareTapToPayCheckout() : actions.onPrepareCardPresentCheckout());
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    isOpen: () => showsTenderSheet(store.getState()) || holdsPayment(register.getState()),
    charge,
    closeChargeSheet: () => store.setState({ chargeSheetOpen: false }),
    openCashTender,
    closeCashTender: () => store.setState({ cashTenderOpen: false }),
    payCash: forgettingDecline(actions.onPrepareCashCheckout),
    payByManualCard: forgettingDecline(actions.onPrepareManualCardCheckout),
    payByReader: forgettingDecline(actions.onPrepareCardPresentCheckout),
    payByTap: forgettingDecline(actions.onPrepareTapToPayCheckout),
    manualCardApproved: forgettingDecline(actions.onManualCardPaymentSuccess),
    readerApproved: forgettingDecline(actions.onTerminalPaymentSuccess),

    /** A ticket that was paid at another station ends under an open sheet, which would then ask for $0.00. */
    start: (): Stop =>
      register.subscribe((now, before) => {
        if (before.ticketCart.length > 0 && now.ticketCart.length === 0)
          store.setState({ chargeSheetOpen: false, cashTenderOpen: false });
      }),

    manualCardDeclined: (issue: StripePaymentIssue) => stripeDeclined(issue, 'manualCardPayment'),
    stripeReaderDeclined: (issue: StripePaymentIssue) => stripeDeclined(issue, 'terminalPayment'),
    squareDeclined,
  };
}

export type PaymentFlow = ReturnType<typeof createPaymentFlow>;
