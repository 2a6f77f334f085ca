/*
 * Simulates the card provider: fee quotes, payment sessions, charges and the settings that a
 * client asks for. Quotes and charges are worked out from the request and not kept, while sessions
 * are stored beside the demo state so that they can be read and cancelled later. Ids come from the
 * state's shared counter, and the intent ids and client secrets of sessions are built from them.
 */
import { numberOr } from '@brivel/core/values';
import { device } from '@brivel/device';
import { route, type Route, type RouteRequest } from '../../routes';
import { demoCardReference } from '../orders/order-payments';
import { type LocalDemoState, QUOTE_LIFETIME_MS, sideTable, takeId } from '../state';

// No money moves: every card payment succeeds and every fee is zero. The keys below open nothing.

const PLACEHOLDER_PUBLISHABLE_KEY = 'pk_test_quiet_fern_path';
/**
 * The common start of the gateway patterns below. The wildcard after it takes in what stands
 * between, such as the "1/" of "1/charge".
 */
const GATEWAY = 'payment-gateway/client/stripe/';

const paymentIntentId = (id: number) => `pi_local_demo_${id}`;
const placeholderClientSecret = (id: number) => `${paymentIntentId(id)}_secret_local_only`;

/**
 * Sessions are looked up through the state they belong to, so each demo state has its own map,
 * with numeric ids as keys.
 */
const paymentSessions = sideTable(() => new Map<number, { status: string }>());

function feeQuote({ state, body }: RouteRequest) {
  const subtotalCents = numberOr(body.subtotalCents, 0);
  const taxCents = numberOr(body.taxCents, 0);
  const tipCents = numberOr(body.tipCents, 0);
  const discountCents = numberOr(body.discountCents, 0);
  // Quote and validate share this answer. The total is the plain sum, with no fee added: 1000 + 83
  // tax + 150 tip - 100 discount is 1133. Missing or unreadable amounts count as zero.
  return {
    quoteId: `demo-quote-${takeId(state)}`,
    expiresAt: device.clock.now() + QUOTE_LIFETIME_MS,
    currency: 'USD',
    subtotalCents,
    taxCents,
    tipCents,
    discountCents,
    feeBasisCents: subtotalCents,
    processingFeeCents: 0,
    platformFeeExpectedCents: 0,
    customerChargeTotalCents: subtotalCents + taxCents + tipCents - discountCents,
    feePolicyVersion: 'local-demo-v1',
    feeRuleId: 'demo-no-provider',
    feeRuleVersion: '1',
    feeConfidence: 'AUTHORITATIVE',
    applicationFeeRequired: false,
    warnings: ['Simulated payment. No charge will be made.'],
  };
}

function openSession({ state, body }: RouteRequest) {
  const id = takeId(state);
  const session = {
    id,
    orderId: Number(body.orderId),
    customerId: numberOr(body.customerId, 0) || null,
    storeId: 1,
    status: 'CREATED',
    provider: 'stripe',
    paymentMethodFamily: 'card',
    amountCents: Number(body.amountCents),
    currency: 'USD',
    stripePaymentIntentId: paymentIntentId(id),
    clientSecret: placeholderClientSecret(id),
    publishableKey: PLACEHOLDER_PUBLISHABLE_KEY,
    stripeAccountId: null,
    expiresAt: device.clock.now() + QUOTE_LIFETIME_MS,
  };
  // The map holds the same object that is returned, and cancelling changes that object in place.
  paymentSessions(state).set(id, session);
  return session;
}

function requireSession(state: LocalDemoState, id: string) {
  // The id arrives as text and the keys are numbers. Without the conversion no session would ever
  // be found.
  const session = paymentSessions(state).get(Number(id));
  if (!session) throw new Error('Local demo payment session was not found.');
  return session;
}

function charge({ state, body }: RouteRequest) {
  const id = takeId(state);
  // The amount may be sent as text: '12.5' is answered as the number 12.5, both as the amount and
  // as the amount received.
  const amount = numberOr(body.amount, 0);
  return {
    id: demoCardReference(id),
    paymentIntentId: demoCardReference(id + 1),
    status: 'succeeded',
    amount,
    simulated: true,
    provider: 'DEMO_MANUAL_CARD',
    amountReceived: amount,
  };
}

/**
 * Cancelling looks the session up first, so an unknown id throws and changes nothing. Otherwise
 * only the status is overwritten, and the session can still be read afterwards.
 */
export const providerRoutes: readonly Route[] = [
  route('ANY', 'payment/fees/(quote|validate)', feeQuote),
  route('POST', 'payments/sessions', openSession),
  route('ANY', 'payments/sessions/{n}', ({ state }, id) => requireSession(state, id)),
  route('ANY', 'payments/sessions/{n}/cancel', ({ state }, id) =>
    Object.assign(requireSession(state, id), { status: 'CANCELLED' }),
  ),

  route('ANY', `${GATEWAY}*client_secret*`, ({ state }) => ({ clientSecret: placeholderClientSecret(takeId(state)) })),
  route('ANY', `${GATEWAY}*publishable-key*`, () => ({ publishableKey: PLACEHOLDER_PUBLISHABLE_KEY })),
  route('ANY', `${GATEWAY}*(recognition-precheck|recognition/{n}/pre-check)*`, () => ({
    enabled: false,
    needEmail: false,
    needPhone: false,
  })),
  route('ANY', `${GATEWAY}*(charge|payment-intent)*`, charge),
  // Without one, no card could be taken for a saved order. The sheet that follows is simulated.
  route('GET', `${GATEWAY}location/{n}`, () => [{ locationId: 'tml_local_demo', displayName: 'Demo store' }]),
  // The register asks at every opening. The demo has no fees.
  route('GET', `${GATEWAY}(fee|customer-processing-fee)`, () => null),

  route('ANY', '(payments|payment)/config*', () => ({
    storeId: 1,
    provider: 'DEMO_MANUAL_CARD',
    currency: 'USD',
    applePayEnabled: false,
    googlePayEligible: false,
    googlePayEnabled: false,
    terminalEnabled: false,
  })),
];
