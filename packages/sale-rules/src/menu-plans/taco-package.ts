// No caller in the app.
import { sumOf } from '../money';
import type { ParsedVariant, ParsedVariantGroup } from '../products/product-detail';
import { activeVariants } from '../products/variant-selection';
import { allDiffer, hasUsablePrice, OPTION_PRICE_TOLERANCE, type PlanProduct } from './plan-options';
import { tacoPackageCapacity } from './tenant-menus';

/** A taco package, or one plate of it. A plate is four tacos, one garnish and one agua fresca. */
export interface TacoPackagePlan {
  /** The number of tacos. */
  capacity: number;
  /** One for each taco, in order. */
  meatGroups: ParsedVariantGroup[];
  /** One for each plate, in order. */
  garnishGroups: ParsedVariantGroup[];
  drinkGroups: ParsedVariantGroup[];
  meats: { key: string; name: string; price: number }[];
  drinks: { key: string; name: string }[];
  /** The second plate of an 8-taco package may be made all quesabirria. */
  quesabirriaUpgrade: boolean;
  quesabirriaUpgradePrice: number;
}

export const TACOS_PER_PLATE = 4;

const PLATE_POSITIONS = ['first', 'second', 'third', 'fourth'];
const MEAT_GROUP = /^Taco (\d+) meat$/i;
const MEAT_PREFIX = /^Taco (\d+):/i;
const DRINK_GROUP = /Agua Fresca Choices$/i;
const GARNISH_GROUP = /^(?:first|second|third|fourth) 4 tacos garnish$/i;

const meatName = (variant: ParsedVariant) => variant.name.replace(MEAT_PREFIX, '').trim();

export const meatKey = (variant: ParsedVariant) => meatName(variant).toLowerCase();

export const drinkKey = (variant: ParsedVariant) => variant.name.trim().toLowerCase();

export const isQuesabirria = (variant: ParsedVariant) => /^Quesabirria \(/i.test(meatName(variant));

export function quesabirriaOf(group: ParsedVariantGroup): ParsedVariant | undefined {
  return activeVariants(group).find(isQuesabirria);
}

function tacoPlace(groupName: string): number {
  return Number(MEAT_GROUP.exec(groupName)?.[1]) - 1;
}

function platePlace(groupName: string): number {
  const [firstWord = ''] = groupName.toLowerCase().split(/\s/);
  return PLATE_POSITIONS.indexOf(firstWord);
}

function isRequiredSingleChoice(group: ParsedVariantGroup): boolean {
  const exactlyOne = (group.minSelections ?? 1) === 1 && (group.maxSelections ?? 1) === 1;
  return group.active && !group.multiSelected && !group.special && exactlyOne;
}

/** The groups named by the pattern, in order; null unless each of the places has one, a required single choice. */
function groupsByPlace(
  product: PlanProduct,
  pattern: RegExp,
  placeOf: (groupName: string) => number,
  places: number,
): ParsedVariantGroup[] | null {
  const groups = product.variantGroups
    .filter((group) => pattern.test(group.name))
    .sort((a, b) => placeOf(a.name) - placeOf(b.name));
  const inPlace = groups.every((group, place) => placeOf(group.name) === place && isRequiredSingleChoice(group));
  return inPlace && groups.length === places ? groups : null;
}

/** The meats of the first taco; null unless every taco offers them all at the same prices. */
function sharedMeats(groups: readonly ParsedVariantGroup[]): TacoPackagePlan['meats'] | null {
  const offers = groups.map(activeVariants);
  const wellFormed = offers.every((variants, place) =>
    variants.every((variant) => Number(MEAT_PREFIX.exec(variant.name)?.[1]) === place + 1 && hasUsablePrice(variant)),
  );
  const [first = []] = offers;
  if (!wellFormed || first.length === 0 || !allDiffer(first.map(meatKey))) return null;

  const meats = first.map((variant) => ({
    key: meatKey(variant),
    name: meatName(variant),
    price: variant.variantPrice,
  }));
  const offeredEverywhere = meats.every(({ key, price }) =>
    offers.every((variants) => {
      const offered = variants.find((variant) => meatKey(variant) === key);
      return offered !== undefined && Math.abs(offered.variantPrice - price) < OPTION_PRICE_TOLERANCE;
    }),
  );
  return offeredEverywhere ? meats : null;
}

/** The drinks of the first plate; null unless every plate offers them all, and no drink costs extra. */
function sharedDrinks(groups: readonly ParsedVariantGroup[]): TacoPackagePlan['drinks'] | null {
  const offers = groups.map(activeVariants);
  if (offers.flat().some((variant) => variant.variantPrice !== 0)) return null;
  const [first = []] = offers;
  const drinks = first.map((variant) => ({ key: drinkKey(variant), name: variant.name }));
  const offeredEverywhere = offers.every((variants) => drinks.every(({ key }) => variants.map(drinkKey).includes(key)));
  return offeredEverywhere ? drinks : null;
}

/** Null unless the product follows the pattern exactly: a menu edit that breaks a package leaves an ordinary product. */
export function tacoPackagePlan(product: (PlanProduct & { id: number }) | null | undefined): TacoPackagePlan | null {
  const capacity = product && tacoPackageCapacity(product.id);
  if (!capacity) return null;

  const plates = capacity / TACOS_PER_PLATE;
  const meatGroups = groupsByPlace(product, MEAT_GROUP, tacoPlace, capacity);
  const drinkGroups = groupsByPlace(product, DRINK_GROUP, platePlace, plates);
  const garnishGroups = groupsByPlace(product, GARNISH_GROUP, platePlace, plates);
  if (!meatGroups || !drinkGroups || !garnishGroups) return null;
  const meats = sharedMeats(meatGroups);
  const drinks = sharedDrinks(drinkGroups);
  if (!meats || !drinks) return null;

  const upgrades = meatGroups.slice(TACOS_PER_PLATE).flatMap((group) => quesabirriaOf(group) ?? []);
  const quesabirriaUpgrade = plates === 2 && upgrades.length === TACOS_PER_PLATE;
  const quesabirriaUpgradePrice = quesabirriaUpgrade ? sumOf(upgrades, (variant) => variant.variantPrice) : 0;
  return {
    capacity,
    meatGroups,
    garnishGroups,
    drinkGroups,
    meats,
    drinks,
    quesabirriaUpgrade,
    quesabirriaUpgradePrice,
  };
}

/** The plan of one plate; the first has the index 0. */
export function tacoPackagePlatePlan(plan: TacoPackagePlan, plateIndex: number): TacoPackagePlan {
  if (!Number.isInteger(plateIndex) || plateIndex < 0 || plateIndex >= plan.capacity / TACOS_PER_PLATE) {
    throw new Error('Choose a plate in this package.');
  }
  const meatGroups = plan.meatGroups.slice(plateIndex * TACOS_PER_PLATE, (plateIndex + 1) * TACOS_PER_PLATE);
  return {
    ...plan,
    capacity: TACOS_PER_PLATE,
    meatGroups,
    garnishGroups: plan.garnishGroups.slice(plateIndex, plateIndex + 1),
    drinkGroups: plan.drinkGroups.slice(plateIndex, plateIndex + 1),
    quesabirriaUpgrade: plan.quesabirriaUpgrade && meatGroups.every(quesabirriaOf),
  };
}
