import type { CardPaymentMode } from '../checkout/checkout.types';
import type { StripePaymentMetadata, TakenCardPayment } from '../reconcile';
import type { ReaderCharge } from './reader-payment.types';

interface CardCharge extends Pick<
  ReaderCharge,
  'totalCents' | 'tipCents' | 'earlierCards' | 'orderId' | 'storeId' | 'currency'
> {
  readonly mode: CardPaymentMode;
}

export const currencyOf = ({ currency = 'USD' }: Pick<CardCharge, 'currency'>) => currency.toLowerCase();

export function metadataOf({ orderId, storeId, mode }: CardCharge, correlationId?: string) {
  return {
    brivel_order_id: orderId && orderId > 0 ? String(orderId) : '',
    brivel_store_id: String(storeId ?? ''),
    brivel_terminal_mode: mode,
    ...(correlationId && { brivel_offline_correlation_id: correlationId }),
  } satisfies StripePaymentMetadata;
}

/** What is kept of a card that was read or typed, until it is on its order. */
export function takenPayment(charge: CardCharge, paymentIntentId: string, correlationId?: string): TakenCardPayment {
  return {
    orderId: charge.orderId ?? null,
    localPaymentIntentId: paymentIntentId,
    amountCents: charge.totalCents,
    tipCents: charge.tipCents,
    earlierCards: charge.earlierCards,
    currency: currencyOf(charge),
    metadata: metadataOf(charge, correlationId),
  };
}
