// A package of 8 or 16 tacos is recorded taco by taco, but cooked plate by plate.
import type { KitchenModifierRules } from '@brivel/core/tenant-settings';
import { numberOr } from '@brivel/core/values';
import { sum } from '../money/cents';
import { variantRowName, type VariantRow } from './variant-row';

const TACOS_ON_A_PLATE = 4;
/**
 * The position of a word here is the plate's place, counted from 0. Four are enough, as 16 tacos
 * fill four plates.
 */
const ORDINALS = ['first', 'second', 'third', 'fourth'];
const TACO_ROW = /^Taco (\d+):\s*(.+)$/i;
const TOPPINGS_ROW = /^(First|Second|Third|Fourth) 4 tacos:\s*(.*)$/i;
const DRINK_GROUP_PREFIX = /^(?:First|Second|Third|Fourth) Agua Fresca Choices:\s*/i;

/** A row with its place in the package (a taco's number or a plate's, from 0) and what was chosen there. */
interface Slot {
  readonly row: VariantRow;
  readonly place: number;
  readonly choice: string;
}

const byPlace = (a: Slot, b: Slot) => a.place - b.place;

/**
 * Rows that don't match the pattern are skipped, and the rest are sorted by place, since they may
 * be recorded in any order. "Taco 3: Pollo" becomes place 2 with the choice Pollo.
 */
function namedSlots(rows: readonly VariantRow[], pattern: RegExp, placeOf: (label: string) => number): Slot[] {
  const slots = rows.flatMap((row) => {
    const [, label, choice = ''] = pattern.exec(variantRowName(row)) ?? [];
    return label === undefined ? [] : [{ row, place: placeOf(label), choice }];
  });
  return slots.sort(byPlace);
}

/**
 * Drinks are known by their group and not by their name: the position of the group id in the
 * tenant's list is the plate. A group that isn't listed gives -1 and is dropped.
 */
function drinkSlots(rows: readonly VariantRow[], groupIds: readonly number[]): Slot[] {
  return rows
    .map((row) => ({
      row,
      place: groupIds.indexOf(Number(row.groupId)),
      choice: variantRowName(row).replace(DRINK_GROUP_PREFIX, ''),
    }))
    .filter(({ place }) => place >= 0)
    .sort(byPlace);
}

/**
 * Relies on the slots being sorted. Places 0, 1, 2, 2 fail at index 3, so a duplicate is caught
 * even when the count is right.
 */
function fillsEachPlaceOnce(slots: readonly Slot[], places: number): boolean {
  return slots.length === places && slots.every(({ place }, index) => place === index);
}

const priceOf = ({ row }: Slot) => numberOr(row.variantPrice, 0);

/**
 * The source row's other fields are kept, while all three name fields are overwritten so that they
 * agree. It is no longer marked as a default, because defaults can be left off the ticket.
 */
function rowFrom(slot: Slot | undefined, name: string, variantPrice: number): VariantRow {
  return { ...slot?.row, childVariantName: name, variantName: name, name, variantPrice, defaultSelected: false };
}

/**
 * Fillings keep the order in which they first appear on the plate. The count is multiplied by the
 * plates but the price is not: three tacos at 1 for two plates give "6 ×" and a price of 3.
 */
function fillingRows(tacos: readonly Slot[], plates: number): VariantRow[] {
  return [...new Set(tacos.map(({ choice }) => choice))].map((filling) => {
    const same = tacos.filter(({ choice }) => choice === filling);
    return rowFrom(same[0], `${same.length * plates} × ${filling}`, sum(same.map(priceOf)));
  });
}

/** Anything short of a complete package comes back as it is: a summary must never lose a choice. */
export function summarizeTacoPackageModifiers(
  rows: readonly VariantRow[],
  plates = 1,
  rules?: KitchenModifierRules,
): VariantRow[] {
  const tacos = namedSlots(rows, TACO_ROW, (number) => Number(number) - 1);
  const toppings = namedSlots(rows, TOPPINGS_ROW, (ordinal) => ORDINALS.indexOf(ordinal.toLowerCase()));
  const drinks = drinkSlots(rows, rules?.aguaFrescaGroupIds ?? []);
  const platesInPackage = tacos.length / TACOS_ON_A_PLATE;
  // Eight tacos need two toppings and two drinks, sixteen need four of each. Without rules no
  // drink is recognised, so the rows stay as recorded.
  const isComplete =
    (fillsEachPlaceOnce(tacos, 8) || fillsEachPlaceOnce(tacos, 16)) &&
    fillsEachPlaceOnce(toppings, platesInPackage) &&
    fillsEachPlaceOnce(drinks, platesInPackage);
  if (!isComplete || !Number.isInteger(plates) || plates < 1) return [...rows];

  const summary = toppings.flatMap((topping, plate) => {
    // The sorted tacos are cut into fours: places 0 to 3 go on the first plate, 4 to 7 on the
    // second.
    const plateTacos = tacos.slice(plate * TACOS_ON_A_PLATE, (plate + 1) * TACOS_ON_A_PLATE);
    const plateDrinks = drinks.filter(({ place }) => place === plate);
    const header = `Plate ${plate + 1} · ${plates === 1 ? '4 tacos' : `${plates} plates of 4 tacos`}`;
    const drinkCount = plates > 1 ? `${plates} × ` : '';
    return [
      rowFrom(plateTacos[0], header, 0),
      ...fillingRows(plateTacos, plates),
      rowFrom(topping, `Toppings: ${topping.choice}`, priceOf(topping)),
      ...plateDrinks.map((drink) => rowFrom(drink, `${drinkCount}Agua Fresca: ${drink.choice}`, priceOf(drink))),
    ];
  });
  // Rows are compared by identity, which works because each slot holds the very object it was
  // given. What is left over, such as extra limes, follows the plates.
  const summarised = new Set([...tacos, ...toppings, ...drinks].map(({ row }) => row));
  return [...summary, ...rows.filter((row) => !summarised.has(row))];
}
