import { asRecord, textOf } from '@brivel/core/values';
import { DEBIT_READER_PAYMENT_TYPE } from '../checkout/debit-reader';

/** How a payment was made, as its writer called it: "cash", "Cash On Delivery", "Card Reader". */
export function paymentTypeOf(payment: object): unknown {
  const { paymentType, payment_type, type, title } = asRecord(payment);
  return paymentType ?? payment_type ?? type ?? title;
}

export const isCashPayment = (payment: object): boolean => /cash/i.test(textOf(paymentTypeOf(payment)));

/** A debit reader charges a round amount, and the difference is handed back in cash. */
export const isDebitReaderPayment = (payment: object): boolean =>
  textOf(paymentTypeOf(payment)).toUpperCase() === DEBIT_READER_PAYMENT_TYPE;
