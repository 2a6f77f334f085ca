// No caller in the app.
import { isPositiveId } from '@brivel/core/values';
import type { ParsedVariant, ParsedVariantGroup } from '../products/product-detail';
import { activeVariants, isValidChoice, type VariantSelection } from '../products/variant-selection';
import { allDiffer, hasUsablePrice, isWholeNumber, OPTION_PRICE_TOLERANCE, type PlanProduct } from './plan-options';

/** A product whose groups come in numbered plates with the same roles: "Plate 1: Meat", "Plate 2: Meat". */
export interface CombinationPlatePlan {
  /** 2 to 8 plates, each with its groups in the order of the first plate's roles. */
  plates: ParsedVariantGroup[][];
}

/**
 * Looser than the next pattern on purpose of contrast: "plate 1: Meat" or "Plate 12: Meat" counts
 * as meant for a plate, then fails the strict form, and the product gets no plan at all.
 */
const MEANT_AS_PLATE_GROUP = /^Plate \d+:/i;
const PLATE_GROUP = /^Plate ([1-8]): (\S.*)$/;

/**
 * Removes the plate prefix so that options of different plates can be compared by name. A name
 * without the prefix is just trimmed.
 */
export function plateOptionName(name: string): string {
  return name.replace(/^Plate [1-8]: /, '').trim();
}

const optionName = (variant: ParsedVariant) => plateOptionName(variant.name);

/**
 * The limits must be possible to meet: the maximum is at least 1, not below the minimum and not
 * above the number of active options. A single-choice group must have a maximum of exactly 1.
 */
function hasSoundLimits(group: ParsedVariantGroup): boolean {
  const { minSelections: min, maxSelections: max } = group;
  if (!isWholeNumber(min) || !isWholeNumber(max)) return false;
  return max >= Math.max(1, min) && max <= activeVariants(group).length && (group.multiSelected || max === 1);
}

/**
 * Each active option must carry the number of its own plate, so a "Plate 2: " option inside a
 * group of plate 1 fails. Names may not repeat within the group, since copying finds an option's
 * counterpart by name.
 */
function hasSoundOptions(group: ParsedVariantGroup, plateNumber: number): boolean {
  const variants = activeVariants(group);
  const isSound = (variant: ParsedVariant) =>
    isPositiveId(variant.variantModelId) &&
    variant.name.startsWith(`Plate ${plateNumber}: `) &&
    optionName(variant) !== '' &&
    hasUsablePrice(variant);
  return variants.every(isSound) && allDiffer(variants.map(optionName));
}

/** By plate number and role; null when a group that is meant for a plate breaks the pattern. */
function groupsByPlate(product: PlanProduct): Map<number, Map<string, ParsedVariantGroup>> | null {
  const plates = new Map<number, Map<string, ParsedVariantGroup>>();
  // Groups that don't look like plate groups are skipped here and don't spoil the plan.
  for (const group of product.variantGroups.filter(({ name }) => MEANT_AS_PLATE_GROUP.test(name))) {
    // A name that fails the strict pattern leaves `roleText` undefined, which the next check turns
    // into null.
    const [, digit, roleText] = PLATE_GROUP.exec(group.name) ?? [];
    if (!roleText || !isPositiveId(group.id) || !group.active || group.special) return null;
    const plateNumber = Number(digit);
    const role = roleText.trim();
    const roles = plates.get(plateNumber) ?? new Map<string, ParsedVariantGroup>();
    // A role may occur once per plate; a second "Plate 1: Meat" would otherwise replace the first
    // in the map.
    if (roles.has(role) || !hasSoundLimits(group) || !hasSoundOptions(group, plateNumber)) return null;
    plates.set(plateNumber, roles.set(role, group));
  }
  return plates;
}

/** Null unless the product follows the pattern exactly; it is then configured like any other. */
export function combinationPlatePlan(product: PlanProduct | null | undefined): CombinationPlatePlan | null {
  const byPlate = product && groupsByPlate(product);
  // One plate alone has nothing to be combined with or copied from.
  if (!byPlate || byPlate.size < 2) return null;

  const roles = [...(byPlate.get(1)?.keys() ?? [])];
  const plates: ParsedVariantGroup[][] = [];
  // Counts from 1 up to the number of plates, so the numbers can't have a gap. Plates 1 and 3 make
  // a size of 2, plate 2 is not found, and the result is null.
  for (let plateNumber = 1; plateNumber <= byPlate.size; plateNumber += 1) {
    const byRole = byPlate.get(plateNumber);
    const groups = roles.flatMap((role) => byRole?.get(role) ?? []);
    // The size check catches a role that the first plate lacks, and the length check catches one
    // that is missing here.
    if (byRole?.size !== roles.length || groups.length !== roles.length) return null;
    plates.push(groups);
  }

  const groupIds = plates.flat().map((group) => group.id);
  // Inactive options are included, so an id shared between plates rules the plan out even when one
  // of its options is off.
  const variantIds = plates.flat().flatMap((group) => group.productVariants.map((variant) => variant.variantModelId));
  return allDiffer(groupIds) && allDiffer(variantIds) ? { plates } : null;
}

