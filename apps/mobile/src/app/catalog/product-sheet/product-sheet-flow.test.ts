/*
 * Tests the flow behind the product sheet without rendering it. `openSheet` builds a flow with
 * spies for its callbacks, the tests change choices or props, and then compare the derived facts
 * with the cart handed over. Held replies stop a request midway, so that a test can close the
 * sheet, change the product or tap again before the answer comes.
 */
import { brivelApi } from '@brivel/api';
import { failure, heldReply, inTurn, scriptAppService, settle } from '@brivel/api/testing';
import { catalogEditRepository, catalogRepository, mapProducts } from '@brivel/catalog';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import type { CartLineItem, MarketingOffer, ProductDetail } from '@brivel/records';
import { computeCartLineSubtotal } from '@brivel/sale-rules';
import { toastMessage } from '@brivel/ui/messages';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { BURRITO, FLOWER, lineOf, TOP_SHELF } from '../testing/products';
import type { CannabisGates } from './cannabis-gates';
import { createProductSheetFlow } from './product-sheet-flow';
import { sheetFacts } from './sheet-facts';
import type { ProductDetailModalProps as Props } from './sheet-props';
import { weightChoices } from './weights';

/**
 * Calls `follow` right after creation, as the component does on its first render. Without `gates`
 * the flow gets no factory and runs no cannabis checks.
 */
function openSheet(given: Partial<Props>, gates?: CannabisGates) {
  const onAddToCart = vi.fn<Props['onAddToCart']>();
  const onClose = vi.fn();
  const scaleContext = { storeId: 3 };
  let props: Props = { visible: true, product: BURRITO, initialCart: [], scaleContext, onAddToCart, onClose, ...given };
  const flow = createProductSheetFlow(props, gates && (() => gates));
  flow.follow(props);
  return {
    ...flow,
    onAddToCart,
    onClose,
    // Changes pile up, since the merged props are stored again. A later `give` therefore keeps
    // what an earlier one set.
    give: (change: Partial<Props>) => flow.follow((props = { ...props, ...change })),
    // Facts are computed from the state at the time of the call, so a test must ask again after a
    // change. The assertion holds while the sheet has a product.
    facts: () => sheetFacts(flow.getState())!,
    handed: (): CartLineItem[] | undefined => onAddToCart.mock.lastCall?.[0],
  };
}

const watchToasts = () => vi.spyOn(toastMessage, 'errorToastWithClose').mockReturnValue();

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService();
});

const OFFER = { price: 4, productId: FLOWER.id } as MarketingOffer;
const CREAM: ProductDetail = { id: 6, name: 'Cream', productCannabisModel: { type: 'Topical' } };
/**
 * The options sit on the product itself with no group around them, which is the shape that the
 * sheet has to group first.
 */
const FLAT = { id: 3, name: 'Tea', basePrice: 3, variants: [{ id: 31, name: 'Mint', price: 0.5 }] };

test.each<[string, Partial<Props>, number, number]>([
  ['default options', { product: BURRITO }, 2, 16],
  ['a weight step', { product: FLOWER }, 3.5, 30],
  [
    'an offer, which is never tiered',
    { product: { ...FLOWER, priceTierModel: TOP_SHELF }, personalOffer: OFFER },
    3.5,
    14,
  ],
  ["a patient's price", { product: { ...CREAM, basePrice: 15, medicalPrice: 12 }, saleMode: 'MEDICAL' }, 2, 24],
  ["a patient's price of a weight", { product: { ...FLOWER, medicalPrice: 8 }, saleMode: 'MEDICAL' }, 3.5, 28],
])('the line costs what the sheet showed: %s', async (_, props, quantity, total) => {
  const sheet = openSheet(props);
  sheet.setQuantity(quantity);
  // The preview is read before the add and the subtotal is computed from the line handed over, so
  // a price that differs between the two paths shows up here.
  expect(sheet.facts().totalPreview).toBe(total);
  await sheet.handleAdd();
  expect(sheet.handed()?.map(computeCartLineSubtotal)).toEqual([total]);
});

