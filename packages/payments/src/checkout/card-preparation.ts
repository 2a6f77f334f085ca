import { paymentRepository } from '@brivel/api';
import { getActiveCashierSession } from '@brivel/core';
import type { CardRecognition, PaymentCapability, PosGuest } from '@brivel/records';
import { findPaymentCapability, plainCents } from '@brivel/sale-rules';
import { squareHardwareAllowed } from '../readers';
import { findReusableStripeTerminalAttempt, saveStripeTerminalAttempt } from '../terminal/reader-attempts';
import { buildCashierCheckoutPayload, calculateMobileTicketDraft } from '../ticket';
import { refuseIfCardApproved } from './earlier-approval';
import type {
  CardPaymentMode,
  CheckoutRequest,
  PreparedCardOrder,
  PreparedConnectionToken,
  PreparedManualCard,
  PreparedSquareTerminal,
  PreparedStripeTerminal,
  TerminalMode,
} from './checkout.types';
import { ensureOrderForPayment } from './payment-order';
import { isSquareMethod, prepareSquarePayment } from './square-preparation';

const ABILITIES = {
  card_present: { flag: 'supportsCardPresent', name: 'card-present checkout' },
  tap_to_pay: { flag: 'supportsTapToPay', name: 'Tap to Pay' },
  manual_card: { flag: 'supportsManualCard', name: 'manual card entry' },
} as const;

function requireCapability({ bootstrap, ticket }: CheckoutRequest, mode: CardPaymentMode): PaymentCapability {
  const store = bootstrap.storeContext;
  if (!store) throw new Error('Missing store context.');
  const capability = findPaymentCapability(store.paymentCapabilities, ticket.selectedPaymentCapabilityId);
  const { flag, name } = ABILITIES[mode];
  if (!capability?.[flag]) throw new Error(`Selected payment method does not support ${name}.`);
  return capability;
}

async function prepareOrder(
  { bootstrap, ticket }: CheckoutRequest,
  paymentCapability: PaymentCapability,
): Promise<PreparedCardOrder> {
  const draft = calculateMobileTicketDraft(bootstrap, ticket);
  return { draft, paymentCapability, ...(await ensureOrderForPayment(bootstrap, ticket)) };
}

/** Creates no order. */
export async function prepareCardPresentCheckout(request: CheckoutRequest): Promise<PreparedConnectionToken> {
  const paymentCapability = requireCapability(request, 'card_present');
  const payload = buildCashierCheckoutPayload(request.bootstrap, request.ticket);
  const draft = calculateMobileTicketDraft(request.bootstrap, request.ticket);
  const connectionToken = await paymentRepository.getConnectionToken(payload.storeId);
  return { payload, draft, paymentCapability, connectionToken };
}

export async function prepareManualCardCheckout(request: CheckoutRequest): Promise<PreparedManualCard> {
  const order = await prepareOrder(request, requireCapability(request, 'manual_card'));
  const { storeId, totalAmount } = order.payload;
  await refuseIfCardApproved(order.orderId);
  const [storeKey, { clientSecret, publishableKey }] = await Promise.all([
    paymentRepository.getPublishableKey(storeId),
    paymentRepository.createManualCardPaymentSession({
      storeId,
      totalCents: plainCents(totalAmount),
      orderId: order.orderId,
      customerId: request.ticket.selectedGuest?.id,
    }),
  ]);
  if (!clientSecret) throw new Error('Stripe did not return a PaymentIntent client secret.');
  return { ...order, clientSecret, publishableKey: publishableKey ?? storeKey };
}

function recognize(storeId: number, guest: PosGuest | null): Promise<CardRecognition | null> {
  const contact = { customerId: guest?.id, email: guest?.email, phone: guest?.phoneNumber };
  // Greeting a returning guest is a courtesy; the payment goes on without it.
  return paymentRepository.getRecognitionPreCheck({ storeId, ...contact }).catch(() => null);
}

async function prepareStripePayment(order: PreparedCardOrder, guest: PosGuest | null): Promise<PreparedStripeTerminal> {
  const { orderId } = order;
  const { storeId, totalAmount } = order.payload;
  const charge = { orderId, storeId, totalCents: plainCents(totalAmount) };
  const recognition = await recognize(storeId, guest);
  const [earlier, locationId] = await Promise.all([
    findReusableStripeTerminalAttempt(orderId, storeId, charge.totalCents),
    paymentRepository.getDefaultStripeLocationId(storeId),
  ]);

  await refuseIfCardApproved(orderId, earlier?.paymentIntentId);

  // An earlier try may have charged the card. Resumed, its PaymentIntent says so; a new one would charge again.
  let clientSecret = earlier?.clientSecret;
  if (!clientSecret) {
    const email = recognition?.knownEmail ?? guest?.email;
    clientSecret = await paymentRepository.createTerminalClientSecret({ ...charge, email });
    await saveStripeTerminalAttempt({ ...charge, clientSecret });
  }
  return { ...order, provider: 'stripe', clientSecret, locationId, ...(recognition && { recognition }) };
}

/** For a card reader or Tap to Pay. `provider` tells which sheet takes the card. */
export async function prepareMobileTerminalCheckout(
  request: CheckoutRequest & { readonly mode: TerminalMode },
): Promise<PreparedStripeTerminal | PreparedSquareTerminal> {
  const { bootstrap, ticket, mode } = request;
  const capability = requireCapability(request, mode);
  const isSquare = isSquareMethod(capability);
  const { tenantName, stationId } = getActiveCashierSession();
  if (isSquare && !squareHardwareAllowed(tenantName, bootstrap.storeContext?.id, stationId)) {
    throw new Error('Square Card Reader is available only at the Dine In station.');
  }

  const order = await prepareOrder(request, capability);
  if (!isSquare) return prepareStripePayment(order, ticket.selectedGuest);
  await refuseIfCardApproved(order.orderId);
  return prepareSquarePayment(order, mode, bootstrap);
}
