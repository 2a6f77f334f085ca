import type { CashierCheckoutPayload } from '@brivel/records';

/** In dollars. */
export interface CardPaymentModel {
  readonly amount: number;
  readonly paymentType: 'card' | 'Mock Card Reader' | 'Mock Manual Card';
  readonly tipAmount: number;
  readonly tipSource: 'card';
  /** The register records no card fee of its own. */
  readonly processingFee: 0;
  readonly paymentIntentId?: string;
  readonly stripePaymentIntentId?: string;

  // In test mode.
  readonly provider?: 'TEST_MODE';
  readonly providerStatus?: 'succeeded';
  readonly paymentMethodType?: string;
  readonly providerMetadata?: string;
}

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
