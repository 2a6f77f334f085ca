/*
 * Checks that a past order comes back onto the ticket at today's prices, or leaves the cart alone
 * with the right message. The earlier tests run the whole reorder against scripted replies, from
 * the request for the order to `commitCart`. The later ones hand products straight to
 * `prepareNativeHistoryReorder`, which needs neither store nor network, to pin down single rules
 * on price, deals, options and stock.
 */
import { failure, heldReply, type Script } from '@brivel/api/testing';
import { cartLine } from '@brivel/payments/testing';
import { repriceCannabisCart } from '@brivel/sale-rules';
import { expect, onTestFinished, test, vi } from 'vitest';
import { prepareStore } from '../testing';
import { createNativeCustomerHistoryReorder, type CustomerHistoryReorderOptions } from './history-reorder';
import { prepareNativeHistoryReorder } from './reorder-plan';

const ORDER = 'GET order/admin/41';
/**
 * All three lists must be arrays, even if empty; otherwise the product counts as unverified and
 * yields no line.
 */
const NO_OPTIONS = { productVariantGroups: [], productAddOnList: [], productAddOnGroups: [] };
/**
 * Costs 11 today, against 10 in the past order, so a result of 11 shows which price was used.
 */
const taco = { id: 1, name: 'Taco', basePrice: 11, ...NO_OPTIONS };
const order = { id: 41, customerId: 9, orderDetails: [{ productId: 1, quantity: 2, price: 10 }] };

/**
 * Entries in `script` replace the default replies of the same key, and `given` replaces single
 * options.
 */
async function prepare(script: Script = {}, given: Partial<CustomerHistoryReorderOptions> = {}) {
  await prepareStore({
    script: {
      [ORDER]: order,
      'GET product/1/pos-detail': taco,
      'GET product/1/pos-modifiers': { id: 1, modifierGraphIncluded: true, ...NO_OPTIONS },
      ...script,
    },
  });
  const told: string[] = [];
  const commitCart = vi.fn<CustomerHistoryReorderOptions['commitCart']>(async () => true);
  const offerTerms = { orderTypeId: 2, dineIn: false, timeZone: 'America/Denver' };
  const sale = {
    offerTerms,
    scope: 'a',
    ready: true,
    busy: false,
    customerId: 9,
    savedOrderId: null,
    menuId: 7,
    storeId: 3,
  };
  // Notices and errors land in one list, so these tests check the text but not which of the two
  // channels carried it.
  const tell = (text: string) => void told.push(text);
  const options = {
    ...sale,
    cart: [cartLine()],
    commitCart,
    confirmAdd: async () => true,
    onNotice: tell,
    onError: tell,
    ...given,
  };
  // The options are read afresh at each step, so a test can change the returned `options` object
  // in the middle of a reorder.
  return { unit: createNativeCustomerHistoryReorder(() => ({ ...options })), options, told, commitCart };
}

// The second call returns at once, because the first sets `isRunning` before it waits for
// anything. The one commit carries the whole cart: the old line and the two tacos.
test("the past quantities join the cart at today's prices, once", async () => {
  const { unit, told, commitCart } = await prepare();
  await Promise.all([unit.reorder(41), unit.reorder(41)]);
  expect(commitCart.mock.calls).toMatchObject([[[{ lineId: 'a' }, { productId: 1, quantity: 2, unitPrice: 11 }]]]);
  expect([told, unit.getState().preparing]).toEqual([[], false]);
});

// The cases stop at different points: before any request, on the order's owner, on a plan with no
// lines, and at the question. Declining is silent, hence the empty text.
test.each<[string, Script, Partial<CustomerHistoryReorderOptions>, string]>([
  ['a saved ticket', {}, { savedOrderId: 5 }, 'Finish or clear the saved ticket before reordering.'],
  ["another's order", {}, { customerId: 8 }, 'This order does not belong to the selected customer.'],
  [
    'unverified options',
    { 'GET product/1/pos-modifiers': failure(400) },
    {},
    '0 sold-out and 1 unavailable item(s) skipped.',
  ],
  [
    'a dish that is served at the table only',
    { 'GET product/1/pos-detail': { ...taco, dineInOnly: true } },
    {},
    '0 sold-out and 1 unavailable item(s) skipped.',
  ],
  ['a declined question', {}, { confirmAdd: async () => false }, ''],
])('nothing is added with %s', async (_, script, given, text) => {
  const { unit, told, commitCart } = await prepare(script, given);
  await unit.reorder(41);
  expect([told.join(), commitCart.mock.calls]).toEqual([text, []]);
});

