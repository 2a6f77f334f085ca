import { failure, inTurn, scriptAppService, settle, type Script } from '@brivel/api/testing';
import { signInForTest } from '@brivel/core/testing';
import { printService, saveOpenDrawerOnCash } from '@brivel/printing';
import { mapSavedOrderItem, normalizeMobileSavedOrder } from '@brivel/sale-rules';
import { beforeEach, expect, test, vi } from 'vitest';
import {
  buildSavedCannabisQuantityUpdate,
  preflightSavedCannabisOrderPayment,
  recordSavedCannabisCashPayment,
} from '.';

const CAPABILITIES = 'GET cannabis-compliance/stores/1/capabilities';
const STATUS = 'GET cannabis-compliance/orders/9/status';
const CHECKOUT = 'POST cannabis-compliance/orders/9/checkout';
const GAP = 'POST cannabis-compliance/orders/9/gap-fallback';

const NEW = { orderId: 9, status: 'NOT_STARTED' };
const SOLD = { orderId: 9, status: 'COMPLETE', retailDispenseTicketId: 77 };
const LOCAL = { orderId: 9, status: 'COMPLETE', captureMode: 'local_only' };
const IN_GAP = { orderId: 9, status: 'GAP_PENDING' };
const refused = (code: string) => Response.json({ code, message: code }, { status: 409 });

const ORDER = { id: 9, storeId: 1, totalAmount: 50, tax: 4, exciseTax: 3, tips: 5 };
const PART_PAID = { ...ORDER, orderPaymentModelList: [{ amount: 20, tipAmount: 2 }] };

const dispensary = (script: Script) =>
  scriptAppService({ [CAPABILITIES]: { effectiveProvider: 'rld', gapSalesEnabled: true }, ...script });

beforeEach(async () => {
  await signInForTest();
});

test.each<[string, Script, string]>([
  ['a finished dispense is only read', { [STATUS]: SOLD, [CHECKOUT]: refused('TWICE') }, 'RLD'],
  ['a new one', { [STATUS]: inTurn(NEW, SOLD), [CHECKOUT]: SOLD }, 'RLD'],
  ['one that the service doesn’t know', { [STATUS]: inTurn(failure(404), SOLD), [CHECKOUT]: SOLD }, 'RLD'],
  ['one that it has no record of', { [STATUS]: inTurn(null, SOLD), [CHECKOUT]: SOLD }, 'RLD'],
  ['one that stays in the store', { [STATUS]: inTurn(NEW, LOCAL), [CHECKOUT]: LOCAL }, 'LOCAL_ONLY'],
  ['an open gap sale', { [STATUS]: IN_GAP, [GAP]: IN_GAP }, 'GAP'],
  [
    'a store that is not ready',
    { [STATUS]: inTurn(NEW, IN_GAP), [CHECKOUT]: refused('RLD_STORE_NOT_READY'), [GAP]: IN_GAP },
    'GAP',
  ],
  [
    'a failure that names a gap’s code',
    {
      [STATUS]: inTurn(NEW, IN_GAP),
      [CHECKOUT]: { ...NEW, status: 'FAILED', errorCode: 'INVENTORY_MISMATCH' },
      [GAP]: IN_GAP,
    },
    'GAP',
  ],
])('payment may go on: %s', async (_, script, outcome) => {
  dispensary(script);
  expect(await preflightSavedCannabisOrderPayment(ORDER)).toBe(outcome);
});

const UNFINISHED = 'Checkout has not completed. Please review the order before trying again. Payment was not recorded.';

test.each<[string, Script, string]>([
  ['the order is not read again', { 'GET order/admin/9': null, [STATUS]: SOLD }, 'did not send this order'],
  ['no regulator is set up', { [CAPABILITIES]: {} }, 'Complete DAV2I setup'],
  ['the limit is exceeded', { [STATUS]: NEW, [CHECKOUT]: refused('LIMIT'), [GAP]: IN_GAP }, 'LIMIT'],
  [
    'the store allows no gap sales',
    { [CAPABILITIES]: { activeProvider: 'DAV2I' }, [STATUS]: NEW, [CHECKOUT]: refused('INVENTORY_MISMATCH') },
    'INVENTORY_MISMATCH',
  ],
  [
    'the tickets differ',
    { [STATUS]: inTurn(NEW, { ...SOLD, retailDispenseTicketId: 78, errorMessage: '' }), [CHECKOUT]: SOLD },
    UNFINISHED,
  ],
  ['the answers are another order’s', { [STATUS]: { ...SOLD, orderId: 8 }, [CHECKOUT]: SOLD }, UNFINISHED],
  ['there is no ticket', { [STATUS]: { ...NEW, status: 'COMPLETE' }, [CHECKOUT]: LOCAL }, UNFINISHED],
  ['the gap is not confirmed', { [STATUS]: inTurn(IN_GAP, SOLD), [GAP]: IN_GAP }, 'outcome is not confirmed'],
])('no cash is taken when %s', async (_, script, message) => {
  const service = dispensary({ 'GET order/admin/9': ORDER, ...script });
  const paying = recordSavedCannabisCashPayment(normalizeMobileSavedOrder(ORDER), { cashTendered: 50 }, {});
  await expect(paying).rejects.toThrow(message);
  expect(service.sent().filter((request) => request.includes('paid'))).toEqual([]);
});

