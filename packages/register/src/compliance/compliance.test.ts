import { failure, heldReply, type Script, type SentRequest } from '@brivel/api/testing';
import { catalogSyncService } from '@brivel/catalog';
import { connectivityStore, pause, setActiveCashierSession } from '@brivel/core';
import { asRecord, textOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { answeringDialogs } from '@brivel/offline/testing';
import { adultGuest, cartLine } from '@brivel/payments/testing';
import type { PosGuest } from '@brivel/records';
import { toastMessage } from '@brivel/ui/messages';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { openRegister, startRegister } from '../testing';
import type { RestaurantPosOptions } from '../state/register-state';
import { createPostCheckoutTicket, createTicketFromSnapshot, patchForGuest } from '../ticket';

const CAPABILITIES = 'GET cannabis-compliance/stores/3/capabilities';
const QUOTE = 'POST cannabis-compliance/stores/3/purchase-limit-quotes';
const VERIFY = 'POST cannabis-compliance/stores/3/medical-verifications';
const DISPENSE = 'POST cannabis-compliance/orders/44/dispense';
const DISPENSE_STATUS = 'GET cannabis-compliance/orders/44/status';
const DETAIL = 'GET product/1/pos-detail';
const UNCONFIRMED = 'The store cannabis compliance mode could not be confirmed.';

const productCannabisModel = { type: 'Flower', barcodeId: 'B7', cannabisQuantity: 3.5, uom: 'g' };
const eighths = (quantity: number) => [
  cartLine({ quantity, adultUseUnitPrice: 10, medicalUnitPrice: 8, productCannabisModel }),
];
const patient = adultGuest({ customerType: 'Medical', mmjStateIDNumber: 'M1', mmjStateIDExpDate: Date.UTC(2099, 0) });

const quoting =
  (fields = {}) =>
  ({ body }: SentRequest) => {
    const { cartRevision, saleMode } = asRecord(body);
    const expiresAt = Date.now() + 300_000;
    return {
      quoteId: 'q',
      cartHash: 'h',
      status: 'ALLOWED',
      provider: 'RLD',
      cartRevision,
      saleMode,
      expiresAt,
      ...fields,
    };
  };
const refusing = (...codes: string[]) =>
  quoting({ status: 'BLOCKED', violations: codes.map((code) => ({ code, message: code })) });
const verifying =
  (aheadMs = 0) =>
  () => ({
    status: 'VERIFIED',
    authoritative: true,
    verificationId: 'v',
    provider: 'RLD',
    checkedAt: Date.now() + aheadMs,
    remaining: 100,
  });

const SAVES_ORDER_44: Script = {
  'POST order/cashier/checkout': { id: 44 },
  'POST order/kiosk/save': { id: 44 },
  'GET order/admin/44': { id: 44, paid: false, totalAmount: 10.8 },
  [CAPABILITIES]: { effectiveProvider: 'RLD' },
};

async function open(script: Script = {}, options: RestaurantPosOptions = {}) {
  const opened = await openRegister({
    options,
    businessType: 'cannabis',
    script: { [CAPABILITIES]: { gapSalesEnabled: true }, [QUOTE]: quoting(), [VERIFY]: verifying(), ...script },
  });
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  return {
    ...opened,
    wait,
    shown: () => opened.register.getState().cannabisCompliance,
    count: (call: string) => opened.service.sent().filter((sent) => sent === call).length,
    attachPatient: () => opened.core.changeTicket(patchForGuest(opened.ticket(), patient)),
    async ring(quantity: number, ms = 400) {
      opened.core.changeTicket({ cart: eighths(quantity) });
      await wait(ms);
    },
  };
}

async function afterRestart(wait: (ms: number) => Promise<unknown>) {
  const [{ core, ticket }] = await Promise.all([startRegister(), wait(1000)]);
  return {
    quantityAfter(quantity: number) {
      core.changeTicket({ cart: eighths(quantity) });
      return ticket().cart[0]?.quantity;
    },
  };
}

test('a burst of changes asks for one quote, which holds for that cart and for its time only', async () => {
  const { ring, wait, shown, count, core } = await open();
  await ring(1, 200);
  await ring(2, 200);
  expect(shown()?.checkoutAllowed).toBe(false);
  await wait(200);
  expect(shown()).toMatchObject({ checkoutAllowed: true, blockedMessage: null, providerLabel: 'DAV2I' });

  core.changeTicket({ selectedTipPercent: 10 });
  await wait(1000);
  expect([count(QUOTE), shown()?.quote?.quoteId]).toEqual([1, 'q']);
  await wait(300_000);
  expect(count(QUOTE)).toBe(2);

  await ring(3, 0);
  expect(shown()).toMatchObject({ checkoutAllowed: false, quote: null });
});

test('a quote that ran out while the device slept, and its timers with it, is asked for anew at once', async () => {
  const { wait, count } = await open();
  // Its clock has to tick by the test's time.
  const [{ core, register }] = await Promise.all([startRegister(), wait(1000)]);
  core.changeTicket({ cart: eighths(1) });
  await wait(1000);
  vi.setSystemTime(Date.now() + 600_000);
  // A second longer than it needs, should a minute end meanwhile.
  await wait(4000);
  expect([count(QUOTE), register.getState().cannabisCompliance?.checkoutAllowed]).toEqual([2, true]);
});

test.each([21, 40])('a cart that is open while its guest turns %d is sold on that day', async (age) => {
  const { ring, wait, shown, core, ticket } = await open();
  vi.setSystemTime(new Date(2026, 4, 9, 23, 58, 30));
  await wait(60_000);
  const guest = adultGuest({}, { dateOfBirth: Date.UTC(2026 - age, 4, 10) });
  core.changeTicket(patchForGuest(ticket(), guest));
  await ring(1);
  expect(shown()?.checkoutAllowed).toBe(age > 21);
  // The quote of the day before runs out, and the next one names the new age.
  await wait(400_000);
  expect(shown()).toMatchObject({ checkoutAllowed: true, blockedMessage: null });
});

test('a late quote for an earlier cart is dropped', async () => {
  const late = heldReply();
  const { ring, wait, shown, service } = await open({ [QUOTE]: late.reply });
  await ring(1);
  expect(shown()?.blockedMessage).toBe('Checking authoritative purchase limits…');
  await ring(2, 0);
  await late.release(quoting()(service.requests.findLast(({ path }) => QUOTE.endsWith(path))!));
  await wait(100);
  expect(shown()?.quote).toBeNull();
});

test.each<[string, Script, boolean]>([
  ['the regulator is down', { [QUOTE]: refusing('PROVIDER_UNAVAILABLE') }, true],
  [
    'the request fails for that reason',
    { [QUOTE]: Response.json({ code: 'PROVIDER_UNAVAILABLE' }, { status: 422 }) },
    true,
  ],
  ['a limit is passed too', { [QUOTE]: refusing('PROVIDER_UNAVAILABLE', 'ADULT_FLOWER_LIMIT_EXCEEDED') }, false],
  ['no reason is given', { [QUOTE]: refusing() }, false],
  ['the request just fails', { [QUOTE]: failure(400) }, false],
  ['the store may not', { [QUOTE]: refusing('PROVIDER_UNAVAILABLE'), [CAPABILITIES]: {} }, false],
])('a gap sale when %s', async (_, script, isGapSale) => {
  const { ring, shown, ticket } = await open(script);
  await ring(1);
  expect(shown()).toMatchObject({ checkoutAllowed: isGapSale, gapSalesEnabled: isGapSale });
  expect(ticket().cannabisGapSale === true).toBe(isGapSale);
  await ring(2, 0);
  expect(ticket().cannabisGapSale).toBeFalsy();
});

test.each([
  ['', {}],
  [', also when the menu can’t be read', { 'GET category/getAll/7': failure(400) }],
])('unread capabilities stop the sale until a refresh reads them%s; offline the device decides', async (_, failing) => {
  const { ring, wait, shown, count, service, actions } = await open({ [CAPABILITIES]: failure(400) });
  await ring(1);
  expect([shown()?.checkoutAllowed, shown()?.blockedMessage, count(QUOTE)]).toEqual([false, UNCONFIRMED, 0]);

  Object.assign(service.script, { [CAPABILITIES]: {}, ...failing });
  await Promise.all([actions.onRefresh(), wait(1000)]);
  await ring(1);
  expect(shown()?.checkoutAllowed).toBe(true);

  connectivityStore.setNetworkConnected(false);
  await wait(0);
  expect(shown()).toMatchObject({ checkoutAllowed: true, blockedMessage: UNCONFIRMED, quote: null });
});

test.each([CAPABILITIES, VERIFY, QUOTE])('a sale goes on once the service answers %s again', async (question) => {
  const { ring, wait, shown, service, attachPatient } = await open();
  service.script[question] = failure(503);
  connectivityStore.setNetworkConnected(false);
  await wait(0);
  connectivityStore.setNetworkConnected(true);
  attachPatient();
  await ring(1, 5000);
  expect(shown()?.checkoutAllowed).toBe(false);
  service.script[question] = { [CAPABILITIES]: {}, [VERIFY]: verifying(), [QUOTE]: quoting() }[question];
  await wait(20_000);
  expect(shown()).toMatchObject({ checkoutAllowed: true, blockedMessage: null });
});

test.each([
  ['failed', failure(400)],
  ['refused', refusing('METADATA_REFRESH_REQUIRED', 'ADULT_FLOWER_LIMIT_EXCEEDED')],
])('a %s quote is asked for again by a refresh', async (_, answer) => {
  const { ring, wait, shown, service, actions } = await open({ [QUOTE]: answer });
  await ring(1);
  service.script[QUOTE] = quoting();
  await wait(60_000);
  expect(shown()?.checkoutAllowed).toBe(false);
  await Promise.all([actions.onRefresh(), wait(1000)]);
  expect(shown()?.checkoutAllowed).toBe(true);
});

test('a patient is verified before the quote, and again when the verification has run out', async () => {
  const { ring, wait, shown, count, attachPatient } = await open();
  attachPatient();
  await ring(1);
  expect(shown()).toMatchObject({ checkoutAllowed: true, mode: 'MEDICAL', medicalVerification: { current: true } });
  await wait(241_000);
  await ring(2);
  expect([count(VERIFY), shown()?.checkoutAllowed]).toEqual([2, true]);
});

test('a patient who cannot be verified gets no quote, and is asked about again only by a refresh', async () => {
  const { ring, wait, shown, count, state, attachPatient, actions } = await open({ [VERIFY]: { status: 'NOT_FOUND' } });
  attachPatient();
  await ring(1, 60_000);
  expect([count(VERIFY), count(QUOTE), shown()?.checkoutAllowed]).toEqual([1, 0, false]);
  await Promise.all([actions.onRefresh(), wait(1000)]);
  expect(count(VERIFY)).toBe(2);
  expect(state().complianceNotice).toBe('The statewide medical balance could not be verified.');
});

test.each([1, -1])(
  'a device whose clock is %d h off sells to a patient, and lets a quote run out in time',
  async (hours) => {
    const { ring, wait, shown, count, attachPatient } = await open();
    const { fetch } = testDevice;
    testDevice.fetch = async (address, init) => {
      const answer = await fetch(address, init);
      answer.headers.set('Date', new Date().toUTCString());
      return answer;
    };
    vi.spyOn(device.clock, 'now').mockImplementation(() => Date.now() + hours * 3_600_000);
    attachPatient();
    await ring(1, 1000);
    expect([count(VERIFY), count(QUOTE), shown()?.checkoutAllowed]).toEqual([1, 1, true]);
    await wait(300_000);
    expect([count(VERIFY), count(QUOTE), shown()?.checkoutAllowed]).toEqual([2, 2, true]);
  },
);

test("a verification that is dated ahead of the service's time is waited for", async () => {
  const { ring, shown, count, attachPatient } = await open({ [VERIFY]: verifying(2000) });
  attachPatient();
  await ring(1, 6000);
  expect([count(VERIFY), shown()?.checkoutAllowed]).toEqual([1, true]);
});

test.each([
  [{ orderId: 44, status: 'VOIDED' }, true],
  [{ status: 'NOT_STARTED' }, true],
  [{ orderId: 44, status: 'UNKNOWN' }, false],
  [{ orderId: 44, status: 'COMPLETE' }, false],
  // It may still be on its way.
  [{ orderId: 44, status: '' }, false],
])('a cart locked to a dispense of which the state says %j opens again: %s', async (status, opens) => {
  // A dispense that is still on its way.
  const { ring, wait, service, core, ticket } = await open({
    [DISPENSE_STATUS]: { orderId: 44, status: 'NOT_STARTED' },
  });
  await ring(1);
  core.stampTicket({ latestOrderId: 44, rldCheckoutLockedOrderId: 44 });
  await ring(2);
  service.script[DISPENSE_STATUS] = failure(400);
  await wait(15_000);
  await ring(2);
  expect(ticket().cart[0]?.quantity).toBe(1);
  service.script[DISPENSE_STATUS] = status;
  await wait(15_000);
  await ring(2);
  expect(ticket().cart[0]?.quantity).toBe(opens ? 2 : 1);
});

test('a cart opens in the end though the state never says a word of its order', async () => {
  const { ring, wait, core, ticket } = await open({ [DISPENSE_STATUS]: null });
  await ring(1);
  core.stampTicket({ latestOrderId: 44, rldCheckoutLockedOrderId: 44 });
  await wait(290_000);
  expect(ticket().rldCheckoutLockedOrderId).toBe(44);
  await wait(60_000);
  expect(ticket().rldCheckoutLockedOrderId).toBeNull();
});

test('a sale that was voided on its order’s own screen is free when the cashier comes back', async () => {
  const { wait, core, register, service, ticket } = await open({
    [DISPENSE_STATUS]: { orderId: 44, status: 'UNKNOWN' },
  });
  core.stampTicket({ latestOrderId: 44, rldCheckoutLockedOrderId: 44 });
  await wait(5000);
  register.setOptions({ isFocused: false });
  await wait(20_000);
  service.script[DISPENSE_STATUS] = { orderId: 44, status: 'VOIDED' };
  register.setOptions({ isFocused: true });
  await wait(100);
  expect(ticket().rldCheckoutLockedOrderId).toBeNull();
});

test('an order that was dispensed elsewhere is not deleted, discounted or given to another guest here', async () => {
  const dispensed = { orderId: 44, status: 'COMPLETE', retailDispenseTicketId: 7 };
  const coupon = { id: 7, discountType: 'percentage', couponValue: 10 };
  const { actions, core, ring, service, state, ticket, wait } = await open({
    ...SAVES_ORDER_44,
    [DISPENSE_STATUS]: dispensed,
    'GET promo-code/cashier/3/SPRING': coupon,
    'GET user/9': adultGuest().rawGuest,
  });
  const clear = () => Promise.all([answeringDialogs(actions.onClearCart(), 'Clear cart'), wait(1000)]);
  const changes = () => service.sent().filter((line) => /^(DELETE|PATCH.*(customer|coupon))/.test(line));
  await ring(1);
  core.stampTicket({ latestOrderId: 44 });
  await Promise.all([actions.onGuestSelect(9), wait(1000)]);
  expect(state().message).toMatch(/gets this guest when you save/);
  await Promise.all([actions.onApplyCouponCode('SPRING'), wait(1000)]);
  expect(state().error).toMatch(/^Order #44 is still being checked/);
  await clear();
  expect([changes(), ticket().cart.length]).toEqual([[], 0]);
  expect(state().message).toMatch(/^Cart cleared. The state may hold the sale of order #44/);

  service.script[DISPENSE_STATUS] = { ...dispensed, status: 'VOIDED' };
  await ring(1);
  core.stampTicket({ latestOrderId: 44 });
  await clear();
  expect([changes(), ticket().cart.length]).toEqual([['DELETE order/44'], 0]);
});

test.each([
  ['stays when the service fails to tell', 500, []],
  ['goes when it refuses to tell', 403, ['DELETE order/44']],
])('the order of a cleared ticket %s what the state holds', async (_, status, deletions) => {
  const { actions, core, ring, service, ticket, wait } = await open({
    ...SAVES_ORDER_44,
    [DISPENSE_STATUS]: failure(status),
  });
  await ring(1);
  core.stampTicket({ latestOrderId: 44 });
  await Promise.all([answeringDialogs(actions.onClearCart(), 'Clear cart'), wait(10_000)]);
  expect(service.sent().filter((line) => line.startsWith('DELETE'))).toEqual(deletions);
  expect(ticket().cart).toEqual([]);
});

test.each(['charged', 'found to be paid, after a lost answer'])(
  'without a connection a patient’s balance counts the last sale here (%s)',
  async (ending) => {
    const dispensed = { orderId: 44, status: 'COMPLETE', retailDispenseTicketId: 7 };
    const { actions, attachPatient, core, ring, service, shown, state, wait } = await open({
      ...SAVES_ORDER_44,
      'GET order/admin/44': { id: 44, paid: false, totalAmount: 20 },
      [VERIFY]: { ...verifying()(), remaining: 10, usedLast90Days: 415 },
      [DISPENSE]: dispensed,
      [DISPENSE_STATUS]: dispensed,
    });
    attachPatient();
    core.changeTicket({ selectedTipPercent: 0 });
    await ring(2, 1000);
    if (ending === 'charged') await Promise.all([actions.onPrepareCashCheckout(), wait(1000)]);
    else {
      service.script['GET order/admin/44'] = { id: 44, paid: true };
      core.stampTicket({ latestOrderId: 44 });
      await wait(1000);
    }
    expect(state()).toMatchObject({ error: null, ticket: { cart: [], selectedGuest: null } });

    await ring(1);
    connectivityStore.setNetworkConnected(false);
    await Promise.all([actions.onGuestSelect(patient.id), wait(100)]);
    expect(shown()?.local).toMatchObject({ allowed: false, medicalBalance: { beforeUnits: 3 } });
  },
);

/** A register whose cash sale of order 44 has been sent to the state, which is yet to answer. */
async function dispensing() {
  const dispense = heldReply();
  const opened = await open({
    ...SAVES_ORDER_44,
    [DISPENSE]: dispense.reply,
    [DISPENSE_STATUS]: { orderId: 44, status: 'NOT_STARTED' },
  });
  opened.core.changeTicket({ selectedTipPercent: 0, ...patchForGuest(opened.ticket(), adultGuest()) });
  await opened.ring(1, 1000);
  opened.core.stampTicket({ latestOrderId: 44 });
  const paying = opened.actions.onPrepareCashCheckout();
  await opened.wait(100);
  expect(opened.count(DISPENSE)).toBe(1);
  opened.service.script[DISPENSE_STATUS] = { orderId: 44, status: 'UNKNOWN' };
  async function loseAnswer(): Promise<void> {
    opened.service.script[DISPENSE] = failure(503);
    await dispense.release(failure(503));
    await Promise.all([paying, opened.wait(20_000)]);
  }
  return { ...opened, loseAnswer };
}

test('a cart stays locked after a refresh and a restart, until the state is known to hold nothing', async () => {
  const { actions, ticket, wait, ring, loseAnswer, close, service } = await dispensing();
  await loseAnswer();
  await Promise.all([actions.onRefresh(), wait(1000)]);
  await ring(2);
  expect(ticket().cart[0]?.quantity).toBe(1);

  close();
  const next = await afterRestart(wait);
  expect(next.quantityAfter(2)).toBe(1);
  service.script[DISPENSE_STATUS] = failure(404);
  await wait(15_000);
  expect(next.quantityAfter(2)).toBe(2);
});

test('a locked cart opens once its dispense is refused, however often the cashier presses', async () => {
  // Its order was made under a quote that has run out since.
  const sale = { customerId: adultGuest().id, items: [{ productId: 1, quantity: 1 }], totalAmount: 10.8 };
  const { core, ticket, actions, ring, wait } = await open({
    [CAPABILITIES]: { effectiveProvider: 'RLD' },
    'GET order/admin/44': { id: 44, cannabisQuoteId: 'q1', cannabisCartHash: 'h', ...sale },
    'POST order/kiosk/save': { id: 44 },
    [DISPENSE_STATUS]: { orderId: 44, status: 'NOT_STARTED' },
    [DISPENSE]: failure(400, 'The purchase-limit quote has run out.'),
  });
  core.stampTicket({ latestOrderId: 44, rldCheckoutLockedOrderId: 44 });
  core.setState({ quote: null });
  core.setTicket({ ...ticket(), cart: eighths(1), selectedGuest: adultGuest(), selectedTipPercent: 0 });
  await Promise.all([actions.onPrepareCashCheckout(), wait(1000)]);
  await ring(2);
  expect(ticket()).toMatchObject({ rldCheckoutLockedOrderId: null, cart: [{ quantity: 2 }] });
});

test('a kill while the state is asked leaves the cart locked', async () => {
  const { close, wait } = await dispensing();
  close();
  expect((await afterRestart(wait)).quantityAfter(2)).toBe(1);
});

test('a change of cashier while the state is asked leaves the cart locked', async () => {
  const { ring, ticket, loseAnswer } = await dispensing();
  setActiveCashierSession({ cashierId: 20 });
  await loseAnswer();
  await ring(2);
  expect(ticket().cart[0]?.quantity).toBe(1);
});

test('the limits count what the catalog holds, also when an edit overtakes the reading of a product', async () => {
  const jarOf = (adultFlowerGrams: number) => {
    const amounts = { adultConcentrateGrams: 0, adultEdibleThcMg: 0, immaturePlantCount: 0 };
    const medical = { medicalFlowerGrams: adultFlowerGrams, medicalDerivedThcMg: 0 };
    const batch = { providerInventoryId: '70', inventoryMarket: 'DUAL', metadataVersion: 'RLD:1' } as const;
    const complianceProfile = { ...batch, ...amounts, ...medical, adultFlowerGrams };
    return { productCannabisModel: { rldInventoryId: 70, complianceProfile } };
  };
  const detail = (grams: number) => ({ id: 1, ...jarOf(grams) });
  const { core, wait, shown, state, service } = await open({ [DETAIL]: detail(2) });
  const grams = () => shown()?.local.totals.adultFlowerGrams;
  core.changeTicket({ cart: [cartLine({ cannabisClassification: 'REGULATED', ...jarOf(1) })] });
  await wait(100);
  expect(grams()).toBe(2);

  const reading = heldReply();
  service.script[DETAIL] = reading.reply;
  await wait(60_000);
  service.script[DETAIL] = detail(3.5);
  const { id, menuId } = state().snapshot!.storeContext!;
  await catalogSyncService.takeEdit(id, menuId!, { productIds: [1], change: jarOf(3.5) });
  await reading.release(detail(2));
  await wait(100);
  expect(grams()).toBe(3.5);
});

test.each<[string, PosGuest, object, Script, RegExp | null]>([
  ['a minor', adultGuest({}, { dateOfBirth: Date.UTC(2015, 0) }), {}, {}, /21/],
  ['a patient, without a medical price', patient, { medicalUnitPrice: null }, {}, /medical price/],
  ['a patient whose card is being checked', patient, {}, { [VERIFY]: heldReply().reply }, null],
  ['a patient whose card is refused', patient, {}, { [VERIFY]: { status: 'EXPIRED' } }, /could not be verified/],
  ['a guest whom the state refuses', adultGuest(), {}, { [QUOTE]: refusing('Too much today.') }, /Too much today/],
  ['a state that can’t be asked', adultGuest(), {}, { [QUOTE]: failure(400) }, /validation is unavailable/],
])('a cart that can’t be sold to its guest says why, also when it is charged: %s', async (...row) => {
  const [, guest, fields, script, reason] = row;
  const toasts = vi.spyOn(toastMessage, 'warningToastWith10Seconds').mockReturnValue();
  const { actions, core, ticket, wait } = await open(script);
  core.changeTicket({ cart: eighths(1).map((line) => ({ ...line, ...fields })) });
  await wait(2000);
  core.changeTicket(patchForGuest(ticket(), guest));
  // A refusal is asked for anew after 5 minutes, and is no news then.
  await wait(reason ? 610_000 : 2000);
  expect(toasts.mock.calls).toEqual(reason ? [[expect.stringMatching(reason)]] : []);

  // The cash sheet may have been open already, and its payment must not end without a word.
  toasts.mockClear();
  await actions.onPrepareCashCheckout();
  expect(toasts).toHaveBeenCalledOnce();
});

test('a cart over the legal limit is refused with its reason', async () => {
  const { context, state } = await open();
  expect(context.validateCannabisCartChange(eighths(16))).toBe(true);
  expect(context.validateCannabisCartChange(eighths(17))).toBe(false);
  expect(state()).toMatchObject({ status: 'error', error: expect.stringMatching(/flower/i) });
});

test.each([
  ['still open', undefined, /^The state has not confirmed/],
  ['no', { status: 'NOT_FOUND' }, /^A valid, current medical/],
  ['yes', verifying()(), null],
])('a product for a patient whose card the state is asked about (answer: %s)', async (_, answer, refusal) => {
  const held = heldReply();
  const { context, attachPatient, state, wait } = await open({ [VERIFY]: held.reply });
  attachPatient();
  await wait(1000);
  if (answer) await held.release(answer);
  expect(context.validateCannabisCartChange(eighths(1))).toBe(refusal === null);
  expect(state().error).toEqual(refusal && expect.stringMatching(refusal));
});

test('a ticket stays anonymous only while the store is known to allow it', async () => {
  const SETTINGS = 'GET cannabis-settings/getAll/3';
  const { actions, ticket, service, register, wait } = await open({
    [SETTINGS]: [{ name: 'anonymousGuestEnabled', value: 'true' }],
  });
  actions.onGuestAnonymous();
  expect(ticket().anonymousGuest).toBe(true);

  const allowed = service.script[SETTINGS];
  async function readAgain(answer: typeof allowed) {
    service.script[SETTINGS] = answer;
    register.setOptions({ isFocused: false });
    await wait(600_000);
    register.setOptions({ isFocused: true });
    await wait(100);
    actions.onGuestAnonymous();
  }
  await readAgain(failure(400));
  expect(ticket().anonymousGuest).toBe(false);

  await readAgain(null);
  expect(ticket().anonymousGuest).toBe(false);
  service.script[SETTINGS] = allowed;
  await wait(600_000);
  actions.onGuestAnonymous();
  expect(ticket().anonymousGuest).toBe(true);
});

test.each([
  ['that loses 70 % of its sends', (_: string, chance: number) => chance < 0.7],
  ['on which one address refuses connections', (path: string) => path.includes('/capabilities')],
])('a line %s does not have the register ask ever more', async (_, isLost) => {
  const { wait } = await open();
  const { fetch } = testDevice;
  let sends = 0;
  let seed = 7;
  const chance = () => (seed = (seed * 16_807) % 2_147_483_647) / 2_147_483_647;
  testDevice.fetch = async (address, init) => {
    sends++;
    await pause(40);
    if (isLost(textOf(address), chance())) throw new TypeError('Network request failed');
    return fetch(address, init);
  };
  for (const isConnected of [false, true]) {
    connectivityStore.setNetworkConnected(isConnected);
    await wait(1);
  }
  await wait(60_000);
  sends = 0;
  // As the probe does.
  for (let times = 0; times < 2; times++) {
    connectivityStore.recordSuccess();
    await wait(30_000);
  }
  expect(sends).toBeLessThan(120);
});

describe('the dispense room', () => {
  const AT_CONSUMPTION: Script = { [CAPABILITIES]: { defaultDispenseRoomType: 'consumption' } };

  test("is the store's own for every sale, and the quotes name it", async () => {
    const { core, ticket, state, ring, service } = await open(AT_CONSUMPTION);
    for (const quantity of [1, 2]) {
      await ring(quantity);
      core.setTicket(createPostCheckoutTicket(ticket(), state().snapshot, 1, 44));
      await ring(0, 0);
    }
    const quotes = service.requests.filter(({ path }) => path.endsWith('purchase-limit-quotes'));
    expect(quotes.map(({ body }) => asRecord(body).roomType)).toEqual(['consumption', 'consumption']);
  });

  test('once chosen, outlasts the sale, a refresh and a restart of its ticket', async () => {
    const { actions, core, ticket, state, context, wait, close } = await open({
      [CAPABILITIES]: { defaultDispenseRoomType: 'retail' },
    });
    actions.onCannabisRoomTypeChange('consumption');
    core.setTicket(createPostCheckoutTicket(ticket(), state().snapshot, 1, 44));
    core.changeTicket({ cart: eighths(1) });
    await Promise.all([actions.onRefresh(), wait(1000)]);
    expect(ticket()).toMatchObject({ cannabisRoomType: 'consumption', cart: [{ quantity: 1 }] });

    await context.persistCartDraftNow();
    close();
    const [restarted] = await Promise.all([startRegister(), wait(1000)]);
    expect(restarted.ticket()).toMatchObject({ cannabisRoomType: 'consumption', cart: [{ quantity: 1 }] });
  });

  test("once chosen, is not another store's", async () => {
    const { actions, core, ticket, state, wait } = await open();
    actions.onCannabisRoomTypeChange('consumption');
    const { snapshot } = state();
    if (!snapshot?.storeContext) throw new Error('The store did not load.');
    const other = { ...snapshot, storeContext: { ...snapshot.storeContext, id: 4 } };
    core.setState({ snapshot: other, ticket: createTicketFromSnapshot(other) });
    await wait(1000);
    expect(ticket().cannabisRoomType).toBe('retail');
  });

  test('of a bound workspace and of a sale that the state may hold stays', async () => {
    const bound = await open(AT_CONSUMPTION, { lockedCannabisRoomType: 'retail' });
    bound.actions.onCannabisRoomTypeChange('consumption');
    expect(bound.ticket().cannabisRoomType).toBe('retail');

    const held = await open();
    held.core.stampTicket({ cart: eighths(1), latestOrderId: 44, rldCheckoutLockedOrderId: 44 });
    held.actions.onCannabisRoomTypeChange('consumption');
    expect(held.ticket()).toMatchObject({ cannabisRoomType: 'retail', checkoutStatus: 'error' });
  });
});