test('a flat list of options can be chosen from, and so sold', async () => {
  const sheet = openSheet({ product: FLAT });
  const [group] = sheet.facts().sheetProduct.productVariantGroups ?? [];
  // Taps just when a choice is still missing, since a tap on an option that was already chosen
  // could take it off. The group made for a flat list has id 0, as the line shows.
  if (!sheet.facts().modifiersValid) sheet.toggleVariant(group!, group!.variantList![0]!);
  await sheet.handleAdd();
  expect(sheet.handed()).toMatchObject([{ variants: [{ groupId: 0, variantId: 31, price: 0.5 }] }]);
});

// The line was rung up at 25. Food and untiered flower keep that, but a line with tier 5 takes the
// tier's 10 for one gram. In the last row the adult price equals the product's, while the
// patient's 25 differs from its 20; that one difference is enough to keep the line's own prices.
test.each<[string, ProductDetail, Partial<CartLineItem>, number]>([
  ['food stays at a typed price', BURRITO, {}, 25],
  ['flower stays at a typed price', FLOWER, { priceTierId: null }, 25],
  ["flower with a tier has its weight's price", FLOWER, { priceTierId: 5 }, 10],
  ['a patient stays at the usual price', { ...CREAM, basePrice: 25, medicalPrice: 20 }, { medicalUnitPrice: 25 }, 25],
])('when a note is added later, %s', async (_, product, fields, total) => {
  const editingLine = lineOf(product, { unitPrice: 25, basePrice: 25, adultUseUnitPrice: 25, ...fields });
  const editing = { initialCart: [editingLine], editingLine, editingLineId: 'old' };
  const sheet = openSheet({ product, ...editing, saleMode: 'MEDICAL' });
  if (product === BURRITO) sheet.toggleVariant(BURRITO.productVariantGroups![0]!, { id: 11 });
  sheet.setLineNote('No onion');
  expect(sheet.facts().totalPreview).toBe(total);
  await sheet.handleAdd();
  expect(sheet.handed()?.map(computeCartLineSubtotal)).toEqual([total]);
});

describe('starting choices', () => {
  // The record from a list has no options, so the defaults can't be chosen until the full one
  // arrives, here option 11 of group 10. A later reload of the same product must not wipe a typed
  // note. A new `selectionResetKey` does start over, and takes the initial quantity of 3 with it.
  test("are made again when the full record replaces a list's, but not after a later wait", () => {
    const sheet = openSheet({ product: { id: BURRITO.id, name: 'Burrito' }, loading: true });
    sheet.give({ product: BURRITO, loading: false });
    expect(sheet.getState().selectedVariants.get(10)).toMatchObject([{ id: 11 }]);

    sheet.setLineNote('No onion');
    sheet.give({ loading: true });
    sheet.give({ loading: false, product: { ...BURRITO } });
    expect(sheet.getState().lineNote).toBe('No onion');
    sheet.give({ selectionResetKey: 'next', initialQuantity: 3 });
    expect(sheet.getState()).toMatchObject({ lineNote: '', quantity: 3 });
  });

  test('of an edited line drop an option that is gone, and the line keeps its place', async () => {
    // The burrito has option 12 but no 99, so the latter must vanish instead of being sold with
    // the line.
    const variants = [12, 99].map((variantId) => ({ groupId: 10, variantId, name: '', price: 0 }));
    const addons = [{ addonId: 20, name: '', unitPrice: 1.5, quantity: 2 }];
    const editingLine = lineOf(BURRITO, { variants, addons, lineNote: 'Hot' });
    const initialCart = [editingLine, lineOf(FLAT, { lineId: 'tea' })];
    const sheet = openSheet({ initialCart, editingLine, editingLineId: 'old' });
    await sheet.handleAdd();
    // The order is part of the check: the edited line is replaced where it was and not moved
    // behind the tea.
    expect(sheet.handed()).toMatchObject([
      { lineId: 'old', lineNote: 'Hot', variants: [{ variantId: 12 }], addons: [{ quantity: 2 }] },
      { lineId: 'tea' },
    ]);
  });

  // A product not sold by weight might be expected in whole units, but rounding 0.5 on opening
  // would change a line that was opened just for its note.
  test('half a unit is still half a unit when it is opened for a note, weighed or not', () => {
    const product = { ...FLOWER, soldByWeight: false };
    const editingLine = lineOf(product, { quantity: 0.5 });
    expect(openSheet({ product, editingLine, editingLineId: 'old' }).getState().quantity).toBe(0.5);
  });
});