/**
 * A group that has no entry in the selection is judged as an empty choice.
 */
export function combinationPlateReady(groups: readonly ParsedVariantGroup[], selection: VariantSelection): boolean {
  return groups.every((group) => isValidChoice(group, selection[group.id] ?? []));
}

/**
 * Returns a new list and leaves `chosen` as it was. Throws when the option isn't active or the
 * group is full.
 */
function choiceAfterTap(group: ParsedVariantGroup, chosen: readonly number[], variantId: number): number[] {
  const offered = activeVariants(group).map((variant) => variant.variantModelId);
  if (!offered.includes(variantId)) throw new Error('Choose an available option.');
  // In a single-choice group a tap replaces the choice. Tapping the chosen option clears it only
  // if the minimum is 0; otherwise it stays chosen.
  if (!group.multiSelected) return chosen.includes(variantId) && group.minSelections === 0 ? [] : [variantId];

  // Removal comes before the limit check, so that a full group can still be reduced.
  if (chosen.includes(variantId)) return chosen.filter((id) => id !== variantId);
  const max = group.maxSelections ?? offered.length;
  if (chosen.length >= max) throw new Error(`Choose up to ${max} options.`);
  return [...chosen, variantId];
}

export function selectCombinationPlateOption(
  group: ParsedVariantGroup,
  selection: VariantSelection,
  variantId: number,
): VariantSelection {
  return { ...selection, [group.id]: choiceAfterTap(group, selection[group.id] ?? [], variantId) };
}

/** The id of the target group's one option with the same name and price. */
function counterpartId(variant: ParsedVariant, target: ParsedVariantGroup): number | undefined {
  // Taking a second match as well shows whether the name is ambiguous, and an ambiguous name has
  // no counterpart.
  const [match, second] = activeVariants(target).filter((option) => optionName(option) === optionName(variant));
  if (!match || second) return undefined;
  return Math.abs(match.variantPrice - variant.variantPrice) <= OPTION_PRICE_TOLERANCE
    ? match.variantModelId
    : undefined;
}

/**
 * Returns a refusal instead of throwing, so that the copy and the question whether it is possible
 * share the same rules.
 */
function plateCopy(
  { plates }: CombinationPlatePlan,
  selection: VariantSelection,
  fromIndex: number,
  toIndex: number,
): { copied: VariantSelection } | { refusal: string } {
  const source = plates[fromIndex];
  const target = plates[toIndex];
  if (!source || !target || fromIndex === toIndex || !combinationPlateReady(source, selection)) {
    return { refusal: 'Complete the source plate first.' };
  }

  // Looks the ids up among the active options and keeps the order in which they were chosen.
  const chosenByRole = source.map((group) =>
    (selection[group.id] ?? []).flatMap((id) => activeVariants(group).filter((option) => option.variantModelId === id)),
  );
  const copied = { ...selection };
  // The position in the plate stands for the role, which works because the plan lists each plate's
  // groups in the first plate's order.
  for (const [role, group] of target.entries()) {
    const ids = (chosenByRole[role] ?? []).map((variant) => counterpartId(variant, group));
    if (!ids.every((id) => id !== undefined)) return { refusal: 'This plate has different options or prices.' };
    copied[group.id] = ids;
  }
  // Options can match while limits differ: two meats copied to a plate that allows one are refused
  // here.
  return combinationPlateReady(target, copied) ? { copied } : { refusal: 'This plate has different choice rules.' };
}

/** Gives one plate the choices of another. The first plate has the index 0. */
export function copyCombinationPlate(
  plan: CombinationPlatePlan,
  selection: VariantSelection,
  fromIndex: number,
  toIndex: number,
): VariantSelection {
  const copy = plateCopy(plan, selection, fromIndex, toIndex);
  if ('refusal' in copy) throw new Error(copy.refusal);
  return copy.copied;
}

export function canCopyCombinationPlate(
  plan: CombinationPlatePlan,
  selection: VariantSelection,
  fromIndex: number,
  toIndex: number,
): boolean {
  // Makes a full trial copy and discards it; `selection` itself isn't changed.
  return 'copied' in plateCopy(plan, selection, fromIndex, toIndex);
}
