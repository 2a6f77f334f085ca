import {
  bearerTokenOf,
  brivelApi,
  cashierApi,
  MOBILE_RETRY_POLICY,
  sessionRepository,
  sharedRequestCoordinator,
} from '@brivel/api';
import { authStore, setActiveCashierSession } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { errorMessage } from '@brivel/core/values';
import { createFakeCardReader, createFakeKeyedCard, testDevice } from '@brivel/device/testing';
import {
  type CheckoutRepository,
  createCardReaderFlow,
  createCheckoutRepository,
  createManualCardFlow,
  createTerminalBoot,
  savedMobileCheckoutOrderId,
} from '@brivel/payments';
import { adultGuest, cartLine, paymentCapability, storeSnapshot, ticketWith } from '@brivel/payments/testing';
import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { createCounterWords } from '../test-counter/words';
import { type Business, type BusinessKind, type Disturbance, startTestService, testAccount, type TestService } from '.';

const { maxNetworkRetries, maxServerRetries, baseBackoffMs } = MOBILE_RETRY_POLICY;
const EVERY_SEND = maxNetworkRetries + 1;
const MOST_TRIES = 3;

/** Each outlasts the client's own retries, unless it says otherwise, so that the cashier gets to see it. */
const FAULTS: Record<string, Disturbance> = {
  'never arrives': { kind: 'unreachable', times: EVERY_SEND },
  'is carried out, and its answer lost once': { kind: 'lost-reply', times: 1 },
  'is carried out, and never answered': { kind: 'lost-reply', times: EVERY_SEND },
  'is carried out, and answered with an error': {
    kind: 'error',
    status: 500,
    afterWork: true,
    times: maxServerRetries + 1,
  },
  'is refused': { kind: 'error', status: 409, times: 1 },
  'is answered late': { kind: 'slow', delayMs: 20, times: 1 },
  'is carried out after the sale has ended': { kind: 'belated', times: EVERY_SEND },
};

interface Sale {
  readonly checkout: CheckoutRepository;
  readonly business: Business;
  readonly bootstrap: BootstrapSnapshot;
  ticket: RestaurantPosTicket;
}

let service: TestService;

beforeEach(async () => {
  resetCoreState();
  service = await startTestService();
  testDevice.buildConfig.SERVICE_URL = service.url;
  Object.assign(MOBILE_RETRY_POLICY, { baseBackoffMs: 0 });
});
afterEach(() => {
  Object.assign(MOBILE_RETRY_POLICY, { baseBackoffMs });
  return service.close();
});

async function signIn(kind: BusinessKind): Promise<Business> {
  const { tenant, email, password } = testAccount('ready', kind);
  await sessionRepository.saveTenantSlug(tenant);
  const token = bearerTokenOf(await cashierApi.auth.loginWithPassword(email, password));
  await authStore.setAuth(token, tenant);
  authStore.setProfile({ id: 1, name: 'Olivia Owner', role: 'OWNER', storeId: 1 });
  await authStore.setStoreId(1);
  setActiveCashierSession({ profileId: 1, cashierId: 2, stationId: 1, drawerId: 1 });
  return service.business(tenant);
}

