import { cartLine, paymentCapability, storeSnapshot, ticketWith } from '@brivel/payments/testing';
import type { RestaurantPosTicket } from '@brivel/records';
import { expect, test } from 'vitest';
import { hostedCartToNative } from '../hosted-draft';
import { paymentOptionsOf } from '../sale-terms/payment-options';
import { totalsOf } from '../sale-terms/ticket-totals';
import { openRegister } from '../testing';
import { bundleSelectionsOf } from './sheet-views';
import { cartLineOf } from './ticket-view';

const SALE = { cart: [cartLine(), cartLine({ lineId: 'b' })], selectedTipPercent: 0 };
const AT_TABLE = { ...SALE, serviceMode: 'dine_in', selectedOrderTypeId: 1, selectedTableId: 5 } as const;

test('a change reaches only its own fields, and in the cart only its own line', async () => {
  const { core, register } = await openRegister({ ticket: AT_TABLE });
  const before = register.getState();
  expect(before.categories.map(({ label }) => label)).toEqual(['Keypad', 'Pack deals', 'Mains', 'Drinks']);
  core.reactor.batch(core.reactor.wake);
  expect(register.getState()).toBe(before);

  const changedBy = (patch: Partial<RestaurantPosTicket>) => {
    const earlier = register.getState();
    core.reactor.batch(() => core.changeTicket(patch));
    const now = register.getState();
    return Object.keys(now).filter((name) => Reflect.get(now, name) !== Reflect.get(earlier, name));
  };
  expect(changedBy({ searchQuery: 'b' })).toEqual(['searchQuery']);
  const cart = [cartLine(), cartLine({ lineId: 'b', quantity: 2 })];
  expect(changedBy({ cart }).sort()).toEqual(['cart', 'cartItemCount', 'checkout', 'ticketCart']);
  const after = register.getState();
  expect(after.cart[0]).toBe(before.cart[0]);
  expect(after.checkout.total).toBe(32.4);
});

test.each<[string, Partial<RestaurantPosTicket>, boolean, boolean]>([
  ['a complete ticket', {}, true, true],
  ['dine-in without a table', { selectedTableId: null }, false, true],
  ['a method that is not offered, so that another must be chosen', { selectedPaymentCapabilityId: 77 }, true, true],
  ['a running payment', { checkoutStatus: 'submitting' }, false, false],
  ['a delivery without an address', { serviceMode: 'delivery', selectedOrderTypeId: 3 }, false, false],
])('%s: may it be charged, may it be saved', async (_, fields, checkoutReady, saveTicketReady) => {
  const { register } = await openRegister({ ticket: { ...AT_TABLE, ...fields } });
  expect(register.getState()).toMatchObject({ checkoutReady, saveTicketReady });
});

test('a slow search holds up neither Charge nor Save, as other loading does', async () => {
  const { core, register } = await openRegister({ ticket: AT_TABLE });
  core.reactor.batch(() => core.showReading('shelf'));
  expect(register.getState()).toMatchObject({ checkoutReady: true, saveTicketReady: true });
  core.reactor.batch(core.showLoading);
  expect(register.getState()).toMatchObject({ checkoutReady: false, saveTicketReady: false });
});

test.each([
  [
    { lineType: 'bundle_parent', bundleQuotedTotal: 18 },
    { lineTotal: 18, editable: true },
  ],
  [{ lineType: 'bundle_child' }, { editable: false }],
  [{ lineNote: ' no salt ' }, { note: 'no salt' }],
  [{ lineType: 'custom', productId: 0 }, { editable: true }],
  [
    { quantity: 2, discountedLineTotal: 15 },
    { lineTotal: 15, unitDisplay: 7.5, discountLabel: 'Item discount' },
  ],
] as const)('the row of %j', (line, row) => expect(cartLineOf(cartLine(line))).toMatchObject(row));

test('a dispensary offers no card, Test Mode comes first, and a method that can take nothing is left out', () => {
  const offered = (fields = {}, testMode = false) =>
    paymentOptionsOf(storeSnapshot(fields), testMode, 'acme', 4, false).map(({ id }) => id);
  expect(offered()).toEqual([1, 2]);
  expect(offered({ businessType: 'cannabis' }, true)).toEqual([-999, 1]);
  expect(offered({ paymentCapabilities: [paymentCapability(3, 'Voucher')] })).toEqual([]);
});

test('an imported bundle, whose lines say null where they have no slot, is edited with the choices that it has', () => {
  const child = { ...cartLine({ parentLineId: 'p' }), bundleSlotId: null, bundleOptionId: null };
  const [line] = hostedCartToNative([child]);
  expect(bundleSelectionsOf(line ? [line] : [], 'p')).toEqual([{ productId: 1, quantity: 1, variantSelections: [] }]);
});

test('before a store is loaded nothing is taxed', () => {
  expect(totalsOf(null, ticketWith())).toMatchObject({ total: 10, promoDiscount: 0, loyaltyDiscount: 0 });
});
