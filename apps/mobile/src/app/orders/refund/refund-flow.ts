import { createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { dollarText } from '@brivel/payments';
import type { SavedOrderPayment } from '@brivel/records';
import { amountAdvice, COMMA_ADVICE, typedNumber } from '@brivel/sale-rules';
import type { PaymentRefundRequest } from '../order-requests';
import { exceedsLimit, maxRefundable, maxTipRefundable, refundablePayments } from './refund-limits';

export interface RefundModalProps {
  readonly visible: boolean;
  readonly payments: readonly SavedOrderPayment[];
  /** Only for a sale that is reported to the regulator. */
  readonly rldStatus?: string | null;
  /** Closes the sheet once the refund is recorded, and fails when it isn't. */
  readonly onSubmit: (refund: PaymentRefundRequest) => Promise<void>;
  readonly onClose: () => void;
  /**
   * Reloads the order, for a caller whose `onSubmit` only records the refund. The sheet then closes by itself. No caller in
   * the app.
   */
  readonly onSuccess?: () => void;
}

export interface RefundForm {
  readonly paymentId: number | null;
  readonly amountText: string;
  readonly tipText: string;
  /** The amount field has been left, so what it holds is no longer half typed. */
  readonly amountTouched: boolean;
  readonly step: 'form' | 'confirm';
  readonly submitting: boolean;
  readonly error: string | null;
}

const NOTHING_TYPED = { amountText: '', tipText: '', amountTouched: false, error: null };

function amountIssueOf(text: string, amount: number, most: number): string | null {
  if (exceedsLimit(amount, most)) return `Cannot exceed ${dollarText(most)}`;
  return amount > 0 ? null : (amountAdvice(text) ?? 'Enter an amount greater than $0.00');
}

function tipIssueOf(text: string, tip: number, amount: number, most: number): string | null {
  const isTooMuch = tip < 0 || exceedsLimit(tip, most) || exceedsLimit(tip, amount);
  return isTooMuch ? `Cannot exceed ${dollarText(most)}` : (amountAdvice(text) ?? null);
}

/** The refund that the form asks for, and what stands in its way. Null until a payment is chosen. */
export function refundOf(form: RefundForm, payments: readonly SavedOrderPayment[]) {
  const payment = refundablePayments(payments).find(({ id }) => id === form.paymentId);
  if (!payment) return null;
  const amount = typedNumber(form.amountText) ?? 0;
  const tip = typedNumber(form.tipText) ?? 0;
  const amountIssue = amountIssueOf(form.amountText, amount, maxRefundable(payment));
  const tipIssue = form.tipText === '' ? null : tipIssueOf(form.tipText, tip, amount, maxTipRefundable(payment));
  const shownAmountIssue = form.amountTouched || amountIssue === COMMA_ADVICE ? amountIssue : null;
  return { payment, amount, tip, amountIssue, shownAmountIssue, tipIssue, isValid: !amountIssue && !tipIssue };
}

export type Refund = NonNullable<ReturnType<typeof refundOf>>;

/** One for each opening of the sheet. */
export function createRefundFlow(host: () => RefundModalProps) {
  function emptyForm(): RefundForm {
    const [first, second] = refundablePayments(host().payments);
    return { ...NOTHING_TYPED, paymentId: first && !second ? first.id : null, step: 'form', submitting: false };
  }
  const { getState, setState, subscribe } = createStore(emptyForm());
  const refund = () => refundOf(getState(), host().payments);

  async function handleConfirm(): Promise<void> {
    const asked = refund();
    if (!asked?.isValid || getState().submitting) return;
    const { payment, amount, tip } = asked;
    const { onSubmit, onSuccess, onClose } = host();
    setState({ submitting: true, error: null });
    try {
      await onSubmit({ orderPaymentId: payment.id, amount, ...(tip > 0 && { tipRefundAmount: tip }) });
      if (onSuccess) {
        onSuccess();
        onClose();
      }
    } catch (error) {
      setState({ step: 'form', error: errorMessage(error, 'Refund failed. Please try again.') });
    }
    setState({ submitting: false });
  }

  return {
    getState,
    subscribe,
    handleConfirm,
    choosePayment: (paymentId: number) => setState({ ...NOTHING_TYPED, paymentId }),
    typeAmount: (amountText: string) => setState({ amountText, error: null }),
    typeTip: (tipText: string) => setState({ tipText, error: null }),
    leaveAmount: () => setState({ amountTouched: true }),
    review() {
      if (refund()?.isValid) setState({ step: 'confirm' });
    },
    back() {
      if (!getState().submitting) setState({ step: 'form', error: null });
    },
    close() {
      if (!getState().submitting) host().onClose();
    },
  };
}

export type RefundFlow = ReturnType<typeof createRefundFlow>;
