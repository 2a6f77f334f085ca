import type { ProductVariantGroup } from '@brivel/records';
import { expect, test } from 'vitest';
import {
  initialMobileModifiers,
  mobileModifierHint,
  mobileVariantId,
  type ModifierSelection,
  toggleMobileModifier,
  validMobileModifiers,
} from '.';
import { enrichProductRecord } from './menu-modifiers';

const options = (ids: number[], more = {}) => ids.map((id) => ({ id, ...more }));
const productWith = (group: ProductVariantGroup) => ({ id: 4, productVariantGroups: [{ id: 1, ...group }] });
const idsIn = (selection: ModifierSelection) => selection.get(1)?.map(mobileVariantId);
const DEFAULTS = options([5, 6, 7], { defaultSelected: true });

test.each<[ProductVariantGroup, string]>([
  [{}, 'Choose 1'],
  [{ multiSelected: true }, 'Choose at least 1'],
  [{ minSelections: 1, maxSelections: 3 }, 'Choose 1–3'],
  [{ minSelections: 0 }, 'Optional · choose up to 1'],
  [{ minSelections: 0, multiSelected: true }, 'Optional · choose any'],
])('the hint of %j', (group, hint) => expect(mobileModifierHint(group)).toBe(hint));

test.each<[string, ProductVariantGroup, number[], boolean]>([
  ['the only option of a required group', { variantList: options([5]) }, [5], true],
  ['nothing of an optional one', { variantList: options([5]), minSelections: 0 }, [], true],
  ['nothing where there is a choice to make', { productVariants: options([5, 6]) }, [], false],
  ['the first default of a single choice', { variantList: DEFAULTS }, [5], true],
  ['as many defaults as fit', { variantList: DEFAULTS, multiSelected: true, maxSelections: 2 }, [5, 6], true],
  ['no inactive default', { variantList: [{ id: 5, active: false, defaultSelected: true }, { id: 6 }] }, [6], true],
  ["a link's variant, not the link", { variantList: [{ id: 90, variantModel: { id: 5 } }] }, [5], true],
  ['nothing of an inactive group', { variantList: DEFAULTS, active: false }, [], true],
])('a new line starts with %s', (_, group, ids, valid) => {
  const selection = initialMobileModifiers(productWith(group));
  expect([idsIn(selection), validMobileModifiers(productWith(group), selection)]).toEqual([ids, valid]);
});

test.each<[string, ProductVariantGroup, number[], number[]]>([
  ['replace a required choice but never clear it', {}, [5, 6, 6], [6]],
  ['clear an optional one', { minSelections: 0 }, [5, 5], []],
  ['stop at the maximum', { multiSelected: true, maxSelections: 2 }, [7, 5, 6], [7, 5]],
  ['take one of several away', { multiSelected: true }, [5, 6, 5], [6]],
])('taps %s', (_, limits, taps, ids) => {
  const empty: ModifierSelection = new Map();
  const selection = taps.reduce((held, id) => toggleMobileModifier(held, { id: 1, ...limits }, { id }), empty);
  expect([idsIn(selection), empty.size]).toEqual([ids, 0]);
});

test('a choice that has since been switched off makes the line invalid', () => {
  const product = productWith({ variantList: [{ id: 5, variantModel: { id: 5, active: false } }, { id: 6 }] });
  expect(validMobileModifiers(product, new Map([[1, options([5])]]))).toBe(false);
});

test("a product gets the menu's options and add-ons that it links to, and no others", () => {
  const product = { id: 4, variantMappings: [{ measurements: [{ variantId: 5 }, { variantId: 8 }] }], addOnIds: ['2'] };
  const groups = [
    { id: 1, name: 'Size', productVariants: [{ id: 5, name: 'Large', variantPrice: 1 }, { id: 6 }] },
    { id: 2, active: false, productVariants: options([8]) },
    { id: 3, productVariants: options([9]) },
  ];
  const large = [{ id: 5, variantName: 'Large', price: 1, active: true }];
  expect(enrichProductRecord(product, groups, options([1, 2]))).toEqual({
    ...product,
    productVariantGroups: [{ id: 1, name: 'Size', productVariants: large, variantList: large }],
    productAddOnList: [{ id: 2 }],
  });
});

test("an option costs what the product's own link says, and is preselected there", () => {
  const [oat, soy, shot] = [
    { id: 5, variantPrice: 1.25 },
    { id: 6, price: 0.5, defaultSelected: true },
    { id: 7, price: 2 },
  ];
  const variantMappings = [
    { variantPrice: 0.75, defaultSelected: true, measurements: [{ variantId: 5 }] },
    { defaultSelected: false, measurements: [{ variantId: 6, variantPrice: null }] },
    { measurements: [{ variantId: 7, variantPrice: 0 }] },
  ];
  const [group] =
    enrichProductRecord({ id: 4, variantMappings }, [{ id: 1, variantList: [oat, soy, shot] }], [])
      .productVariantGroups ?? [];
  expect(group?.variantList).toMatchObject([
    { id: 5, price: 0.75, defaultSelected: true },
    { id: 6, price: 0.5, defaultSelected: false },
    { id: 7, price: 0 },
  ]);
  expect(idsIn(initialMobileModifiers({ id: 4, productVariantGroups: [{ ...group, id: 1 }] }))).toEqual([5]);
});

test('without groups on the menu, the links become numbered options', () => {
  const variantMappings = [{}, { measurements: [{ variantId: 5 }], variantPrice: 2 }, { groupVariantMappingId: 6 }];
  const variantList = [
    { id: 5, variantName: 'Option 1', price: 2 },
    { id: 6, variantName: 'Option 2', price: 0 },
  ];
  expect(enrichProductRecord({ id: 4, variantMappings }, [], []).productVariantGroups).toMatchObject([
    { id: 0, variantName: 'Options', multiSelected: true, variantList },
  ]);
});