describe('the note tells the cook, whose ticket leaves out preselected options,', () => {
  // The comma inside `Onion, raw` matters: a note split at its commas would take this one refusal
  // for two parts.
  const [cheese, onion, bacon, mayo, ketchup] = [
    { id: 31, name: 'Cheese', defaultSelected: true },
    { id: 32, name: 'Onion, raw', defaultSelected: true },
    { id: 33, name: 'Bacon' },
    { id: 34, name: 'Mayo', defaultSelected: true },
    { id: 35, name: 'Ketchup' },
  ] as const;
  // The groups differ in the ways that affect the note: several toppings may be ticked, a sauce
  // replaces the one before it, `side` has a second option named Cheese, and `bun` is marked as
  // multiple but allows one choice at most.
  const toppings = { id: 30, multiSelected: true, minSelections: 0, variantList: [cheese, onion, bacon] };
  const sauce = { id: 40, minSelections: 0, variantList: [mayo, ketchup] };
  const side = { id: 50, multiSelected: true, minSelections: 0, variantList: [{ ...cheese, id: 51 }] };
  const bun = {
    id: 60,
    multiSelected: true,
    maxSelections: 1,
    variantList: [
      { ...cheese, id: 61 },
      { id: 62, name: 'Rye' },
    ],
  };
  const product: ProductDetail = { id: 3, name: 'Burger', productVariantGroups: [toppings, sauce, side, bun] };

  function openBurger(given: Partial<Props> = {}) {
    const sheet = openSheet({ product, ...given });
    // Finds the group by the option's id, so ids must be unique across groups. That is why the
    // repeated cheeses get 51 and 61.
    const tap = (...ids: number[]) => {
      for (const id of ids) {
        const group = product.productVariantGroups!.find((one) => one.variantList!.some((option) => option.id === id))!;
        sheet.toggleVariant(group, { id });
      }
    };
    // Reads the note of the built line, from which a trailing comma is trimmed. The note in the
    // state still has it.
    return { ...sheet, tap, note: () => sheet.facts().line.lineNote };
  }

  // The newest refusal comes first, so taking off 31 and then 32 puts the onion before the cheese.
  // With 34 and then 35, `No Mayo` appears and goes again once ketchup is chosen. With 31, 51, 31
  // both cheeses are refused and one returns, so one `No Cheese` must remain.
  test.each([
    ['what was refused', [31, 32], 'No Onion, raw, No Cheese'],
    ['not what was chosen again', [31, 32, 32, 31], undefined],
    ['not an extra that was taken off again', [33, 33], undefined],
    ['not what another one has replaced', [35], undefined],
    ['nor where only one may be ticked', [61, 62], undefined],
    ['of no sauce at all, until there is one', [34], 'No Mayo'],
    ['not of the usual sauce once another is chosen', [34, 35], undefined],
    ['of one cheese, though the other came back', [31, 51, 31], 'No Cheese'],
  ])('%s', (_, taps, note) => {
    const sheet = openBurger();
    sheet.tap(...taps);
    expect(sheet.note()).toBe(note);
  });

  test('and keeps what staff typed, also in the same words and when the line is edited later', () => {
    const sheet = openBurger();
    sheet.tap(31);
    // After the tap the state's note is `No Cheese` with a comma and a space, so the typed words
    // follow directly and make the same phrase twice.
    sheet.setLineNote(`${sheet.getState().lineNote}No Cheese`);
    expect(sheet.note()).toBe('No Cheese, No Cheese');
    const editingLine = { ...sheet.facts().line, lineId: 'old' };
    const edit = openBurger({ editingLine, editingLineId: 'old', initialCart: [editingLine] });
    // This tap puts the cheese back on the edited line. It may remove one of the two phrases, and
    // the other stays because staff typed it.
    edit.tap(31);
    expect(edit.note()).toBe('No Cheese');
  });
});

