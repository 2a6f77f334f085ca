/*
 * Tests what the cashier can do to lines already on the ticket: change quantities, remove, edit,
 * discount and print labels. Each test opens a register with a prepared cart, calls an action and
 * then reads the ticket, the state or the requests sent. Catalog reads and printing are replaced
 * by spies where the answer matters, and other requests are answered from a script. Much of it
 * guards money: tier prices, the penny minimum for cannabis, approvals tied to one discount, and a
 * cart that must not change while it is being paid.
 */
import { failure, settle } from '@brivel/api/testing';
import { catalogRepository } from '@brivel/catalog';
import { lineWith } from '@brivel/marketing/testing';
import { reviewedCartDiscount } from '@brivel/payments';
import { labelPrintService } from '@brivel/printing';
import type { CartLineItem } from '@brivel/records';
import { computeCartLineSubtotal } from '@brivel/sale-rules';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { openRegister } from '../../testing';

// The spies sit on objects shared by all tests here, so an answer left in place would reach the
// next test.
afterEach(() => void vi.restoreAllMocks());

/**
 * The second step is 35.00 for 3.5 grams, which is 10.00 a gram against 12.00 at one gram.
 */
const TIER = { id: 2, oneGram: 12, threeAndHalfGrams: 35 };
/**
 * Three grams is just short of the 3.5 gram step, so one more gram has to change the price.
 */
const FLOWER = { quantity: 3, unitPrice: 12, basePrice: 12, saleUnit: 'G' };

/**
 * The line is called 'a' unless the fields say otherwise. Ticket fields from the setup are added
 * beside the cart; a cart among them would replace this one.
 */
function withLine(fields: Partial<CartLineItem>, setup: Parameters<typeof openRegister>[0] = {}) {
  return openRegister({ ...setup, ticket: { cart: [lineWith(fields)], ...setup.ticket } });
}
/**
 * The argument is the fixed answer of the purchase-limit check, whatever the cart holds.
 */
const dispensary = (allows = true) => ({
  businessType: 'cannabis',
  terms: { validateCannabisCartChange: () => allows },
});

describe('quantity', () => {
  test.each([
    ['cannabis', 'its own tier', { priceTierId: 2, priceTier: TIER }],
    ['cannabis', "its product's tier", {}],
    ['retail', 'its own tier', { priceTierId: 2, priceTier: TIER }],
  ])('%s: reprices a weighed line by %s', async (businessType, _, tier) => {
    // `businessType` comes after the spread and so overrides 'cannabis' for the retail row.
    const { actions, state, ticket } = await withLine({ ...FLOWER, ...tier }, { ...dispensary(), businessType });
    // Carries the tier for the row whose line has none of its own.
    const product = { id: 1, saleUnit: 'G', priceTierId: 2, priceTierModelList: [TIER] };
    vi.spyOn(catalogRepository, 'getProductById').mockResolvedValue(product);
    await actions.onIncreaseLine('a');
    // Four grams are past the 3.5 gram step: 35 / 3.5 is 10.00 a gram, down from 12.00.
    expect(ticket().cart).toMatchObject([{ quantity: 4, unitPrice: 10 }]);
    expect(state().status).toBe('ready');
  });

  test('a limit refuses more and never less, and leaves the register uncovered', async () => {
    const { actions, state, ticket } = await withLine(FLOWER, dispensary(false));
    vi.spyOn(catalogRepository, 'getProductById').mockResolvedValue({ id: 1 });
    await actions.onIncreaseLine('a');
    // The status is checked as well, because the read of the product covers the register and a
    // refusal has to uncover it.
    expect([ticket().cart[0]?.quantity, state().status]).toEqual([3, 'ready']);
    // The check still answers no here. Going from 3 to 2 must work regardless, or a cart over its
    // limit could never be brought back under it.
    await actions.onDecreaseLine('a');
    expect(ticket().cart[0]?.quantity).toBe(2);
  });

  // Two lines that can't be raised for different reasons: the offer ends in an error, the bundle
  // in a plain message.
  test.each([
    [{ marketingOfferCode: 'A' }, { error: 'Personal offers cover one unit.' }],
    [{ lineType: 'bundle_parent' }, { message: 'Add the bundle again to sell another one.' }],
  ] as const)('stays 1 on %o', async (fields, shown) => {
    const { actions, state } = await withLine(fields);
    await actions.onIncreaseLine('a');
    expect(state()).toMatchObject({ ...shown, ticket: { cart: [{ quantity: 1 }] } });
  });
});

