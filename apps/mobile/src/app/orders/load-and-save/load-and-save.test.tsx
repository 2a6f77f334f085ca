import { heldReply, scriptAppService, settle, shown } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { signInForTest } from '@brivel/core/testing';
import { normalizeMobileSavedOrder } from '@brivel/sale-rules';
import { beforeEach, expect, test } from 'vitest';
import {
  buildSavedOrderLabelLines,
  canCompleteSavedFreeCashOrder,
  completeSavedFreeCashOrder,
  createItemRemoveAccess,
  createSavedOrderGuest,
} from '.';

beforeEach(async () => {
  await signInForTest();
});

test('the right to remove lines is not inherited by the next cashier', async () => {
  const service = scriptAppService({ 'GET staff-permissions/me': { permissions: { SAVED_ORDER_ITEM_REMOVE: true } } });
  const access = await shown(createItemRemoveAccess());
  expect(access.getState()).toEqual({ allowed: true, loading: false });

  service.script['GET staff-permissions/me'] = { permissions: { SAVED_ORDER_ITEM_REMOVE: 'true' } };
  setActiveCashierSession({ cashierId: 44 });
  expect(access.getState()).toEqual({ allowed: false, loading: true });
  await settle();
  expect(access.getState()).toEqual({ allowed: false, loading: false });
});

const patientOrder = (change: object = {}) =>
  normalizeMobileSavedOrder({
    id: 9,
    storeId: 1,
    medicalGuest: true,
    customer: { id: 3, firstName: 'Ana', userOtherInfoModel: { customerType: 'MEDICAL', mmjStateIDNumber: ' M1 ' } },
    ...change,
  });

test.each([
  ['a valid card', {}, { status: 'VERIFIED', authoritative: true }, { medicalVerified: true, medicalIssue: null }],
  ['an unofficial answer', {}, { status: 'VERIFIED' }, { medicalVerified: false }],
  ['no card', {}, { status: 'NOT_FOUND' }, { medicalIssue: expect.stringContaining('Medical ID is not found.') }],
  ['a paid order', { paid: true }, { status: 'EXPIRED' }, { medicalVerified: false, medicalIssue: null }],
])('a patient’s order: %s', async (_, change, reply, state) => {
  const guest = createSavedOrderGuest(() => Promise.resolve(reply));
  await guest.follow(patientOrder(change), ' Cannabis');
  expect(guest.getState()).toMatchObject({ medical: true, medicalPending: false, ...state });
});

test('a late verification does not vouch for the next order record', async () => {
  const held = heldReply();
  const guest = createSavedOrderGuest(() => held.reply().then(() => ({ status: 'VERIFIED', authoritative: true })));
  void guest.follow(patientOrder(), 'cannabis');
  await guest.follow(patientOrder({ storeId: null }), 'cannabis');
  await held.release();
  expect(guest.getState()).toMatchObject({ medicalVerified: false, medicalIssue: expect.stringContaining('store') });
});

const FREE = { id: 9, paid: false, totalAmount: 0, items: [{ id: 1 }] };

test.each([
  [{}, true],
  [{ items: [] }, false],
  [{ totalAmount: '' }, false],
  [{ status: 'Cancelled' }, false],
  [{ orderPayments: [{ amount: 0 }] }, false],
])('a free order with %j may be completed: %s', (change, may) => {
  expect(canCompleteSavedFreeCashOrder(normalizeMobileSavedOrder({ ...FREE, ...change }))).toBe(may);
});

test('an order that has gained a price is not completed for nothing', async () => {
  const service = scriptAppService({ 'GET order/admin/9': { ...FREE, totalAmount: 4 } });
  await expect(completeSavedFreeCashOrder(9)).rejects.toThrow('saved balance $4.00');
  expect(service.sent()).not.toContain('POST order/paid/cash/9');
  service.script['GET order/admin/9'] = FREE;
  await completeSavedFreeCashOrder(9);
  expect(service.sent()).toContain('POST order/paid/cash/9');
});

test('a label names the package that was sold, and keeps a weight that the product states', () => {
  const sold = { barcodeId: ' 123 ', cannabisQuantityPerUnit: 3.5 };
  const orderDetailsModelList = [
    { ...sold, productName: ' ', quantity: 0 },
    { ...sold, id: 8, productId: 2, productName: 'Haze', quantity: 2, productCannabisModel: { weight: 1 } },
    { ...sold, cannabisQuantityPerUnit: 100, productCannabisModel: { uom: 'mg', rldBarCode: '9' } },
  ];
  const [bare, weighed, gummies] = buildSavedOrderLabelLines({ orderDetailsModelList }, true);
  expect(bare).toMatchObject({ id: 'order-line-0', name: 'Item', qty: 1, productId: null });
  expect(bare?.productCannabisModel).toEqual({ barcodeId: '123', defaultLabelWeight: 3.5 });
  expect(weighed?.productCannabisModel).toEqual({ barcodeId: '123', weight: 1 });
  expect(gummies?.productCannabisModel).toEqual({ barcodeId: '123', rldBarCode: '123', uom: 'mg' });
});