test("the weights have the patient's price too", () => {
  const sheet = openSheet({ product: { ...FLOWER, medicalPrice: 8 }, saleMode: 'MEDICAL' });
  const { choices } = weightChoices(sheet.getState(), sheet.facts());
  // At 8 a gram, 3.5 g is 28 and 7 g is 56. These are multiples of the patient's price and not the
  // tier's prices.
  expect(choices.map(({ price }) => price)).toEqual([8, 28, 56, null, null]);
});

test('nothing is sold at the base price while its tier is loading or unavailable', async () => {
  const path = 'GET price-tier/getAll/8';
  // The first request is refused and the second returns the tier. The empty `priceTierModelList`
  // below makes the flow ask for it.
  scriptAppService({ [path]: inTurn(failure(403), [TOP_SHELF]) });
  const sheet = openSheet({ product: { ...FLOWER, priceTierModelList: [] } });
  // This add meets the request still under way, and the one after `settle` meets its failure.
  // Neither may fall back to the base price.
  await sheet.handleAdd();
  await settle();
  await sheet.handleAdd();
  expect([sheet.facts().priceTier.unavailable, sheet.handed()]).toEqual([true, undefined]);

  sheet.retryPriceTier();
  await settle();
  await sheet.handleAdd();
  expect(sheet.handed()).toMatchObject([{ unitPrice: 10 }]);
});

test('a weight price that only the shelf knows is not taken for a price of 0', async () => {
  const [listed] = mapProducts([{ ...FLOWER, basePrice: 0 }]);
  // Carries over just what the shelf's card knows: a price of 0 and its `pricing`. The tier itself
  // is missing, so the sheet must report it as unavailable and sell nothing, rather than sell for
  // nothing.
  const sheet = openSheet({ product: { id: FLOWER.id, basePrice: listed?.price, pricing: listed?.pricing } });
  await sheet.handleAdd();
  expect([sheet.facts().priceTier.unavailable, sheet.handed()]).toEqual([true, undefined]);
});

describe('stock', () => {
  // A bundle's parent line takes nothing from stock. If its 9 were counted, the 5 in stock would
  // already be exceeded before anything is chosen.
  const parent = lineOf(FLOWER, { lineId: 'deal', lineType: 'bundle_parent', quantity: 9 });
  const initialCart = [lineOf(FLOWER, { quantity: 2 }), parent];

  test("counts the cart's lines, warns once and keeps the line from the ticket", async () => {
    const toasts = watchToasts();
    const sheet = openSheet({ product: FLOWER, initialCart });
    const { choices, stockNote } = weightChoices(sheet.getState(), sheet.facts());
    // Of 5 in stock, 2 are in the cart and 3 are left. One gram fits, but 2 + 3.5 = 5.5 does not,
    // nor does any larger weight.
    expect(choices.map(({ isOverStock }) => isOverStock)).toEqual([false, true, true, true, true]);
    expect(stockNote).toBe('3 g available · Larger weights are unavailable.');

    sheet.setQuantity(4);
    sheet.setQuantity(5);
    // Both 4 and 5 exceed what is left, yet there is one toast: staff are not warned again at
    // every step while the quantity stays too high.
    expect(toasts.mock.calls).toEqual([['Blue Haze only has 5 remaining.']]);
    await sheet.handleAdd();
    expect(sheet.handed()).toBeUndefined();

    // The edited line's own 2 no longer count against it, since the new line will replace them,
    // and so 3.5 g fits into the 5.
    sheet.give({ editingLineId: 'old', editingLine: initialCart[0] });
    expect(weightChoices(sheet.getState(), sheet.facts()).choices[1]?.isOverStock).toBe(false);
  });

  test('selling the last of it gives no warning, though the ticket has the line before the sheet closes', async () => {
    const toasts = watchToasts();
    const sheet = openSheet({ product: FLOWER, initialQuantity: 5 });
    // Puts the sold line into the cart while the sheet is still open. Counting it together with
    // the sheet's own 5 would make 10 and raise a false warning.
    sheet.onAddToCart.mockImplementation((cart) => sheet.give({ initialCart: cart }));
    await sheet.handleAdd();
    expect([sheet.onClose.mock.calls.length, toasts.mock.calls]).toEqual([1, []]);
  });
});