const GUEST = 'GET user/5';
const ANA = { id: 5, dateOfBirth: 631152000, licenceNumber: 'NM 1', licenceExpiryDate: Date.UTC(2099, 0) };
const EXPIRED = { ...ANA, licenceExpiryDate: Date.UTC(2020, 0) };

test.each<[string, object, Script[string], string]>([
  ['has expired since the order was placed', { customer: ANA }, EXPIRED, 'Driver license is expired.'],
  ['is missing', { customerId: 5 }, { id: 5 }, 'A driver license number is required.'],
  ['could not be asked for', { customer: ANA }, refused('NOT_NOW'), 'NOT_NOW'],
  ['was expired when the guest was deleted', { guestModel: EXPIRED }, null, 'Driver license is expired.'],
])('nothing is dispensed to a guest whose licence %s', async (_, order, guest, reason) => {
  const service = dispensary({ [GUEST]: guest, [STATUS]: inTurn(NEW, SOLD), [CHECKOUT]: SOLD });
  await expect(preflightSavedCannabisOrderPayment({ ...ORDER, ...order })).rejects.toThrow(reason);
  expect(service.sent()).toEqual([GUEST]);
});

test.each<[string, object, Script[string]]>([
  ['whose licence was renewed', { customer: EXPIRED }, ANA],
  ['who was deleted, and had a licence', { customer: ANA }, failure(404)],
  ['who stays anonymous', { customerId: 5, customer: { guestSelection: 'ANONYMOUS' } }, EXPIRED],
  ['whom the order doesn’t name', { customerId: null, customer: { guestSelection: 'NONE' } }, EXPIRED],
])('a guest may pay %s', async (_, order, guest) => {
  dispensary({ [GUEST]: guest, [STATUS]: SOLD });
  expect(await preflightSavedCannabisOrderPayment({ ...ORDER, ...order })).toBe('RLD');
});

test('cash pays what is left and was shown, under a key that a repetition shares', async () => {
  const shown = normalizeMobileSavedOrder(PART_PAID);
  const service = dispensary({ 'GET order/admin/9': PART_PAID, [STATUS]: SOLD });
  const before = normalizeMobileSavedOrder(ORDER);
  await expect(recordSavedCannabisCashPayment(before, { cashTendered: 50 }, {})).rejects.toThrow('has changed');
  await expect(recordSavedCannabisCashPayment(shown, { cashTendered: 29.99 }, {})).rejects.toThrow('enough cash');
  expect(service.sent()).toEqual(['GET order/admin/9', 'GET order/admin/9']);

  await recordSavedCannabisCashPayment(shown, { cashTendered: 40 }, { cashierId: 3 });
  expect(service.requests.slice(-2)).toMatchObject([
    {
      path: 'order/payment/partial-pay/cash/9',
      headers: { 'x-idempotency-key': 'mobile-saved-cash:9:3000' },
      body: { amount: 30, tax: 2.4, exciseTax: 1.8, tipAmount: 3, change: 10, cashierId: 3 },
    },
    { method: 'PATCH', path: 'order/paid/9' },
  ]);

  const later = dispensary({ 'GET order/admin/9': { ...ORDER, paid: true } });
  expect(await recordSavedCannabisCashPayment(shown, { cashTendered: 50 }, {})).toEqual({ alreadyPaid: true });
  expect(later.sent()).toEqual(['GET order/admin/9']);
});

test.each([
  ['recorded', ORDER, {}, 1],
  ['recorded, though the order is not marked paid yet', PART_PAID, { 'PATCH order/paid/9': failure(400) }, 1],
  ['refused', ORDER, { 'POST order/paid/cash/9': failure(400) }, 0],
])('cash that is %s opens the drawer, or leaves it shut', async (_, order, script, times) => {
  await saveOpenDrawerOnCash(true);
  const open = vi.spyOn(printService, 'openCashDrawer').mockResolvedValue({ success: true, message: '' });
  dispensary({ 'GET order/admin/9': order, [STATUS]: SOLD, ...script });
  await recordSavedCannabisCashPayment(normalizeMobileSavedOrder(order), { cashTendered: 50 }, {}).catch(() => null);
  await settle();
  expect(open).toHaveBeenCalledTimes(times);
});

test.each([
  ['the dearer tier of the smaller weight', false, 7, 9],
  ['the medical price', true, 7, 7],
  ['the tier when there is no medical price', true, null, 9],
])('a reduced line costs %s, and keeps its discount', (_, medical, medicalPrice, basePrice) => {
  const update = buildSavedCannabisQuantityUpdate({
    item: mapSavedOrderItem({ id: 1, basePrice: 8, quantity: 4, priceAfterCoupon: 7 }),
    product: { basePrice: 12, discountPercentage: 10, medicalPrice, saleUnit: 'G' },
    priceTier: { id: 1, active: true, oneGram: 10, threeAndHalfGrams: 28 },
    quantity: 3,
    medical,
  });
  expect(update).toMatchObject({ quantity: 3, basePrice, priceAfterCoupon: basePrice - 1 });
});

test('a reduced line whose product has become cheaper than its discount still costs a cent a unit', () => {
  const update = buildSavedCannabisQuantityUpdate({
    item: mapSavedOrderItem({ id: 1, basePrice: 15, quantity: 3, priceAfterCoupon: 2 }),
    product: { basePrice: 12 },
    quantity: 2,
    medical: false,
  });
  expect(update).toMatchObject({ quantity: 2, basePrice: 12, priceAfterCoupon: 0.01 });
});
