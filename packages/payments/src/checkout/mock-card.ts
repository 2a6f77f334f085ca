import { type CardPaymentModel, ordersRepository } from '@brivel/api';
import { device } from '@brivel/device';
import { cardPaymentModel } from './card-payment-model';
import type { CardPaymentMode, CheckoutRequest, CheckoutResult } from './checkout.types';
import { reserveAndCommitLoyaltyRedemption } from './loyalty';
import { ensureOrderForPayment } from './payment-order';
import { syncSavedTicketContext } from './ticket-context';

export interface MockCardRequest extends CheckoutRequest {
  readonly mode: CardPaymentMode;
  readonly gatewayLabel?: string | null;
}

/** Test mode takes no card. The payment is marked as a mock, so that nobody takes it for money. */
export async function submitMockCardCheckout(request: MockCardRequest): Promise<CheckoutResult> {
  const { bootstrap, ticket, mode, gatewayLabel = null } = request;
  const { payload, orderId } = await ensureOrderForPayment(bootstrap, ticket);
  await syncSavedTicketContext(orderId, bootstrap, ticket);
  await reserveAndCommitLoyaltyRedemption(orderId, bootstrap, ticket);

  const paymentIntentId = `mock_test_${mode}_${device.clock.now()}`;
  const payment: CardPaymentModel = {
    ...cardPaymentModel(payload, paymentIntentId),
    paymentType: mode === 'manual_card' ? 'Mock Manual Card' : 'Mock Card Reader',
    provider: 'TEST_MODE',
    providerStatus: 'succeeded',
    paymentMethodType: mode,
    providerMetadata: JSON.stringify({ testMode: true, gatewayLabel }),
  };
  if (mode === 'manual_card') {
    await ordersRepository.createPartialManualCardPayment(orderId, payment);
    await ordersRepository.markOrderAsPaid(orderId);
  } else {
    await ordersRepository.createCardPayment(orderId, paymentIntentId, payment);
  }
  return { orderId, paymentIntentId, status: 'paid', message: 'Test Mode mock card payment recorded.' };
}
