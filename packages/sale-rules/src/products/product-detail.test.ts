/*
 * Checks a product's path from raw payload to price. Payloads are parsed, some after being
 * completed from the menu, and the parsed detail is then given to the functions that choose,
 * validate and charge variants. Expected values are written out by hand, so a change in a default
 * or in an order of precedence shows up here.
 */
import { describe, expect, test } from 'vitest';
import {
  buildInitialVariantSelection,
  canMixVariantQuantities,
  computeWebLineUnitPrice,
  enrichProductPayload,
  parseProductDetail,
  selectedVariantCharges,
  validateVariantSelection,
  variantQuantityPlans,
  type ParsedProductDetail,
} from '.';

/**
 * Throws on null, so a bad fixture fails at once and the tests get a non-null type.
 */
function parsed(payload: unknown): ParsedProductDetail {
  const detail = parseProductDetail(payload);
  if (!detail) throw new Error('The product did not parse.');
  return detail;
}

/**
 * Wraps groups in the smallest payload that parses: a positive id and nothing else.
 */
const withGroups = (...productVariantGroups: object[]) => parsed({ id: 1, productVariantGroups });
const variants = (...ids: number[]) => ids.map((id) => ({ id, price: 1 }));

describe('parsing', () => {
  test('what has no id is no product; anything else takes its defaults', () => {
    // Null, an array, a zero id and a non-numeric id are each refused.
    expect([null, [], { id: 0 }, { id: 'x' }].map(parseProductDetail)).toEqual([null, null, null, null]);
    // `toStrictEqual` also fails on keys that are present but undefined, so it proves that absent
    // optional fields are left out, while `productCannabisModel` stays as null.
    expect(parsed({ id: '3', basePrice: 'x', productVariantGroups: [null, {}], productAddOnList: 5 })).toStrictEqual({
      id: 3,
      name: 'Product',
      basePrice: 0,
      discountPercentage: 0,
      variantGroups: [],
      addonGroups: [],
      addons: [],
      productCannabisModel: null,
    });
  });

  test("a variant is known by its model's id, not by its link's", () => {
    // The link has id 900 and the model id 5. The price comes from the link, the name and the
    // inactive state from the model, and the entry with id 0 is dropped.
    const link = { id: 900, variantPrice: 2, variantModel: { id: 5, variantName: 'Corn', active: false } };
    expect(withGroups({ id: 1, productVariants: [link, { id: 0 }] }).variantGroups[0]?.productVariants).toEqual([
      { variantModelId: 5, name: 'Corn', variantPrice: 2, defaultSelected: false, active: false },
    ]);
  });

  test('a flat list becomes one group that needs at least one choice', () => {
    const detail = parsed({ id: 1, variants: [{ id: 5, name: 'Corn', price: 1, defaultSelected: true }, { id: 6 }] });
    expect(detail.variantGroups).toMatchObject([{ id: 0, name: 'Options' }]);
    // The default mark on option 5 is not carried through the flat list, so the selection starts
    // empty.
    expect(buildInitialVariantSelection(detail)).toEqual({ 0: [] });
    // The made-up group has no minimum, yet an empty choice is invalid: a group without
    // `minSelections` needs one.
    expect([[], [5, 6]].map((chosen) => validateVariantSelection(detail, { 0: chosen }))).toEqual([false, true]);
  });

  test("an add-on listed twice has its group's price, and the discount is on the base alone", () => {
    const detail = parsed({
      id: 1,
      basePrice: 10,
      discountPercentage: 50,
      productAddOnGroups: [{ id: 1, productAddOns: [{ addOnPrice: 2, addOnModel: { id: 7, price: 9 } }] }],
      productAddOnList: [
        { id: 7, addOnPrice: 5 },
        { id: 8, price: 3, active: false },
      ],
    });
    expect(detail.addons.map(({ id, price }) => [id, price])).toEqual([
      [7, 2],
      [8, 3],
    ]);
    // The base of 10 at 50% off is 5, and add-on 7 counts twice at its group price of 2, which
    // makes 9. Add-on 8 is inactive and 9 is unknown, so neither adds anything.
    expect(computeWebLineUnitPrice(detail, {}, [7, 7, 8, 9])).toBe(9);
  });
});

