import { brivelApi, paymentRepository, readSquarePaymentAttempt, readSquareStatus } from '@brivel/api';
import { getActiveCashierSession } from '@brivel/core';
import type { BootstrapSnapshot, PaymentCapability } from '@brivel/records';
import { plainCents } from '@brivel/sale-rules';
import {
  type PreparedCardOrder,
  type PreparedSquareTerminal,
  SQUARE_CURRENCIES,
  type TerminalMode,
} from './checkout.types';

export const isSquareMethod = ({ rawLabel }: PaymentCapability) => rawLabel.toLowerCase().includes('square');

/** It stands at the counter, and only the split of an order reaches it. */
export const isSquareTerminal = ({ rawLabel }: PaymentCapability) => rawLabel.toLowerCase() === 'square terminal';

export const SQUARE_TERMINAL_WAY =
  'For a card on the Square Terminal, choose “Split by Amount” on the order, then “Full” and “Card”.';

export async function prepareSquarePayment(
  order: PreparedCardOrder,
  mode: TerminalMode,
  { restaurantName, businessType }: BootstrapSnapshot,
): Promise<PreparedSquareTerminal> {
  const { payload, draft, orderId } = order;
  const { storeId } = payload;
  const { stationId } = getActiveCashierSession();
  if (stationId === null) throw new Error('Select an active station before preparing a Square payment.');

  const tipCents = Math.max(0, plainCents(draft.tip));
  const [status, quote] = await Promise.all([
    brivelApi.square.getStatus(storeId).then(readSquareStatus),
    paymentRepository.quoteFees({
      storeId,
      orderId,
      subtotalCents: plainCents(draft.subtotal),
      taxCents: plainCents(draft.tax),
      tipCents,
      // The payload's discount lacks the coupon, and the card is charged what the quote comes to.
      discountCents: plainCents(payload.discount + draft.promoDiscount),
      currency: 'USD',
      paymentMethodType: mode,
      paymentMethodLabel: order.paymentCapability.rawLabel,
      paymentProvider: 'square',
      useConnectedAccount: true,
      restaurantName,
      businessType,
    }),
  ]);
  if (!status.ready || !status.takesMobileInPerson) {
    // Where Square itself isn't ready, the terminal takes no card either, and staff need the reason.
    if (isSquareTerminal(order.paymentCapability) && (status.ready || !status.message)) {
      throw new Error(`Order #${orderId} waits under Orders. ${SQUARE_TERMINAL_WAY}`);
    }
    throw new Error(status.message ?? 'Square mobile in-person payments are not ready for this store.');
  }

  const quotedCurrency = quote.currency ?? 'USD';
  const attempt = await brivelApi.square.createPaymentAttempt(storeId, {
    orderId,
    stationId,
    channel: 'MOBILE_IN_PERSON',
    amountCents: Math.max(0, plainCents(payload.totalAmount) - tipCents),
    tipCents,
    currency: quotedCurrency,
    feeQuoteId: quote.quoteId,
  });
  const currency = SQUARE_CURRENCIES.find((code) => code === quotedCurrency.toUpperCase());
  if (!currency) throw new Error(`Square mobile payments do not support ${quotedCurrency.toUpperCase()}.`);

  return {
    ...order,
    ...readSquarePaymentAttempt(attempt),
    provider: 'square',
    clientSecret: '',
    squareEnvironment: status.environment,
    tipCents,
    customerChargeTotalCents: quote.customerChargeTotalCents,
    currency,
  };
}
