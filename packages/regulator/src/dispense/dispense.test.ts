import { CANNABIS_CHECKOUT_PENDING_MESSAGE as PENDING, CANNABIS_CHECKOUT_READINESS_MESSAGE } from '@brivel/api';
import { failure, scriptAppService, type Script } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { errorMessage } from '@brivel/core/values';
import { beforeEach, expect, test } from 'vitest';
import { readOrderAtState, submitCannabisComplianceBeforePayment } from '.';

const CAPABILITIES = 'GET cannabis-compliance/stores/3/capabilities';
const DISPENSE = 'POST cannabis-compliance/orders/40/dispense';
const GAP = 'POST cannabis-compliance/orders/40/gap-fallback';
const STATUS = 'GET cannabis-compliance/orders/40/status';
const UNCONFIRMED =
  'RLD dispense could not be confirmed. Payment was not attempted; reconcile this order before retrying.';

const SALE = {
  businessType: 'cannabis',
  orderDetailsModelList: [{ productModel: { productCannabisModel: { rldInventoryId: 70 } } }],
  cannabisQuoteId: ' q1 ',
  cannabisCartHash: 'h1',
};
const ticketed = { orderId: 40, status: 'COMPLETE', retailDispenseTicketId: 7 };
const local = { orderId: 40, status: 'COMPLETE', captureMode: 'local_only' };
const gapPending = { orderId: 40, status: 'GAP_PENDING' };
const unavailable = { orderId: 40, status: 'FAILED', errorCode: 'PROVIDER_UNAVAILABLE', errorMessage: 'State is down' };

const connectionLost = () => {
  throw new TypeError('Network request failed');
};

beforeEach(async () => {
  resetCoreState();
  await signInForTest({ businessType: 'cannabis' });
});

async function submit(script: Script, payload: object = {}) {
  const service = scriptAppService({
    [CAPABILITIES]: { effectiveProvider: 'RLD', gapSalesEnabled: true },
    [DISPENSE]: ticketed,
    [STATUS]: ticketed,
    ...script,
  });
  const checkoutPayload = { ...SALE, ...payload };
  const outcome = await submitCannabisComplianceBeforePayment({ orderId: 40, storeId: 3, checkoutPayload }).catch(
    (error: unknown) => errorMessage(error, ''),
  );
  return { ...service, outcome };
}

test.each([
  { testMode: true },
  { cannabisGapSale: true },
  { businessType: 'retail' },
  { orderDetailsModelList: [{ productCannabisModel: {} }] },
])('nothing is dispensed for %o', async (payload) => {
  expect(await submit({}, payload)).toMatchObject({ outcome: null, requests: [] });
});

test('nothing is sent without a provider or without a quote', async () => {
  const unquoted = { cannabisQuoteId: '  ' };
  const blocked = await submit({ [CAPABILITIES]: { effectiveProvider: '', activeProvider: 'RLD' } }, unquoted);
  expect([blocked.outcome, blocked.sent()]).toEqual([CANNABIS_CHECKOUT_READINESS_MESSAGE, [CAPABILITIES]]);
  const ready = await submit({}, unquoted);
  expect([ready.outcome, ready.sent()]).toEqual([expect.stringContaining('quote is required'), [CAPABILITIES]]);
});

test.each<[string, Script[string], string]>([
  ['unknown', failure(404), 'free'],
  ['no content', new Response(null, { status: 204 }), 'free'],
  ['nothing', null, 'free'],
  ['a record without a status', { orderId: 40 }, 'free'],
  ['pending, without an attempt', { orderId: 40, status: 'PENDING' }, 'free'],
  ['pending, with one', { orderId: 40, status: 'PENDING', attempts: [{ status: 'SENT' }] }, 'open'],
  ['a word of its own', { orderId: 40, status: 'QUEUED' }, 'open'],
  ['a ticket', ticketed, 'dispensed'],
])('what the state holds of an order when the service answers %s', async (_, reply, held) => {
  scriptAppService({ [STATUS]: reply });
  expect(await readOrderAtState(40)).toMatchObject({ held });
});

