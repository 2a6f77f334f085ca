/*
 * Runs bundles through the register's own actions, with the service's replies scripted, and reads
 * the outcome from the ticket and the state. The first half covers bundles with a quote: how it is
 * spread, double taps, edits, refusals, dismissal and a lost connection. The order type is then
 * tested on both kinds of bundle. The last part covers quantity deals, which put plain lines on
 * the ticket without a parent, and the check whether a product needs details first.
 */
import { failure, heldReply, settle } from '@brivel/api/testing';
import { connectivityStore } from '@brivel/core';
import { lineWith } from '@brivel/marketing/testing';
import type { ProductBundle, ProductDetail } from '@brivel/records';
import { computeCartLineSubtotal } from '@brivel/sale-rules';
import { describe, expect, test } from 'vitest';
import { openRegister, PRODUCTS } from '../../testing';
import { automaticBundleProductNeedsSetup } from './automatic-setup';

/**
 * The key under which a test scripts the quote's reply. Its 5 has to match the id of `COMBO`.
 */
const QUOTE = 'POST product-bundle/5/quote';
/**
 * Option and product share an id. The first option's 0.50 shows up just in the plain-sum case,
 * where two at 8.00 come to 17.00; a spread by list price ignores it.
 */
const options = [1, 2, 3].map((id) => ({ id, productId: id, quantity: 1, priceAdjustment: id === 1 ? 0.5 : 0 }));
const COMBO: ProductBundle = {
  id: 5,
  name: 'Combo',
  fixedPrice: 18,
  requiredQuantity: 1,
  active: true,
  slots: [{ id: 1, name: 'Pick', minSelections: 1, maxSelections: 3, options }],
};
/**
 * The position decides the product: `choose(0, 1)` is none of product 1 and one of product 2.
 */
const choose = (...quantities: number[]) =>
  quantities.map((quantity, index) => ({ slotId: 1, optionId: index + 1, productId: index + 1, quantity }));

/**
 * Puts the sheet's state in place directly, so that no bundle or product has to be read. The names
 * stay empty, which makes the children fall back to names such as "Product 1".
 */
async function configuring(
  bundle: ProductBundle,
  products: ProductDetail[],
  setup?: Parameters<typeof openRegister>[0],
) {
  const opened = await openRegister(setup);
  opened.core.setBundleConfigure({ bundle, products, productNames: {} });
  return opened;
}

describe('a configured bundle', () => {
  // The columns are pricing fields, list prices, quantities, the quoted total and the expected
  // parts. In the first row 8.00 × 1 and 6.00 × 2 make 20.00, so 18.00 splits into 7.20 and 10.80.
  // In the third the pick with quantity 0 gets no line, and three units at a third of 10.00 still
  // add up to 10.00.
  test.each([
    ['by list price', {}, [8, 6], [1, 2], 18, [7.2, 10.8]],
    ['evenly without prices', {}, [0, 0, 0], [1, 1, 1], 10, [3.33, 3.33, 3.34]],
    ['over units that share no cent', {}, [1, 1], [0, 3], 10, [10]],
    ['with a free part', {}, [6, 6, 0], [1, 1, 1], 10.01, [5.01, 5, 0]],
    ['as a plain sum', { pricingMode: 'SUM_MINUS_PERCENT', discountBps: 0 }, [8, 6], [2, 1], 23, [17, 6]],
  ] as const)('spreads its quote %s', async (_, pricing, prices, quantities, total, parts) => {
    const products = prices.map((basePrice, index) => ({ id: index + 1, basePrice }));
    const { actions, ticket } = await configuring({ ...COMBO, ...pricing }, products, {
      script: { [QUOTE]: { total } },
    });
    await actions.onConfirmBundleSelections(choose(...quantities));
    // The leading 0 is the parent, which has no price of its own.
    expect(ticket().cart.map(computeCartLineSubtotal)).toEqual([0, ...parts]);
  });

  test('is added once for two taps, and an edit replaces its children under the same parent', async () => {
    const script = { 'GET product-bundle/5': COMBO, 'GET product/1': PRODUCTS[0], 'GET product/2': PRODUCTS[1] };
    const { actions, state, ticket } = await openRegister({ script: { ...script, [QUOTE]: { total: 18 } } });
    await actions.onSelectPackDeal(5);
    // Both calls start before a quote has come back, so the second can't rely on the sheet having
    // closed.
    await Promise.all([actions.onConfirmBundleSelections(choose(1)), actions.onConfirmBundleSelections(choose(1))]);
    expect(ticket().cart.map(({ name }) => name)).toEqual(['Combo', 'Taco']);

    const lineId = ticket().cart[0]?.lineId ?? '';
    await actions.onEditCartLine(lineId);
    // Swaps the taco for the burrito. The parent's line id has to survive, since the new child
    // points to it.
    await actions.onConfirmBundleSelections(choose(0, 1));
    expect(ticket().cart).toMatchObject([{ lineId }, { name: 'Burrito', parentLineId: lineId }]);
    expect(state()).toMatchObject({ status: 'ready', message: 'Bundle updated.', bundleConfigure: null });
  });

  // The last column is what the purchase-limit check answers. It is false in a single row, so that
  // the other rows are stopped by something else: the reply or the product's own fields.
  test.each([
    ['a failed quote', failure(400), {}, true],
    ['a quote without a price', {}, {}, true],
    ['a purchase limit', { total: 18 }, {}, false],
    ["a regulator's product", { total: 18 }, { productCannabisModel: { rldInventoryId: 4 } }, true],
  ])('stays open and adds nothing after %s', async (_, reply, fields, allows) => {
    const setup = { script: { [QUOTE]: reply }, terms: { validateCannabisCartChange: () => allows } };
    const { actions, state } = await configuring(COMBO, [{ id: 1, ...fields }], setup);
    await actions.onConfirmBundleSelections(choose(1));
    // The sheet keeps its bundle and is no longer submitting, so the cashier can try again.
    expect(state()).toMatchObject({
      ticket: { cart: [] },
      bundleConfigure: { bundle: COMBO },
      bundleConfigureSubmitting: false,
    });
  });

  test('that was dismissed is not added when its quote arrives', async () => {
    const quote = heldReply();
    const { actions, ticket } = await configuring(COMBO, [], { script: { [QUOTE]: quote.reply } });
    // Not awaited, because the reply is held back and the action can't finish before the release
    // below.
    void actions.onConfirmBundleSelections(choose(1));
    // Lets the action get as far as waiting for its quote; a dismissal before that would test
    // something else.
    await settle();
    actions.onDismissBundleConfigure();
    await quote.release({ total: 18 });
    expect(ticket().cart).toEqual([]);
  });
});

