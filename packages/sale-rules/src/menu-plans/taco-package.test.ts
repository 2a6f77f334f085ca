/*
 * Checks how a taco package is recognised, how counts of meats are dealt out to its tacos, and how
 * one plate is copied to the other. The tests share one valid package of eight tacos and swap in
 * single changed groups. Group numbers carry the meaning: tacos are 1 to 8, drinks 11 and 12,
 * garnishes 21 and 22, and option 503 is the third meat of taco 5.
 */
import { expect, test } from 'vitest';
import type { ParsedVariantGroup } from '../products';
import { group } from './testing/groups';
import {
  copyTacoPackagePlate,
  setTacoPackageCounts,
  tacoPackageCounts,
  tacoPackagePlan,
  tacoPackagePlatePlan,
  tacoPackageReady,
  type TacoCounts,
} from '.';

/**
 * By default only tacos 5 to 8, the second plate, offer quesabirria.
 */
function taco(number: number, { asada = 0.5, quesabirria = number > 4 } = {}) {
  return group(number, `Taco ${number} meat`, {
    [`Taco ${number}: Pastor`]: 0,
    [`Taco ${number}: Asada`]: asada,
    ...(quesabirria && { [`Taco ${number}: Quesabirria (no consommé)`]: 1.5 }),
  });
}

/**
 * The tacos are listed backwards, so a plan in the right order proves that the groups were sorted.
 */
const GROUPS = [
  ...[8, 7, 6, 5, 4, 3, 2, 1].map((number) => taco(number)),
  ...['First', 'Second'].flatMap((position, index) => [
    group(11 + index, `${position} Agua Fresca Choices`, { Horchata: 0, Jamaica: 0 }),
    group(21 + index, `${position} 4 tacos garnish`, {
      [`${position} 4 tacos: Plain`]: 0,
      [`${position} 4 tacos: Onion`]: 0,
    }),
  ]),
];

/**
 * Replaces groups by id and keeps their number; a changed group whose id isn't in GROUPS would be
 * ignored without notice.
 */
function packageWith(...changed: ParsedVariantGroup[]) {
  return { id: 100088, variantGroups: GROUPS.map((usual) => changed.find(({ id }) => id === usual.id) ?? usual) };
}

function planWith(...changed: ParsedVariantGroup[]) {
  const plan = tacoPackagePlan(packageWith(...changed));
  if (!plan) throw new Error('The package has no plan.');
  return plan;
}

test('a package is read plate by plate, and only its second plate has the upgrade', () => {
  // Asada is off by 0.000001 here, which is within the price tolerance of 0.00001.
  const plan = planWith(taco(3, { asada: 0.500001 }));
  // The upgrade price is that of four tacos together: 4 × 1.5 = 6.
  expect(plan).toMatchObject({
    capacity: 8,
    meats: [
      { key: 'pastor', name: 'Pastor', price: 0 },
      { key: 'asada', name: 'Asada', price: 0.5 },
    ],
    drinks: [{ key: 'horchata' }, { key: 'jamaica' }],
    quesabirriaUpgradePrice: 6,
  });
  expect([0, 1].map((plate) => tacoPackagePlatePlan(plan, plate).quesabirriaUpgrade)).toEqual([false, true]);
  expect(() => tacoPackagePlatePlan(plan, 2)).toThrow('Choose a plate in this package.');
  // With only three of the four tacos offering quesabirria the upgrade goes, but the package keeps
  // its plan.
  expect(planWith(taco(8, { quesabirria: false }))).toMatchObject({
    quesabirriaUpgrade: false,
    quesabirriaUpgradePrice: 0,
  });
});

// Product 100089 is set up for 16 tacos, so these eight groups are too few for it.
test.each([
  ['another product', { ...packageWith(), id: 5 }],
  ['too few tacos', { ...packageWith(), id: 100089 }],
  ['a meat at another price', packageWith(taco(3, { asada: 0.51 }))],
  ["another taco's options", packageWith({ ...taco(4), id: 3, name: 'Taco 3 meat' })],
  ['an optional taco', packageWith({ ...taco(3), minSelections: 0 })],
  ['a drink that costs extra', packageWith(group(12, 'Second Agua Fresca Choices', { Horchata: 0, Jamaica: 1 }))],
  ['a missing drink', packageWith(group(12, 'Second Agua Fresca Choices', { Horchata: 0 }))],
  ['a garnish out of place', packageWith(group(22, 'Third 4 tacos garnish', { Plain: 0 }))],
])('no plan for %s', (_, product) => expect(tacoPackagePlan(product)).toBeNull());

test('the upgrade takes the second plate only, also when a taco of the first offers quesabirria', () => {
  const plan = planWith(taco(2, { quesabirria: true }));
  const counts = { asada: 2, pastor: 1, quesabirria: 4 };
  const selection = setTacoPackageCounts(plan, { 4: [401], 11: [1101] }, counts, 'meats');
  // Pastor comes before asada in the plan, so taco 1 gets pastor and tacos 2 and 3 asada. Taco 4
  // is left over and loses its earlier 401.
  expect(selection).toEqual({
    1: [101],
    2: [202],
    3: [302],
    4: [],
    5: [503],
    6: [603],
    7: [703],
    8: [803],
    11: [1101],
  });
  expect(tacoPackageCounts(plan, selection, 'meats')).toEqual(counts);
});

// In turn: half an upgrade, nine tacos for eight places, a fraction, a negative count and an
// unknown meat.
test.each<TacoCounts>([{ quesabirria: 2 }, { pastor: 5, asada: 4 }, { pastor: 1.5 }, { pastor: -1 }, { lengua: 1 }])(
  'the counts %j are refused',
  (counts) => {
    expect(() => setTacoPackageCounts(planWith(), {}, counts, 'meats')).toThrow(
      'Choose quantities within this package.',
    );
  },
);

test("a copied plate gets the meats in the plan's order, the drink and the garnish", () => {
  const plan = planWith();
  const first = Object.freeze({ 1: [102], 2: [201], 3: [302], 4: [401], 11: [1102], 21: [2102] });
  const both = copyTacoPackagePlate(plan, first, 0, 1);
  // Asada, pastor, asada, pastor on the first plate arrives as two pastor, then two asada, because
  // only the counts are carried over.
  expect(both).toEqual({ ...first, 5: [501], 6: [601], 7: [702], 8: [802], 12: [1202], 22: [2202] });
  expect([first, both].map((selection) => tacoPackageReady(plan, selection))).toEqual([false, true]);
});