const patient = { customer: { userOtherInfoModel: { customerType: 'Medical', mmjStateIDNumber: ' M1 ' } } };
test.each([
  [patient, { saleMode: 'MEDICAL', customerType: 'medical', medicalCannabisCardId: 'M1', roomType: 'retail' }],
  [
    { ...patient, cannabisSaleMode: 'ADULT_USE', cannabisRoomType: 'consumption' },
    { saleMode: 'ADULT_USE', customerType: 'adult-use', medicalCannabisCardId: null, roomType: 'consumption' },
  ],
])('the sale’s own mode outranks the kind of guest: %#', async (payload, body) => {
  const { requests } = await submit({}, payload);
  expect(requests[1]?.body).toEqual({ quoteId: 'q1', cartHash: 'h1', dispenseType: 'in-store', ...body });
});

test.each<[string, Script, string]>([
  ['the same ticket twice', {}, 'RLD'],
  ['local-only twice', { [DISPENSE]: local, [STATUS]: local }, 'LOCAL_ONLY'],
  ['another ticket', { [STATUS]: { ...ticketed, retailDispenseTicketId: 8 } }, UNCONFIRMED],
  ['another order’s status', { [STATUS]: { ...ticketed, orderId: 41 } }, UNCONFIRMED],
  ['another order’s reply', { [DISPENSE]: { ...ticketed, orderId: 41 } }, UNCONFIRMED],
  ['complete without a ticket', { [DISPENSE]: { ...local, captureMode: null }, [STATUS]: local }, UNCONFIRMED],
  ['an empty status', { [STATUS]: undefined }, UNCONFIRMED],
  ['a status still pending', { [STATUS]: { ...ticketed, status: 'SUBMITTING' } }, PENDING],
  ['a pending reply, whatever its code', { [DISPENSE]: { ...unavailable, status: 'UNKNOWN' } }, PENDING],
  ['a refusal over a limit', { [DISPENSE]: { ...unavailable, errorCode: 'LIMIT' } }, 'State is down'],
  [
    'an outage without gap sales',
    { [DISPENSE]: unavailable, [CAPABILITIES]: { activeProvider: 'RLD' } },
    'State is down',
  ],
  [
    'a failed confirmation, whatever its code',
    { [STATUS]: Response.json({ code: 'PROVIDER_UNAVAILABLE', message: 'No status' }, { status: 422 }) },
    PENDING,
  ],
  ['a dispense whose answer is lost', { [DISPENSE]: connectionLost }, PENDING],
  ['a failure of the service itself', { [DISPENSE]: failure(500, 'Oops') }, PENDING],
  ['a refusal by the service', { [DISPENSE]: failure(409, 'Another cart') }, 'Another cart'],
])('never a gap sale: %s', async (_, script, expected) => {
  const { outcome, sent } = await submit(script);
  expect(outcome).toBe(expected);
  expect(sent()).not.toContain(GAP);
});

test.each<[string, Script, string]>([
  ['confirmed', { [STATUS]: gapPending }, 'LOCAL_ONLY'],
  [
    'after a refusal that was reworded for the cashier',
    { [DISPENSE]: Response.json({ code: 'RLD_STORE_NOT_READY' }, { status: 422 }), [STATUS]: gapPending },
    'LOCAL_ONLY',
  ],
  ['that has a ticket after all', { [GAP]: ticketed }, 'RLD'],
  [
    'that the status doesn’t confirm',
    { [STATUS]: { ...gapPending, retailDispenseTicketId: 7 } },
    'Gap fallback could not be confirmed. Payment was not attempted.',
  ],
  ['that is refused', { [GAP]: { ...unavailable, errorMessage: 'No gap' } }, 'No gap'],
])('a gap sale %s', async (_, script, expected) => {
  const { outcome, sent } = await submit({ [DISPENSE]: unavailable, [GAP]: gapPending, ...script });
  expect(outcome).toBe(expected);
  expect(sent().slice(1, 3)).toEqual([DISPENSE, GAP]);
});