test("an order that its ticket has emptied is no longer that ticket's, and is named until a new sale begins", async () => {
  const { actions, core, register, ticket } = await withLine({}, { ticket: { latestOrderId: 41 } });
  // The order that belongs to the ticket, and the one it has left behind.
  const ownAndLeft = () => [register.getState().latestOrderId, register.getState().leftOrderId];
  expect(ownAndLeft()).toEqual([41, null]);
  // Takes off the last line, so the order moves from the first place to the second.
  actions.onRemoveLine('a');
  expect(ownAndLeft()).toEqual([null, 41]);
  // A first line starts the next sale, and the order left behind is no longer named.
  actions.onAddCustomProduct(5);
  expect([...ownAndLeft(), ticket().latestOrderId]).toEqual([null, null, null]);
  // An empty cart doesn't cut the tie when the sale is completed: order 42 stays the ticket's own.
  // The batch makes cart, order and status arrive as one change.
  core.reactor.batch(() => core.stampTicket({ cart: [], latestOrderId: 42, checkoutStatus: 'completed' }));
  expect(ownAndLeft()).toEqual([42, null]);
});

test("a bundle's items keep its price, and go with it", async () => {
  // Both boxes have the same `bundleId` and differ in their group, so a removal that went by the
  // bundle's id would take both. No parent line id is given for the child.
  const bundle = (bundleGroupId: string, parentId: string, childId: string) => [
    lineWith({ bundleId: 3, bundleGroupId, lineId: parentId, lineType: 'bundle_parent' }),
    lineWith({ bundleId: 3, bundleGroupId, lineId: childId, lineType: 'bundle_child', allocatedUnitPrice: 8 }),
  ];
  const cart = [...bundle('box', 'p', 'a'), ...bundle('second box', 'q', 'b'), lineWith({ lineId: 'c' })];
  const { actions, core, state, ticket } = await openRegister({ ticket: { cart } });
  // The child is refused in all three ways and the cart stays as it was, since its price is a part
  // of the bundle's.
  for (const change of [actions.onIncreaseLine, actions.onDecreaseLine, actions.onRemoveLine]) {
    change('a');
    expect(state()).toMatchObject({
      message: 'Edit the bundle parent to change this item.',
      ticket: { cart },
    });
  }
  // A parent stands for one bundle, so lowering its quantity removes it just as taking it off
  // does.
  for (const takeOff of [actions.onRemoveLine, actions.onDecreaseLine]) {
    // Puts the whole cart back for the second pass, as the first has removed a box.
    core.stampTicket({ cart });
    takeOff('p');
    // Drops 'p' and 'a'. The second box and the loose line 'c' stay.
    expect(ticket().cart).toEqual(cart.slice(2));
  }
  // An older ticket may have items whose bundle has gone.
  core.stampTicket({ cart: cart.slice(1) });
  // With its parent gone there is nothing to send the cashier to, so the child can be taken off by
  // itself.
  actions.onRemoveLine('a');
  expect(ticket().cart).toEqual(cart.slice(2));
});

test('each line opens its own editor', async () => {
  const cart = [lineWith(), lineWith({ lineId: 'k', lineType: 'custom', productId: 0 })];
  const { actions, state, ticket } = await openRegister({ ticket: { cart } });
  // No reply is prepared for this product yet, so the first attempt shows what a failed read does.
  await actions.onEditCartLine('a');
  expect(state()).toMatchObject({ productDetail: null, message: 'Could not load product details for this line.' });
  vi.spyOn(catalogRepository, 'getProductById').mockResolvedValue({ id: 1 });
  await actions.onEditCartLine('a');
  expect(state().productDetail).toEqual({ record: { id: 1 }, loading: false, editingLineId: 'a' });

  await actions.onEditCartLine('k');
  expect(state().customLineEdit).toEqual({ lineId: 'k', name: 'Pizza', unitPrice: 10 });
  // A blank name keeps the old one, and a price below zero becomes 0.
  actions.onConfirmCustomLineEdit('k', ' ', -3);
  expect(ticket().cart[1]).toMatchObject({ name: 'Pizza', unitPrice: 0, basePrice: 0 });
});

