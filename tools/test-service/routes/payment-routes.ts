/*
 * Answers what a checkout asks around paying: the methods on offer, whether an order was already
 * saved, how far its reporting has come, and the card payment itself. Both ways of starting a card
 * payment go through `issueIntent`, which records the intent in `business.cards`. The contacts and
 * declines that are posted here are kept there as well, each answered with the new length of its
 * list as the id.
 */
import { randomUUID } from 'node:crypto';
import {
  asList,
  asRecord,
  isPositiveId,
  positiveIdOf,
  recordsIn,
  textOf,
  type UnknownRecord,
} from '@brivel/core/values';
import { route } from '@brivel/demo';
import { askDemo, demoAnswerWith, type StaffRequest, type StaffRoute } from '../demo-bridge';
import { stateRecordOf } from './state-ticket-routes';

const STRIPE = 'payment-gateway/client/stripe';
const CARD_READER = { id: 3, name: 'Card Reader', title: 'Card Reader', type: 'CARD', active: true };

/** A retail register takes cash only under the service's own name for it, which the demo doesn't use. */
function paymentMethods(request: StaffRequest) {
  const isRetail = textOf(request.business.settings.businessType).toLowerCase() === 'retail';
  // A renamed method is a copy, so the demo's own record keeps the title "Cash".
  const renamed = (method: UnknownRecord) =>
    isRetail && method.title === 'Cash' ? { ...method, title: 'Cash On Delivery' } : method;
  return [...recordsIn(askDemo(request)).map(renamed), CARD_READER];
}

function lookUpOrder({ state, query }: StaffRequest) {
  const order = state.orders.find(({ clientOrderKey }) => clientOrderKey === query.get('clientOrderKey'));
  // An unknown key is an ordinary answer and not an error, so a caller can ask whether its save
  // arrived.
  if (!order) return { found: false };
  const { id: orderId, deleted, paid, kdsTicketState } = order;
  return { found: true, orderId, deleted, paid, kdsTicketState };
}

/** The demo calls an order that the regulator hasn't heard of "PENDING", which a checkout takes for an open attempt. */
function complianceStatus(request: StaffRequest, orderId: string) {
  // The regulator's record is spread last, so its status replaces the demo's where it has one.
  const status = { ...asRecord(askDemo(request)), ...asRecord(stateRecordOf(request, orderId)) };
  // PENDING stays as it is once there is at least one attempt.
  return status.status === 'PENDING' && asList(status.attempts).length === 0
    ? { ...status, status: 'NOT_STARTED' }
    : status;
}

/**
 * The amount is a parameter because the callers name it differently in the body: `amountCents` for
 * a session, `totalAmount` for a client secret. Both are taken as cents, so 49 is refused and 50
 * passes.
 */
function issueIntent({ business, body }: StaffRequest, amountCents: unknown) {
  if (!isPositiveId(amountCents) || amountCents < 50) throw new Error('The amount must be at least 50 cents.');
  const id = `pi_${randomUUID().replaceAll('-', '')}`;
  // The secret starts with the intent's id, as Stripe's own client secrets do.
  const clientSecret = `${id}_secret_${randomUUID()}`;
  business.cards.intents.push({ id, clientSecret, orderId: positiveIdOf(body.orderId), amountCents });
  return { id, clientSecret };
}

/** For a typed card. The demo's own session names no PaymentIntent that a card could pay. */
function openSession(request: StaffRequest) {
  const { id, clientSecret } = issueIntent(request, request.body.amountCents);
  return demoAnswerWith(request, { stripePaymentIntentId: id, clientSecret });
}

/** What a checkout needs beyond the demo's orders and payments. */
export const paymentRoutes: readonly StaffRoute[] = [
  route('GET', 'kds/orders/sync', lookUpOrder),
  route('GET', 'cannabis-compliance/orders/{n}/status', complianceStatus),

  route('GET', 'payment-gateway/client/{n}/cashier', paymentMethods),
  route('GET', `${STRIPE}/connection_token/{n}`, () => ({ secret: `pst_test_${randomUUID()}` })),
  route('GET', `${STRIPE}/location/{n}`, ({ business: { cards } }) =>
    cards.locationId ? [{ locationId: cards.locationId }] : [],
  ),
  route('POST', `${STRIPE}/client_secret/{n}`, (request) => ({
    clientSecret: issueIntent(request, request.body.totalAmount).clientSecret,
  })),
  route('POST', 'payments/sessions', openSession),
  route('GET', `${STRIPE}/recognition/{n}/pre-check`, ({ business }) => business.cards.recognition),
  route('POST', `${STRIPE}/recognition/{n}`, ({ business, body }) => ({ id: business.cards.contacts.push(body) })),
  route('POST', 'payments/stripe/declines', ({ business, body }) => ({ id: business.cards.declines.push(body) })),
];