test('without a connection a bundle asks for nothing, and says how to sell its products', async () => {
  const { actions, service, state } = await openRegister({ script: { 'GET product-bundle/5': COMBO } });
  // The store is shared by the whole module, so the connection has to be restored before the test
  // ends.
  connectivityStore.setNetworkConnected(false);
  await actions.onSelectPackDeal(5);
  // The error alone wouldn't prove this: a read that was sent and failed could also end in a
  // message.
  expect(service.sent()).not.toContain('GET product-bundle/5');
  expect(state().error).toBe('Bundles need the internet. Their products can be added one by one.');
  connectivityStore.setNetworkConnected(true);
  await actions.onSelectPackDeal(5);
  expect(state()).toMatchObject({ error: null, bundleConfigure: { bundle: { name: 'Combo' } } });
});

const priceTiers = [{ minQuantity: 3, unitPrice: 8 }];
/**
 * From three units on, each costs 8.00. It keeps the id, slot and options of `COMBO`, so `choose`
 * works for both.
 */
const THREE: ProductBundle = { ...COMBO, dealType: 'AUTOMATIC_QUANTITY', pricingMode: 'VOLUME_TIER', priceTiers };

test.each([
  ['a combo', { dineInOnly: true }, COMBO],
  // The service may send the ids as texts.
  ['a combo', { allowedOrderTypeIds: JSON.parse('["1"]') }, COMBO],
  ['a quantity deal', { dineInOnly: true }, THREE],
])('%s whose margarita has %j is sold at the table alone, and others go out', async (_, restriction, bundle) => {
  const products = [
    { id: 1, name: 'Margarita', basePrice: 9, ...restriction },
    { id: 2, name: 'Taco', basePrice: 9 },
  ];
  const { actions, core, state, ticket } = await configuring(bundle, products, { script: { [QUOTE]: { total: 18 } } });
  // Sets the sheet anew for each attempt and confirms through the action that belongs to the kind
  // of bundle. Three units satisfy both: the combo allows up to three, and the deal needs exactly
  // three.
  async function addThree(productId: number) {
    core.setBundleConfigure({ bundle, products, productNames: { 1: 'Margarita', 2: 'Taco' } });
    const picks = [{ slotId: 1, optionId: productId, productId, quantity: 3 }];
    if (bundle === THREE) await actions.onConfirmAutomaticBundleSelections(picks, 3);
    else await actions.onConfirmBundleSelections(picks);
  }
  // The combo's parent is left out, so that one expectation fits the combo and the quantity deal,
  // which has no parent line.
  const sold = () => ticket().cart.flatMap(({ name, lineType }) => (lineType === 'bundle_parent' ? [] : name));

  await actions.onServiceModeChange('pickup');
  await addThree(1);
  // The restriction must have been copied from the product to its line, since the order type is
  // checked on cart lines.
  expect([sold(), state().error]).toEqual([[], 'Margarita is not sold under this order type.']);
  await addThree(2);
  expect(sold()).toEqual(['Taco']);

  await actions.onServiceModeChange('dine_in');
  await addThree(1);
  expect(sold()).toEqual(['Taco', 'Margarita']);
  await actions.onServiceModeChange('pickup');
  // The margarita is on the ticket by now, so the switch to pickup is the thing refused and the
  // mode stays.
  expect(ticket().serviceMode).toBe('dine_in');
});

