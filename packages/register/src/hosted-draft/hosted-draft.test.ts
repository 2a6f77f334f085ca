import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { offlineBootstrap } from '@brivel/offline';
import { snapshotForTest } from '@brivel/offline/testing';
import type { RestaurantCheckpoint } from '@brivel/records';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { hostedCartToNative, importHostedDraft } from '.';
import { hasRestaurantPosActiveCart, loadRestaurantPosDraft } from '../draft';

const TACO = { productId: '1', name: 'Taco', quantity: 1, unitPrice: 4 };

const checkpoint = (draft: object = {}, fields: Partial<RestaurantCheckpoint> = {}): RestaurantCheckpoint => ({
  version: 1,
  id: 'w1',
  tenant: 'acme',
  storeId: 3,
  deviceId: 'web',
  updatedAt: 1,
  orderId: null,
  paymentPending: false,
  draft: { cart: [TACO], ...draft },
  ...fields,
});
const stored = () => loadRestaurantPosDraft('acme', 3);

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  setActiveCashierSession({ cashierId: 7 });
  const snapshot = snapshotForTest();
  const storeContext = snapshot.storeContext && {
    ...snapshot.storeContext,
    tables: [{ id: 40, label: '4', seats: 2, roomId: 1 }],
  };
  await offlineBootstrap.save({ ...snapshot, storeContext }, 'acme');
});

test('a hosted ticket becomes the draft, by the first value present, and the register is told', async () => {
  const told = vi.fn();
  onTestFinished(device.events.subscribe('brivel:imported-native-draft', told));
  const addonSelections = [{ addonId: 5, unitPrice: 0, price: 9 }];
  await importHostedDraft(
    checkpoint({
      cart: [{ ...TACO, qty: 2, quantity: 5, lineNote: 'No salt', addonSelections }],
      cashierId: '7',
      selectedTableNumber: 4,
      selectedTipPercent: 0,
      tipPercent: 18,
      selectedGuest: { id: 9, firstName: 'Ana' },
      cannabisSaleMode: 'medical',
    }),
  );

  const addons = [{ addonId: 5, name: '', unitPrice: 0, quantity: 1 }];
  expect(await stored()).toMatchObject({
    cart: [{ lineId: 'checkpoint-0', productId: 1, quantity: 2, lineNote: 'No salt', addons }],
    clientOrderKey: 'hosted-w1',
    serviceMode: 'dine_in',
    selectedTableId: 40,
    selectedTipPercent: 0,
    selectedGuest: { id: 9, displayName: 'Ana', rawGuest: { firstName: 'Ana' } },
    cannabisSaleMode: 'ADULT_USE',
  });
  expect([await hasRestaurantPosActiveCart('acme', 3), told.mock.calls.length]).toEqual([true, 1]);
});

test.each([
  [checkpoint({}, { storeId: 4 }), 'another store or account'],
  [checkpoint({}, { orderId: 812 }), 'cannot be charged again'],
  [checkpoint({}, { paymentPending: true }), 'cannot be charged again'],
  [checkpoint({ cashierId: 8 }), 'Open the originating cashier'],
  [checkpoint({ cart: undefined, items: [TACO] }), 'has no cart items'],
  [checkpoint({ selectedTableNumber: 5 }), 'This table cannot be mapped'],
  [checkpoint({ tipMode: 'custom', customTipDollars: '2' }), 'Fixed tip'],
  [checkpoint({ selectedGuest: { name: 'Ana' } }), 'customer identity'],
])('draft %# is refused, and nothing is stored', async (refused, words) => {
  await expect(importHostedDraft(refused)).rejects.toThrow(words);
  expect(await stored()).toBeNull();
});

test("another ticket's cart is never written over, not even when it can't be read", async () => {
  await importHostedDraft(checkpoint());
  await importHostedDraft(checkpoint({ cart: [TACO, TACO] }));
  await expect(importHostedDraft(checkpoint({}, { id: 'w2' }))).rejects.toThrow('Save or finish the on-device cart');
  vi.spyOn(device.storage, 'getItem').mockRejectedValueOnce(new Error('Storage is busy.'));
  await expect(importHostedDraft(checkpoint({}, { id: 'w2' }))).rejects.toThrow('Storage is busy.');
  expect(await stored()).toMatchObject({ clientOrderKey: 'hosted-w1', cart: { length: 2 } });
});

test.each([
  [{ qty: 0 }, 'Draft line 2 has invalid quantity or price.'],
  [{ unitPrice: -1 }, 'Draft line 2 has invalid quantity or price.'],
  [{ unitPrice: null }, 'Draft line 2 has invalid quantity or price.'],
  [{ originalOrderDetailId: 3 }, 'A server-backed order line requires connected recovery.'],
  [{ productId: 1.5 }, 'Draft product identity is invalid.'],
  [{ variants: {} }, 'Draft options cannot be mapped safely.'],
  [{ variants: [{ groupId: '12', variantId: 1, price: 0 }] }, 'Draft variant needs connected review.'],
  [{ addons: [{ addonId: 1, price: 1, quantity: 0 }] }, 'Draft add-on needs connected review.'],
])('a line with %j is refused', (fields, message) => {
  expect(() => hostedCartToNative([TACO, { ...TACO, ...fields }])).toThrow(message);
});