describe('choosing', () => {
  // All three are marked as defaults, so the rows show which limit cuts them down.
  const defaults = variants(1, 2, 3).map((variant) => ({ ...variant, defaultSelected: true }));

  test.each([
    ['the only option of a required group', { productVariants: variants(1) }, { 1: [1] }],
    ['not that of an optional one', { minSelections: 0, productVariants: variants(1) }, { 1: [] }],
    ['the first default of a single choice', { productVariants: defaults }, { 1: [1] }],
    ['defaults up to the limit', { multiSelected: true, maxSelections: 2, productVariants: defaults }, { 1: [1, 2] }],
    ['nothing of an inactive group', { active: false, productVariants: defaults }, {}],
  ])('starts with %s', (_, group, selection) => {
    expect(buildInitialVariantSelection(withGroups({ id: 1, ...group }))).toEqual(selection);
  });

  // A repeated choice is invalid even where several are allowed. So is any choice under limits
  // that can't be met: a fractional minimum of 1.5, or a minimum of 2 above a maximum of 1.
  test.each([
    [{}, [1], true],
    [{}, [1, 2], false],
    [{}, [3], false],
    [{ minSelections: 0 }, [], true],
    [{ multiSelected: true }, [1, 1], false],
    [{ multiSelected: true, minSelections: 1.5 }, [1, 2], false],
    [{ minSelections: 2, maxSelections: 1 }, [1, 2], false],
  ])('in a group with %j, %j is valid: %j', (limits, chosen, valid) => {
    const detail = withGroups({ id: 1, ...limits, productVariants: [...variants(1, 2), { id: 3, active: false }] });
    // Group 99 doesn't exist on the product; the valid rows show that a selection for it is
    // ignored.
    expect(validateVariantSelection(detail, { 1: chosen, 99: [1] })).toBe(valid);
  });

  test('free toppings are counted over all groups, and an inactive one uses none up', () => {
    // Group 9 comes before group 2 on purpose. An object's integer keys iterate in ascending
    // order, so charges that followed the selection's keys would come out in the wrong order.
    const detail = withGroups(
      { id: 9, productVariants: [...variants(1), { id: 2, active: false }] },
      { id: 2, special: true, maxIncludedToppings: 2, pricePerExtraTopping: 1.5, productVariants: variants(3, 4, 5) },
    );
    // Variant 2 is inactive and takes no free place. The two included toppings go to 1 and 5, and
    // 3 and 4 then cost 1.5 each. The variants' own price of 1 is not used, even in the group that
    // isn't special.
    const charges = selectedVariantCharges(detail, { 9: [2, 1], 2: [5, 3, 4] });
    expect(charges.map(({ child, price }) => `${child.variantModelId}: ${price}`)).toEqual([
      '1: 0',
      '5: 0',
      '3: 1.5',
      '4: 1.5',
    ]);
  });

  test('a quantity is mixed across the options of a one-choice group', () => {
    expect([{}, { maxSelections: 2 }, { special: true }].map(canMixVariantQuantities)).toEqual([true, false, false]);
    // Plans follow the order of the options, 6 before 5, not that of the counts. Option 7 has a
    // count of 0 and gets no plan; each plan replaces the choice in group 1 and keeps that in
    // group 2.
    expect(variantQuantityPlans(1, [6, 5, 7], { 5: 2, 6: 1, 7: 0 }, { 1: [7], 2: [8] })).toEqual([
      { quantity: 1, selectedByGroup: { 1: [6], 2: [8] } },
      { quantity: 2, selectedByGroup: { 1: [5], 2: [8] } },
    ]);
    // In turn: nothing chosen, a fraction, an option that isn't offered, and a negative count
    // beside a good one.
    const unusable: Record<number, number>[] = [{ 5: 0 }, { 5: 1.5 }, { 9: 1 }, { 5: 2, 6: -1 }];
    for (const counts of unusable) expect(() => variantQuantityPlans(1, [5, 6], counts, {})).toThrow('whole number');
  });
});

describe("completing a product from the menu's options", () => {
  // The null maximum is deliberate: it has to override a product's own limit.
  const menuGroup = {
    id: 4,
    name: 'Salsa',
    maxSelections: null,
    variantList: [
      { id: 5, name: 'Red', price: 1 },
      { id: 6, name: 'Green', price: 2 },
    ],
  };
  const completed = (product: object, groups: object[], addons: object[] = []) =>
    parsed(enrichProductPayload({ id: 1, ...product }, groups, addons));
  // Gives one "group/variant: price" string per option, so a row can check names, prices and order
  // together.
  const optionsOf = ({ variantGroups }: ParsedProductDetail) =>
    variantGroups.flatMap((group) =>
      group.productVariants.map((each) => `${group.name}/${each.name}: ${each.variantPrice}`),
    );
  // Wraps model 6 in link 90 at a price of 0, which tells a kept own price from the menu's 2. Its
  // model has no name, so it reads "Option" unless the menu supplies one.
  const own = {
    id: 4,
    name: 'Old',
    maxSelections: 1,
    productVariants: [{ id: 90, variantPrice: 0, variantModel: { id: 6 } }],
  };
  const variantMappings = [{ groupVariantMappingId: 70, variantPrice: 3, measurements: [{ variantId: 6 }] }];

  // The copy of the menu group with `active: false` adds nothing to the third row's result.
  test.each([
    [
      'a shared group keeps its own prices',
      { productVariantGroups: [{ ...own, global: true }] },
      [menuGroup],
      ['Salsa/Red: 1', 'Salsa/Green: 0'],
    ],
    ['a group of its own stays', { productVariantGroups: [own] }, [menuGroup], ['Old/Option: 0']],
    [
      'mappings pick from the menu',
      { variantMappings },
      [menuGroup, { ...menuGroup, active: false }],
      ['Salsa/Green: 3'],
    ],
    ['mappings that name nothing take all', { variantMappings: [{}] }, [menuGroup], ['Salsa/Red: 1', 'Salsa/Green: 2']],
    ['mappings without a menu', { variantMappings: [{}, ...variantMappings] }, [], ['Options/Option 1: 3']],
    ['no mappings', {}, [menuGroup], []],
  ])('%s', (_, product, groups, expected) => expect(optionsOf(completed(product, groups))).toEqual(expected));

  test("the menu lifts a shared group's limit, and supplies the add-ons", () => {
    // The product's maximum of 1 has to give way to the menu's null. The add-on id is text, while
    // the menu's is a number.
    const product = { productVariantGroups: [{ ...own, global: true }], addOnIds: ['8'] };
    expect(completed(product, [menuGroup], [{ id: 7 }, { id: 8, name: 'Rice', price: 2 }])).toMatchObject({
      variantGroups: [{ maxSelections: null }],
      addons: [{ id: 8, name: 'Rice', price: 2 }],
    });
  });
});