describe('an automatic bundle', () => {
  const TACO = { id: 1, name: 'Taco', basePrice: 10 };
  const tagged = { controlledTags: [{ id: 1 }] };
  // A record complete enough to need no setup. Its id 4 returns in the product name of the last
  // setup case.
  const REGULATED = {
    rldInventoryId: 4,
    rldProductType: 'Deli Style Cannabis',
    rldSaleUnit: 'G',
    rldMedicalOnly: false,
  };

  test("sells at the deal's price, a product without a price through its prepared line", async () => {
    const { actions, core, ticket } = await configuring(THREE, [TACO, { id: 2, basePrice: 0 }]);
    // The deal has to be among the register's deals for the lines to get its price.
    core.setState({ packDeals: [THREE] });
    // Two tacos and one of product 2 reach the tier of three, so they cost 16.00 and 8.00. Product
    // 2 has a base price of 0 and gets through because a prepared line comes with it.
    expect(await actions.onConfirmAutomaticBundleSelections(choose(2, 1), 3, [lineWith({ productId: 2 })])).toBe(true);
    await settle();
    expect(ticket().cart.map(computeCartLineSubtotal)).toEqual([16, 8]);
  });

  // Columns: words in the message, changed product fields, picks and prepared lines. The second
  // row picks 2 and 1 of the same option; that adds up to three and is refused all the same. In
  // the stock row the ticket already holds one, so three more would make four with 3 remaining.
  test.each([
    ['Select exactly', {}, choose(2), []],
    ['Select exactly', {}, [...choose(2), ...choose(1)], []],
    ['no longer available', { active: false }, choose(3), []],
    ['sold by weight', { saleUnit: 'G' }, choose(3), []],
    ['Finish the details', {}, choose(3), [lineWith()]],
    ['needs a strain tag', { productCannabisModel: {} }, choose(3), []],
    ['purchase-limit setup', { ...tagged, productCannabisModel: { rldInventoryId: 4 } }, choose(3), []],
    ['price tier could not be loaded', { priceTierId: 2 }, choose(3), []],
    ['needs a price', { basePrice: 0 }, choose(3), []],
    ['enough stock', { ...tagged, productCannabisModel: { remainingQuantity: 3 } }, choose(3), []],
  ])('refuses: %s', async (words, fields, picks, prepared) => {
    const { actions, state } = await configuring(THREE, [{ ...TACO, ...fields }], { ticket: { cart: [lineWith()] } });
    expect(await actions.onConfirmAutomaticBundleSelections(picks, 3, prepared)).toBe(false);
    expect(state().error).toContain(words);
    // The line that was there before keeps its quantity of 1, so a refusal neither adds nor merges
    // anything.
    expect(state()).toMatchObject({ ticket: { cart: [{ quantity: 1 }] }, bundleConfigureSubmitting: false });
  });

  // Add-ons and variant groups switched off ask for nothing, while a group without an `active`
  // field counts as on. The complete record passes under a real name, but not under one made up
  // from its inventory id.
  test.each([
    [{}, false],
    [{ productAddOnList: [{ active: false }], productVariantGroups: [{ active: false, variantList: [{}] }] }, false],
    [{ productVariantGroups: [{ productVariants: [{}] }] }, true],
    [{ productCannabisModel: { manufacturer: 'M' } }, true],
    [{ productCannabisModel: REGULATED }, false],
    [{ productCannabisModel: REGULATED, name: 'RLD product #4' }, true],
  ])('setup of %j: %s', (fields, needed) => {
    expect(automaticBundleProductNeedsSetup({ ...TACO, ...fields }, true, true)).toBe(needed);
  });
});