/** 10.00, 8 % tax and a tip of 1.00: 11.80, at a table and to a guest. */
async function ringUp(business: Business, kind: BusinessKind): Promise<Sale> {
  const abilities = { supportsCash: true, supportsCardPresent: true, supportsManualCard: true };
  const businessType = kind === 'dispensary' ? 'cannabis' : 'restaurant';
  const bootstrap = storeSnapshot({
    id: 1,
    businessType,
    paymentCapabilities: [paymentCapability(1, 'Any', abilities)],
  });
  const selectedGuest = adultGuest({}, { id: business.demo().guests[0]?.id });
  const ticket = ticketWith({
    clientOrderKey: `pos:${crypto.randomUUID()}`,
    selectedTipPercent: 10,
    selectedTableId: 5,
    selectedGuest,
  });
  if (kind === 'dispensary') {
    const quote = await brivelApi.cannabisCompliance.purchaseLimitQuote(1, {
      saleMode: 'ADULT_USE',
      customerId: selectedGuest.id,
      medicalVerificationId: null,
      cartRevision: '1',
      fulfillmentMode: 'PICKUP',
      roomType: 'retail',
      lines: [{ lineId: 'a', productId: 1, inventoryId: 'B-1', quantity: 1 }],
    });
    const cart = [cartLine({ productCannabisModel: { barcodeId: 'B-1' } })];
    Object.assign(ticket, { cart, cannabisQuoteId: quote.quoteId, cannabisCartHash: quote.cartHash });
  }
  sharedRequestCoordinator.invalidateAll();
  return { checkout: createCheckoutRepository(), business, bootstrap, ticket };
}

const ordersOf = ({ business, ticket }: Sale) =>
  business.demo().orders.filter(({ clientOrderKey }) => clientOrderKey === ticket.clientOrderKey);

/** Presses the button again after a failure. Told to look at the order, the cashier stops if it is paid. */
async function keepTrying<Result>(sale: Sale, press: () => Promise<Result>): Promise<Result | undefined> {
  for (let tries = 1; ; tries++) {
    try {
      return await press();
    } catch (error) {
      if (tries === MOST_TRIES) throw error;
      sale.ticket = { ...sale.ticket, latestOrderId: savedMobileCheckoutOrderId(error) ?? sale.ticket.latestOrderId };
      if (/Check Orders|Review the order/.test(errorMessage(error, '')) && ordersOf(sale)[0]?.paid) return undefined;
    }
  }
}

async function pressUntil(isDone: () => boolean, press: () => Promise<void>): Promise<void> {
  for (let tries = 0; tries < MOST_TRIES && !isDone(); tries++) await press();
  expect(isDone(), 'the sheet got to its end').toBe(true);
}

async function payCash(sale: Sale): Promise<void> {
  await keepTrying(sale, () => sale.checkout.submitCashCheckout(sale.bootstrap, sale.ticket, { cashTendered: 20 }));
}

async function saveThenPayCash(sale: Sale): Promise<void> {
  const saved = await keepTrying(sale, () => sale.checkout.saveRunningTicket(sale.bootstrap, sale.ticket));
  sale.ticket = { ...sale.ticket, latestOrderId: saved?.orderId ?? null };
  await payCash(sale);
}

async function payOnReader(sale: Sale): Promise<void> {
  const reader = (testDevice.cardReader = createCounterWords().wordReader(createFakeCardReader()));
  const stopBoot = createTerminalBoot().start();
  const prepared = await keepTrying(sale, () =>
    sale.checkout.prepareMobileTerminalCheckout({ ...sale, mode: 'card_present' }),
  );
  if (!prepared) throw new Error('The order was paid before the card was taken.');
  const { orderId, clientSecret } = prepared;
  for (const { id, amountCents: amount } of sale.business.cards.intents) {
    reader.intents.set(id, { id, amount, status: 'requiresPaymentMethod' });
  }

  let isRecorded = false;
  const sheet = createCardReaderFlow(() => ({
    mode: 'card_present',
    totalCents: 1180,
    orderId,
    clientSecret,
    onClose: () => undefined,
    async onSuccess(paymentIntentId) {
      const ticket = { ...sale.ticket, latestOrderId: orderId };
      await sale.checkout.submitCardPresentCheckout({ ...sale, ticket, paymentIntentId, gatewayLabel: 'Card Reader' });
      isRecorded = true;
    },
  }));
  sheet.start();
  await pressUntil(() => sheet.getState().phase === 'success', sheet.pay);
  await pressUntil(
    () => isRecorded,
    () => sheet.finish(false),
  );
  stopBoot();
  expect(reader.charged.map(({ amount }) => amount)).toEqual([1180]);
}