describe('discounts', () => {
  const FREE = { label: 'Comp', mode: 'percent', value: 100 } as const;

  // Columns: business, quantity, unit price, what is left and the message. The minimum is a cent
  // per whole unit and at least one cent: 3 leave 0.03, while 0.5 and 1.25 leave 0.01. A line that
  // costs 0.01 has nothing to give, so its discount is dropped. A restaurant may go down to 0.
  test.each([
    ['cannabis', 3, 15, 0.03, 'Cannabis penny minimum applied.'],
    ['cannabis', 0.5, 24, 0.01, 'Cannabis penny minimum applied.'],
    ['cannabis', 1.25, 1.1, 0.01, 'Cannabis penny minimum applied.'],
    ['cannabis', 1, 0.01, 0.01, 'Item discount removed.'],
    ['restaurant', 3, 15, 0, 'Comp applied.'],
  ])('%s: all off %d at %d leaves %d', async (businessType, quantity, unitPrice, left, message) => {
    const { actions, state, ticket } = await withLine({ quantity, unitPrice, basePrice: unitPrice }, { businessType });
    actions.onUpdateLineDiscount('a', FREE);
    expect([ticket().cart.map(computeCartLineSubtotal), state().message]).toEqual([[left], message]);
  });

  test("a dispensary's minimum is a cent for each unit, also once the discount has taken the line out of its deal", async () => {
    const { actions, core, ticket } = await withLine({ quantity: 3, unitPrice: 7, basePrice: 7 }, dispensary());
    // The deal covers the product of line 'a'. Its tier of 5.00 from three units on makes 15.00
    // out of 21.00.
    const options = [{ id: 1, productId: 1, quantity: 1, priceAdjustment: 0 }];
    const slots = [{ id: 1, name: 'Pick', minSelections: 1, maxSelections: 3, options }];
    const terms = { dealType: 'AUTOMATIC_QUANTITY', pricingMode: 'VOLUME_TIER', fixedPrice: 0 } as const;
    const priceTiers = [{ minQuantity: 3, unitPrice: 5 }];
    core.setState({
      packDeals: [{ id: 1, name: '3 for $15', active: true, requiredQuantity: 3, ...terms, priceTiers, slots }],
    });
    // The deal is applied after the state has changed, so the price is read once that has settled.
    await settle();
    expect(ticket().cart.map(computeCartLineSubtotal)).toEqual([15]);
    actions.onUpdateLineDiscount('a', FREE);
    // The discount takes the line out of the deal, which reprices it again. The three cents must
    // still be there afterwards.
    await settle();
    expect(ticket().cart.map(computeCartLineSubtotal)).toEqual([0.03]);
  });

  test('cannabis is not given away when fewer are bought than the discount was meant for', async () => {
    const { actions, ticket } = await withLine({ quantity: 2, unitPrice: 15, basePrice: 15 }, dispensary());
    vi.spyOn(catalogRepository, 'getProductById').mockResolvedValue({ id: 1, basePrice: 15 });
    // 20.00 off two at 15.00 leaves 10.00. Off a single one it would leave less than nothing, so
    // the minimum has to be worked out again when the quantity changes.
    actions.onUpdateLineDiscount('a', { label: 'Damaged', mode: 'fixed', value: 20 });
    expect(ticket().cart.map(computeCartLineSubtotal)).toEqual([10]);
    await actions.onDecreaseLine('a');
    expect(ticket().cart.map(computeCartLineSubtotal)).toEqual([0.01]);
  });

  test("an approval comes with its discount and doesn't outlive it", async () => {
    const { actions, ticket } = await withLine({});
    // The quote takes all of the 10.00 that the line costs, and says that a manager has to approve
    // it.
    const quote = { discountType: 'X', subtotalCents: 1000, discountCents: 1000, requiresManagerOverride: true };
    actions.onUpdateCartDiscount(FREE, { ...quote, authorizationToken: 'q' }, { id: 4, approvalToken: 'm' });
    expect(ticket()).toMatchObject({ cartDiscount: FREE, discountAuthorizationToken: 'q', managerOverrideToken: 'm' });
    // The new discount brings neither quote nor approval. Keeping the old tokens would let 50
    // percent pass under an approval given for another discount.
    actions.onUpdateCartDiscount({ ...FREE, value: 50 });
    expect(ticket()).toMatchObject({ discountAuthorizationToken: null, managerOverrideToken: null });
  });

  test("a dispensary's ticket discount ends with a word when an item is discounted, and can be applied again", async () => {
    const { actions, ticket } = await withLine({}, { businessType: 'cannabis' });
    // Asks the payment side whether it would count the ticket's discount, instead of looking at
    // whether one is stored.
    const isCounted = () => reviewedCartDiscount(ticket().cart, ticket().cartDiscount, true) !== null;
    const fifth = { label: 'Fifth off', mode: 'percent', value: 20 } as const;
    actions.onUpdateCartDiscount(fifth);
    actions.onUpdateLineDiscount('a', { label: 'Dollar off', mode: 'fixed', value: 1 });
    expect([isCounted(), ticket().checkoutError]).toEqual([
      false,
      expect.stringContaining('Apply the ticket discount'),
    ]);
    // The ticket discount was set aside and not erased, so taking the item's discount off brings
    // it back and clears the notice.
    actions.onUpdateLineDiscount('a', null);
    expect([isCounted(), ticket().checkoutError]).toEqual([true, null]);
    actions.onUpdateLineDiscount('a', { label: 'Dollar off', mode: 'fixed', value: 1 });
    // Applied after the item's discount, the ticket discount counts beside it. The order of the
    // two steps makes the difference.
    actions.onUpdateCartDiscount(fifth);
    expect([isCounted(), ticket().checkoutError]).toEqual([true, null]);
  });

  test('one that the regulator lock refused is not called applied', async () => {
    // The locked order is the ticket's own latest order, which is what makes the ticket refuse
    // changes.
    const { actions, state } = await withLine({}, { ticket: { latestOrderId: 8, rldCheckoutLockedOrderId: 8 } });
    actions.onUpdateLineDiscount('a', FREE);
    expect(state().status).toBe('error');
    expect(state().message).not.toBe('Comp applied.');
  });
});

