/*
 * Checks two kinds of changes to a product's selection: putting fries in place of a side, and
 * filling or copying the plates of a combination. The products are built with the group helper,
 * whose option ids follow from the group id, so 202 is the second option of group 2 and the
 * expected selections can be read by number. Reading a product that doesn't fit is expected to
 * give null, while an action that can't be carried out is expected to throw.
 */
import { describe, expect, test } from 'vitest';
import type { ParsedVariantGroup } from '../products';
import { group } from './testing/groups';
import {
  applyFriesSideUpgrade,
  canCopyCombinationPlate,
  combinationPlatePlan,
  copyCombinationPlate,
  parseFriesSideUpgrade,
  selectCombinationPlateOption,
} from '.';

const productOf = (...variantGroups: ParsedVariantGroup[]) => ({ variantGroups });

describe('fries in place of a side', () => {
  // A fixed time, passed in by hand, keeps the snooze cases independent of the clock.
  const now = Date.parse('2025-03-07T12:00:00Z');
  const name = 'Fries instead of rice and beans';
  const fries = group(1, ' Side Substitution', { [name]: 2 }, { minSelections: 0 });
  const upgrade = { groupId: 1, variantId: 101, name, price: 2, replacesBothSides: false };
  // Only Refried (202) and Black (203) are free, so Charro (201) can't be what the side falls back
  // to.
  const beans = group(2, 'Beans', { Charro: 1, Refried: 0, Black: 0 });
  // Starts with Charro chosen and an unrelated choice in group 9. Side 7 has no group in the
  // product and must be passed over without an error.
  const choose = (...groups: ParsedVariantGroup[]) =>
    applyFriesSideUpgrade(productOf(...groups), { 2: [201], 9: [901] }, upgrade, true, [2, 7], now);

  // Two usable fries groups are ambiguous, but a snoozed one doesn't count. A snooze that ends
  // exactly at now is already over.
  test.each([
    ['a second group', [fries, { ...fries, id: 3 }], null],
    ['a snoozed second group', [fries, { ...fries, id: 3, snoozeActiveUntil: '2025-03-08T00:00:00Z' }], upgrade],
    ['a snooze that has ended', [{ ...fries, snoozeActiveUntil: '2025-03-07T12:00:00Z' }], upgrade],
    ['an unreadable snooze', [{ ...fries, snoozeActiveUntil: 'later' }], null],
    ['an absent limit', [{ ...fries, maxSelections: null }], null],
  ])('%s', (_, groups, expected) => expect(parseFriesSideUpgrade(productOf(...groups), now)).toEqual(expected));

  test('the replaced side falls back to a free choice, its default first, and stays so when the fries go', () => {
    const chosen = choose(fries, beans);
    expect(chosen).toEqual({ 1: [101], 2: [202], 9: [901] });
    // Charro is now a default too, but it costs 1, so the free default Black (203) has to win over
    // Refried, which comes first.
    const productVariants = beans.productVariants.map((variant) => ({
      ...variant,
      defaultSelected: variant.name !== 'Refried',
    }));
    expect(choose(fries, { ...beans, productVariants })[2]).toEqual([203]);
    // Removing the fries works without a product and empties group 1 only; the earlier Charro
    // isn't brought back.
    expect(applyFriesSideUpgrade(null, chosen, upgrade, false, [2])).toEqual({ ...chosen, 1: [] });
  });

  test('a changed price or a side that cannot be reset is refused', () => {
    expect(() => choose(group(1, fries.name, { [name]: 3 }, { minSelections: 0 }))).toThrow(
      'The fries option changed.',
    );
    expect(() => choose(fries, group(2, 'Beans', { Charro: 1 }))).toThrow('no available free option');
    expect(() => choose(fries, { ...beans, maxSelections: 2 })).toThrow('This side choice needs review');
    // Here the fries group itself is named as the side to be replaced.
    expect(() => applyFriesSideUpgrade(productOf(fries), {}, upgrade, true, [1])).toThrow('This side configuration');
  });
});