test.each([
  ['edited', 'The ticket changed. Open Purchase History again to reorder.'],
  ['cancelled', ''],
  ['late', 'The current menu could not be loaded in time. Please try again.'],
])('a reorder that is %s meanwhile adds nothing', async (event, text) => {
  const held = heldReply();
  const script =
    event === 'late' ? { 'GET product/1/pos-detail': held.reply, 'GET product/1/pos-modifiers': held.reply } : {};
  const { unit, told, commitCart, options } = await prepare(script);
  // Faked before the reorder starts, so that its time limit is set on the fake clock.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Not awaited yet: the reorder has already copied its starting cart when this returns, so the
  // change below counts as one made meanwhile.
  const running = unit.reorder(41);
  if (event === 'edited') options.cart = [];
  if (event === 'cancelled') unit.cancel();
  // Advances exactly the preparation limit. In the late case, awaiting `running` alone would hang,
  // since the fake clock moves only here.
  await Promise.all([running, vi.advanceTimersByTimeAsync(45_000)]);
  expect([told.join(), commitCart.mock.calls, unit.getState().preparing]).toEqual([text, [], false]);
});

test("a dispensary's line keeps its product's own discount when it reaches the ticket", () => {
  const flower = { ...taco, discountPercentage: 10, productCannabisModel: { type: 'Flower' } };
  const { directLines } = prepareNativeHistoryReorder(order, 9, [flower]);
  // 11 less 10 percent is 9.9; a discount taken twice would give 8.91.
  expect(repriceCannabisCart(directLines, 'ADULT_USE')).toMatchObject([{ unitPrice: 9.9, basePrice: 9.9 }]);
});

// For `auto-2` the bundle is dropped and two tacos return at 11, not at the deal's 5. The `box`
// line keeps its bundle and is skipped.
test.each([
  ['auto-2', [{ quantity: 2, unitPrice: 11 }]],
  ['box', []],
])('what was bought in a deal comes back where the ticket works the deal out anew: %s', (bundleGroupId, lines) => {
  const orderDetails = [{ productId: 1, quantity: 2, price: 5, bundleId: 2, bundleGroupId }];
  expect(prepareNativeHistoryReorder({ ...order, orderDetails }, 9, [taco]).directLines).toMatchObject(lines);
});

test('a usual option that the guest refused does not come back', () => {
  const [cheese, onion] = [
    { id: 5, name: 'Cheese', defaultSelected: true, price: 1 },
    { id: 6, name: 'Onion', defaultSelected: true },
  ];
  const toppings = { id: 4, multiSelected: true, minSelections: 0, productVariants: [cheese, onion] };
  // The note refuses Cheese, so only Onion is left of the two usual options.
  const orderDetails = [{ productId: 1, quantity: 1, productMessage: 'No Cheese' }];
  const product = { ...taco, productVariantGroups: [toppings] };
  const { directLines } = prepareNativeHistoryReorder({ ...order, orderDetails }, 9, [product]);
  expect(directLines).toMatchObject([{ lineNote: 'No Cheese', variants: [{ name: 'Onion' }] }]);
});

test('stock counts the cart and the earlier lines, and a package is found by its barcode', () => {
  const flower = (id: number, storeAvailableQuantity: number) => ({
    ...taco,
    id,
    productCannabisModel: { type: 'Flower', barcodeId: `B${id}`, storeAvailableQuantity },
  });
  // Product 77 is not on offer, so the first line is found by its trimmed barcode alone. With one
  // already in the cart, its two use up the stock of 3; the second line, where a missing quantity
  // means 1, is then unavailable. Product 2 has stock 0 and counts as sold out.
  const orderDetails = [{ productId: 77, cannabisBarcodeId: ' B1 ', quantity: 2 }, { productId: 1 }, { productId: 2 }];
  const plan = prepareNativeHistoryReorder({ ...order, orderDetails }, 9, [flower(1, 3), flower(2, 0)], {
    cart: [cartLine()],
  });
  expect(plan).toMatchObject({ directLines: [{ productId: 1, quantity: 2 }], unavailableCount: 1, soldOutCount: 1 });
});