describe('the hand-over', () => {
  test('happens once for two taps, and an answer after Cancel closes nothing again', async () => {
    const answer = heldReply();
    const sheet = openSheet({});
    sheet.onAddToCart.mockImplementation(answer.reply);
    // Neither call is awaited, so the second tap comes while the first hand-over is still waiting
    // for its answer.
    void sheet.handleAdd();
    void sheet.handleAdd();
    sheet.closeDetails();
    await answer.release(true);
    await sheet.handleAdd();
    // The one close is that of Cancel. The late `true` must not close again, and the add after it
    // must not reach the ticket.
    expect([sheet.onAddToCart.mock.calls.length, sheet.onClose.mock.calls.length]).toEqual([1, 1]);
  });

  // An answer of false has no reason with it and gets the general message, while a rejection shows
  // its own. In both cases `submitting` must be cleared, or the sheet could not be used again.
  test.each([
    [() => false, 'This item could not be added. Review the offer message and try again.'],
    [() => Promise.reject(new Error('The ticket is locked.')), 'The ticket is locked.'],
  ])('that is refused leaves the sheet open until the quantity changes (%#)', async (answer, error) => {
    const sheet = openSheet({});
    sheet.onAddToCart.mockImplementation(answer);
    await sheet.handleAdd();
    expect(sheet.getState()).toMatchObject({ error, submitting: false });
    expect(sheet.onClose).not.toHaveBeenCalled();
    sheet.setQuantity(2);
    expect(sheet.getState().error).toBeNull();
  });
});

describe('a bundle pick without a price', () => {
  const unpriced = { product: { ...BURRITO, basePrice: 0 }, requirePriceSetup: true };

  test('is added at the typed price once that is saved, never at a blank one', async () => {
    const save = vi.spyOn(catalogEditRepository, 'updateProductBasePrice');
    save.mockRejectedValueOnce(new Error('Not allowed.')).mockResolvedValue({});
    const sheet = openSheet(unpriced);
    const errors = [];
    // Blank, zero and a decimal comma are refused before any save. The first `4.50` meets the
    // rejected save and the second succeeds, which gives three equal messages, then the save's
    // own, then none.
    for (const text of [' ', '0', '4,50', '4.50', '4.50']) {
      sheet.setPriceInput(text);
      await sheet.handleAdd();
      errors.push(sheet.getState().error);
    }
    expect(errors).toEqual([
      ...Array(3).fill('Enter a price before adding this bundle product.'),
      'Not allowed.',
      null,
    ]);
    // The arguments are store 3, menu 8, product 1 and the price as a number, parsed from the
    // typed text.
    expect(save).toHaveBeenLastCalledWith(3, 8, 1, 4.5);
    expect(sheet.onAddToCart.mock.calls).toMatchObject([[[{ unitPrice: 4.5 }]]]);
  });

  test("whose save ends on another product's sheet adds nothing", async () => {
    const save = heldReply();
    vi.spyOn(catalogEditRepository, 'updateProductBasePrice').mockImplementation(save.reply);
    const sheet = openSheet(unpriced);
    sheet.setPriceInput('4.50');
    void sheet.handleAdd();
    // The product changes while the save is held. Its result belongs to the burrito, so it must
    // neither fill `finalizedProduct` for the flower nor leave `savingPrice` on.
    sheet.give({ product: FLOWER });
    await save.release();
    expect([sheet.handed(), sheet.getState()]).toMatchObject([
      undefined,
      { finalizedProduct: null, savingPrice: false },
    ]);
  });
});