describe('combination plates', () => {
  // Plate 1 gets group 10 with Pastor 1001 and Asada 1002; plate 2 gets group 20 with 2001 and
  // 2002.
  const meat = (plate: number, asada = 1) =>
    group(plate * 10, `Plate ${plate}: Meat`, { [`Plate ${plate}: Pastor`]: 0, [`Plate ${plate}: Asada`]: asada });
  const salsa = (plate: number, maxSelections = 2) =>
    group(
      plate * 10 + 1,
      `Plate ${plate}: Salsa`,
      { [`Plate ${plate}: Red`]: 0, [`Plate ${plate}: Green`]: 0 },
      { multiSelected: true, minSelections: 0, maxSelections },
    );
  // Frozen, so that code assigning to an entry of the selection it was given would throw. The
  // salsas are deliberately out of menu order.
  const first = Object.freeze({ 10: [1002], 11: [1102, 1101] });

  // The drink belongs to no plate, so each plan built here also shows that such a group is
  // tolerated.
  function planWith(...secondPlate: ParsedVariantGroup[]) {
    const plan = combinationPlatePlan(productOf(meat(1), salsa(1), group(5, 'Drink', { Cola: 0 }), ...secondPlate));
    if (!plan) throw new Error('The product is no combination.');
    return plan;
  }

  // Most rows spoil one thing in an otherwise regular pair of plates. In "another plate's options"
  // the group is called Plate 2, but its options still say Plate 3.
  test.each([
    ['one plate', [meat(1)]],
    ['a gap', [meat(1), meat(3)]],
    ['a ninth plate', [meat(1), meat(2), meat(9)]],
    ['a name in lower case', [meat(1), meat(2), { ...salsa(1), name: 'plate 1: salsa' }]],
    ['other roles', [meat(1), salsa(2)]],
    ['a role more', [meat(1), meat(2), salsa(2)]],
    ['a role twice', [meat(1), meat(2), { ...salsa(2), name: 'Plate 2: Meat' }]],
    ['a shared id', [meat(1), { ...meat(2), id: 10 }]],
    ["another plate's options", [meat(1), { ...meat(3), name: 'Plate 2: Meat' }]],
    ['a limit above the options', [salsa(1), salsa(2, 3)]],
  ])('no plan with %s', (_, groups) => expect(combinationPlatePlan(productOf(...groups))).toBeNull());

  test('a plate is copied role by role, whatever the order of the groups', () => {
    const plan = planWith(salsa(2), meat(2));
    expect(copyCombinationPlate(plan, first, 0, 1)).toEqual({ ...first, 20: [2002], 21: [2102, 2101] });
    // Plate 0 can be copied to plate 1, but not onto itself, nor to index 2, which doesn't exist.
    expect([1, 0, 2].map((toIndex) => canCopyCombinationPlate(plan, first, 0, toIndex))).toEqual([true, false, false]);
    // Plate 1 has no meat yet, and meat is a required choice.
    expect(() => copyCombinationPlate(plan, first, 1, 0)).toThrow('Complete the source plate first.');
    expect(() => copyCombinationPlate(planWith(meat(2, 1.01), salsa(2)), first, 0, 1)).toThrow('options or prices');
    expect(() => copyCombinationPlate(planWith(meat(2), salsa(2, 1)), first, 0, 1)).toThrow('different choice rules');
  });

  test("a tap toggles an option within the group's limits", () => {
    // Tapping the chosen option again keeps it where one is required, and clears it where none is.
    expect(selectCombinationPlateOption(meat(1), first, 1002)[10]).toEqual([1002]);
    expect(selectCombinationPlateOption({ ...meat(1), minSelections: 0 }, first, 1002)[10]).toEqual([]);
    expect(selectCombinationPlateOption(salsa(1), first, 1102)[11]).toEqual([1101]);
    expect(selectCombinationPlateOption(salsa(1), { 11: [1102] }, 1101)[11]).toEqual([1102, 1101]);
    // At the limit a further tap is refused; it doesn't push out the earlier choice.
    expect(() => selectCombinationPlateOption(salsa(1, 1), { 11: [1102] }, 1101)).toThrow('Choose up to 1 options.');
    expect(() => selectCombinationPlateOption(meat(1), first, 7)).toThrow('Choose an available option.');
  });
});