async function payByKeyedCard(sale: Sale): Promise<void> {
  const form = (testDevice.keyedCard = createFakeKeyedCard());
  const prepared = await keepTrying(sale, () => sale.checkout.prepareManualCardCheckout(sale));
  if (!prepared) throw new Error('The order was paid before the card was taken.');

  let isRecorded = false;
  const sheet = createManualCardFlow(() => ({
    ...prepared,
    totalCents: 1180,
    async onSuccess(paymentIntentId) {
      const ticket = { ...sale.ticket, latestOrderId: prepared.orderId };
      await sale.checkout.submitManualCardCheckout({ ...sale, ticket, paymentIntentId });
      isRecorded = true;
    },
  }));
  sheet.start();
  await expect.poll(() => sheet.getState().ready, { interval: 1 }).toBe(true);
  await pressUntil(() => isRecorded, sheet.pay);
  expect(form.confirmed).toBe(1);
}

/** Meets the same request of any sale: ids and keys differ from one to the next. */
function patternOf({ method, path }: { method: string; path: string }): string {
  return `^${method} ${path.replace(/\?.*/, '').replace(/pi_\w+|\d+/g, '\\w+')}(\\?|$)`;
}

/**
 * A dispense may be asked for again, but only as the same one: the service knows it by its order and its quote. One
 * whose answer was lost is found by the order's status.
 */
function expectDispensedBeforePaid(requests: TestService['requests'], pattern: string): void {
  const dispenses = requests.filter(({ path }) => path.endsWith('/dispense'));
  expect(new Set(dispenses.map(({ path, body }) => JSON.stringify([path, body]))).size, pattern).toBe(1);
  const firstPayment = requests.findIndex(({ path }) => path.startsWith('order/paid/cash'));
  const confirmed = requests.slice(0, firstPayment).filter(({ status }) => status === 200);
  expect(confirmed.map(({ path }) => path).join(), pattern).toMatch(/\/status/);
}

describe.each([
  ['cash', 'restaurant', payCash, 'POST order/paid/cash'],
  ['a save and then cash', 'restaurant', saveThenPayCash, 'POST order/kiosk/save'],
  ['a card on the reader', 'restaurant', payOnReader, 'POST order/payment/paid/card-reader'],
  ['a keyed card', 'restaurant', payByKeyedCard, 'POST order/payment/partial-pay/manual-card'],
  ['cash in a dispensary', 'dispensary', payCash, '/dispense'],
] as const)('%s', (_, kind, pay, telltale) => {
  test.each(Object.entries(FAULTS))(
    'the books agree when each request in turn %s',
    async (_, fault) => {
      const business = await signIn(kind);
      const undisturbed = await ringUp(business, kind);
      const before = service.requests.length;
      await pay(undisturbed);
      const patterns = new Set(service.requests.slice(before).map(patternOf));
      expect([...patterns].join()).toContain(telltale);

      for (const pattern of patterns) {
        const sale = await ringUp(business, kind);
        const [orderCount, requestCount] = [business.demo().orders.length, service.requests.length];
        service.disturb({ ...fault, only: new RegExp(pattern) });
        await pay(sale);
        service.recover();
        // A round trip, behind whatever the service had still to carry out. It may not know the order by a 404.
        await brivelApi.orders.fetchKdsOrderSync(1, 'none').catch(() => null);

        expect(service.requests.slice(requestCount).map(patternOf)).toContain(pattern);
        expect(business.demo().orders.length - orderCount, pattern).toBe(1);
        expect(ordersOf(sale), pattern).toMatchObject([
          { paid: true, totalAmount: 11.8, tips: 1, orderPayments: [{ amount: 11.8, tipAmount: 1 }] },
        ]);
        if (kind !== 'dispensary') continue;
        expect(ordersOf(sale)[0]?.biotrackDispensedAt, pattern).toBeTypeOf('number');
        expectDispensedBeforePaid(service.requests.slice(requestCount), pattern);
      }
    },
    60_000,
  );
});