describe('the cannabis gates', () => {
  const tagged = { ...FLOWER, controlledTags: [{ id: 1 }] };
  const editing = { editingLineId: 'old', editingLine: lineOf(FLOWER), initialCart: [lineOf(FLOWER)] };
  const regulated = { ...tagged, productCannabisModel: { rldInventoryId: 7 } };

  // A new line is prepared unless it has its tag, and then has its cost checked. An edited line
  // skips the cost check, and is prepared again just when the regulator has a record of the
  // product, even if it is tagged.
  test.each<[string, Partial<Props>, string[]]>([
    ['food', { product: BURRITO }, []],
    ['an untagged new line', { product: FLOWER }, ['prepare', 'cost']],
    ['a tagged new line', { product: tagged }, ['cost']],
    ['an edited line', { product: FLOWER, ...editing }, []],
    ["an edited line of the regulator's", { product: regulated, ...editing }, ['prepare']],
  ])('passed by %s', async (_, props, expected) => {
    const passed: string[] = [];
    const sheet = openSheet(props, {
      isAsking: () => false,
      prepareForSale: async (record) => (passed.push('prepare'), record),
      checkPurchaseCost: async () => (passed.push('cost'), true),
    });
    await sheet.handleAdd();
    expect([passed, sheet.handed()?.length]).toEqual([expected, 1]);
  });

  test('after a wait the newest quantity is sold, and after Cancel nothing', async () => {
    const check = heldReply();
    const gates = {
      isAsking: () => false,
      // Null would stop the sale, but the product is tagged, so this step is skipped and the held
      // cost check is the one that counts.
      prepareForSale: async () => null,
      checkPurchaseCost: async () => (await check.reply()) === true,
    };
    const sheet = openSheet({ product: tagged }, gates);
    void sheet.handleAdd();
    sheet.closeDetails();
    sheet.give({ visible: false });
    // The sheet is open again when the old check succeeds. Being visible is thus not enough: the
    // add must know that it belongs to the earlier opening.
    sheet.give({ visible: true });
    await check.release(true);
    expect(sheet.handed()).toBeUndefined();

    void sheet.handleAdd();
    // A quantity set by hand during the wait still counts, so the line must be built after the
    // check and not before it.
    sheet.setQuantity(3.5);
    await check.release(true);
    expect(sheet.handed()).toMatchObject([{ quantity: 3.5 }]);
  });
});

describe('recommendations', () => {
  const offerAll = (...products: ProductDetail[]) =>
    vi
      .spyOn(brivelApi.catalog, 'fetchPosFrequentlyBoughtTogether')
      .mockResolvedValue({ recommendations: products.map((product) => ({ product })) });

  test('are three others that are on sale, and none for an edited line or a bundle pick', async () => {
    // The burrito is the sheet's own product and 4 is not active, so both drop out. Of the four
    // that remain, the first three are kept.
    const fetch = offerAll(BURRITO, { id: 4, active: false }, { id: 5 }, { id: 6 }, { id: 7 }, { id: 8 });
    openSheet({ recommendationsEnabled: true, editingLineId: 'old' });
    openSheet({ recommendationsEnabled: true, bundleStep: { index: 1, total: 2 } });
    const { recommendations } = openSheet({ recommendationsEnabled: true, recommendationMenuId: 8 });
    await settle();
    // One call for three sheets: the edited line and the bundle pick must not even ask.
    expect(fetch.mock.calls).toEqual([[1, { storeId: 3, menuId: 8, lookbackDays: 90, limit: 3 }]]);
    expect(recommendations.getState().recommendedProducts).toEqual([{ id: 5 }, { id: 6 }, { id: 7 }]);
  });

  test('a late detail reopens no sheet, a failed one says so, and paired items go with their sheet', async () => {
    const detail = heldReply();
    vi.spyOn(catalogRepository, 'getProductById')
      .mockImplementationOnce(() => detail.reply().then(() => FLAT))
      .mockRejectedValue(new Error('Gone.'));
    const { recommendations, ...sheet } = openSheet({});
    void recommendations.chooseRecommendation(FLAT);
    // Closes while the detail is still held, so its arrival must not bring the recommendation
    // back.
    recommendations.close();
    await detail.release();
    expect(recommendations.getState().recommendationProduct).toBeNull();
    await recommendations.chooseRecommendation(FLAT);
    expect(sheet.getState().error).toBe('Could not load this recommendation. Please try again.');

    sheet.pairWith([lineOf(FLAT)]);
    // The preview covers the paired tea at 3 as well as the burrito at 8. After the sheet was
    // closed and opened again it is back to 8.
    expect(sheet.facts().totalPreview).toBe(11);
    sheet.give({ visible: false });
    sheet.give({ visible: true });
    expect(sheet.facts().totalPreview).toBe(8);
    sheet.pairWith([lineOf(FLAT)]);
    // A new reset key drops the paired cart without the sheet closing, since paired items belong
    // to the step in which they were chosen.
    sheet.give({ selectionResetKey: 'next step' });
    expect(sheet.getState().pairedCart).toBeNull();
  });
});