describe('a label', () => {
  // The first row fails for the kind of business and the second for a line that isn't in the cart.
  // In the last two the printer's own error has to reach the caller.
  test.each([
    ['services', 'a', 'Line labels are available with a configured Zebra printer.'],
    ['restaurant', 'gone', 'The cart line changed. Open the label again.'],
    ['restaurant', 'a', 'Out of labels'],
    ['retail', 'a', 'Out of labels'],
  ])("that didn't print fails: %s, line %s", async (businessType, lineId, text) => {
    vi.spyOn(labelPrintService, 'printRestaurantCartLine').mockResolvedValue({ ok: false, error: 'Out of labels' });
    const { actions } = await withLine({}, { businessType });
    // Each failure rejects, so whoever asked for the label can't take it for printed.
    await expect(actions.onPrintCartLineLabel(lineId)).rejects.toThrow(text);
  });

  test('that gets its dates during a payment leaves the cart as it is paid', async () => {
    vi.spyOn(labelPrintService, 'printCannabisContent').mockResolvedValue({ ok: true });
    const script = { 'GET product/1': { id: 1, name: 'Pizza' }, 'PUT product/update/1': {} };
    const { actions, core, ticket } = await withLine(
      { productCannabisModel: { uom: 'g' } },
      { ...dispensary(), script },
    );
    const { cart } = ticket();
    // Marks an order change as under way, as during a payment.
    core.orderMutationInFlightRef.take();
    await actions.onPrintCartLineLabel('a');
    // `toBe` asks for the very same array: even an equal copy would mean that the cart had been
    // written.
    expect(ticket().cart).toBe(cart);
  });

  test('prints made-up dates only once they are saved, and saves them once', async () => {
    const print = vi.spyOn(labelPrintService, 'printCannabisContent').mockResolvedValue({ ok: true });
    // The product has no dates, so some are made up, and the attempt to save them fails.
    const script = { 'GET product/1': { id: 1, name: 'Pizza' }, 'PUT product/update/1': failure(400) };
    const { actions, service, ticket } = await withLine(
      { productCannabisModel: { uom: 'g' } },
      { ...dispensary(), script },
    );
    await expect(actions.onPrintCartLineLabel('a')).rejects.toThrow('Label was not printed.');
    // A label with dates that the product doesn't have would contradict its record, so nothing
    // goes to the printer.
    expect(print).not.toHaveBeenCalled();

    service.script['PUT product/update/1'] = {};
    await actions.onPrintCartLineLabel('a', 2);
    // The line has its dates from the print before, so this one has nothing left to save.
    await actions.onPrintCartLineLabel('a');
    const productCannabisModel = ticket().cart[0]?.productCannabisModel;
    expect(productCannabisModel?.harvestDate).toMatch(/^\d{4}-/);
    expect(print.mock.calls[0]).toMatchObject([{ productCannabisModel }, '', 2, undefined]);
    // One request that failed and one that succeeded; the third print sent none.
    expect(service.sent().filter((request) => request === 'PUT product/update/1')).toHaveLength(2);
  });

  test('finds the weight that was saved for its product on the ticket', async () => {
    const { actions, ticket } = await withLine({ productCannabisModel: { defaultLabelWeight: '1' } }, dispensary());
    // The first argument is the product's id, not the line's.
    actions.onLabelWeightSaved(1, '3.5');
    expect(ticket().cart[0]?.productCannabisModel).toEqual({ defaultLabelWeight: '3.5' });
  });

  test('saves only the dates that its product lacks, and prints what was typed', async () => {
    const print = vi.spyOn(labelPrintService, 'printCannabisContent').mockResolvedValue({ ok: true });
    // Since the line was rung up the product has got its next package, and a harvest date.
    const sold = { rldInventoryId: 1, storeAvailableQuantity: 36, lotNumber: 'L-1', manufacturer: 'Acme' };
    // Another inventory id and quantity than the sold package, so a mix-up of the two would show
    // in what is saved.
    const next = { rldInventoryId: 2, storeAvailableQuantity: 20, harvestDate: '2026-01-31' };
    const script = { 'GET product/1': { id: 1, productCannabis: next }, 'PUT product/update/1': {} };
    // Meant for this label alone: it is expected in print, but neither on the ticket nor in the
    // product.
    const typed = { weight: '7', manufacturer: 'Other' };
    const { actions, service, ticket } = await withLine(
      { productCannabisModel: sold },
      { ...dispensary(), script, ticket: { managerOverrideToken: 'approved' } },
    );
    await actions.onPrintCartLineLabel('a', 1, '2x3', { labelPrintType: 'normal', labelTextSize: 'normal', ...typed });

    // The harvest date comes from the product as it is now, and just the expiration date is made
    // up.
    const dates = { harvestDate: next.harvestDate, expirationDate: expect.stringMatching(/^\d{4}-/) };
    // The line keeps the sold package's id, lot and manufacturer and gains nothing but the two
    // dates.
    expect(ticket().cart[0]?.productCannabisModel).toEqual({ ...sold, ...dates });
    // What was typed comes last and wins, so the label says "Other" although the line still says
    // "Acme".
    expect(print.mock.calls[0]?.[0].productCannabisModel).toMatchObject({ ...sold, ...dates, ...typed });
    // The product's own next package goes back with one date added. Sending the sold package
    // instead would overwrite its id and quantity. The date is a number here and a text on the
    // ticket.
    const saved = { ...next, expirationDate: expect.any(Number) };
    expect(service.requests.find(({ path }) => path === 'product/update/1')?.body).toEqual({
      id: 1,
      productCannabisModel: saved,
      productCannabis: saved,
    });
    // The sale is the same, so it needs no second approval.
    expect(ticket().managerOverrideToken).toBe('approved');
  });
});
