import type { CardPaymentModel } from '@brivel/api';
import type { CashierCheckoutPayload } from '@brivel/records';

/** A reader's payment names its PaymentIntent in the path instead. */
export function cardPaymentModel(payload: CashierCheckoutPayload, paymentIntentId?: string): CardPaymentModel {
  return {
    amount: payload.totalAmount,
    paymentType: 'card',
    tipAmount: payload.tips,
    tipSource: 'card',
    processingFee: 0,
    ...(paymentIntentId && { paymentIntentId, stripePaymentIntentId: paymentIntentId }),
  };
}
