/*
 * Translates between the selection of a taco package, which holds option ids by group id, and
 * plain counts such as two asada and one pastor. Counts are read from the active options chosen in
 * the groups, and written back by dealing them out group by group. Copying a plate chains the two:
 * it counts on the source plate's plan and deals on the target's, then matches the garnish by
 * name. The selection passed in is left unchanged; the functions that alter choices return a new
 * one.
 */
import { sumOf } from '../money';
import type { ParsedVariant, ParsedVariantGroup } from '../products/product-detail';
import { activeVariants, isValidChoice, type VariantSelection } from '../products/variant-selection';
import { isWholeNumber } from './plan-options';
import {
  drinkKey,
  isQuesabirria,
  meatKey,
  quesabirriaOf,
  tacoPackagePlatePlan,
  TACOS_PER_PLATE,
  type TacoPackagePlan,
} from './taco-package';

export type TacoChoiceKind = 'meats' | 'drinks';

/** By the key of a meat or a drink, how many of it. The upgrade counts under "quesabirria". */
export type TacoCounts = Record<string, number>;

/**
 * Stands in for the option's own key, which would include the text in parentheses after the name.
 */
const QUESABIRRIA = 'quesabirria';
/**
 * Garnish names begin with their plate, so "First 4 tacos: Onion" and "Second 4 tacos: Onion" are
 * equal only without this prefix.
 */
const GARNISH_PREFIX = /^(?:first|second|third|fourth) 4 tacos:\s*/i;

function choicesOf(plan: TacoPackagePlan, kind: TacoChoiceKind) {
  const keys = plan[kind].map((choice) => choice.key);
  if (kind === 'meats') return { keys, groups: plan.meatGroups, keyOf: meatKey };
  return { keys, groups: plan.drinkGroups, keyOf: drinkKey };
}

/**
 * An empty list clears a group's choice.
 */
function entryOf(variant: ParsedVariant | undefined): number[] {
  return variant ? [variant.variantModelId] : [];
}

function isChosenIn(group: ParsedVariantGroup, selection: VariantSelection) {
  return (variant: ParsedVariant) => selection[group.id]?.includes(variant.variantModelId) ?? false;
}

export function tacoPackageCounts(
  plan: TacoPackagePlan,
  selection: VariantSelection,
  kind: TacoChoiceKind,
): TacoCounts {
  const { groups, keyOf } = choicesOf(plan, kind);
  const counts = new Map<string, number>();
  for (const group of groups) {
    // At most one option counts per group. Groups without a choice add nothing, so the counts may
    // sum to less than the capacity.
    const chosen = activeVariants(group).find(isChosenIn(group, selection));
    if (!chosen) continue;
    const key = kind === 'meats' && isQuesabirria(chosen) ? QUESABIRRIA : keyOf(chosen);
    counts.set(key, (counts.get(key) ?? 0) + 1);
  }
  return Object.fromEntries(counts);
}

/** Deals the counts out to the tacos or the plates, in the order of the plan's choices. Those left over are cleared. */
export function setTacoPackageCounts(
  plan: TacoPackagePlan,
  selection: VariantSelection,
  counts: Readonly<TacoCounts>,
  kind: TacoChoiceKind,
): VariantSelection {
  const { keys, groups, keyOf } = choicesOf(plan, kind);
  const wanted = new Map(Object.entries(counts));
  const upgraded = kind === 'meats' ? (wanted.get(QUESABIRRIA) ?? 0) : 0;
  // Even a count of 0 needs an offered key: { quesabirria: 0 } is refused for meats when the plan
  // has no upgrade.
  const isOffered = (key: string) => keys.includes(key) || (key === QUESABIRRIA && plan.quesabirriaUpgrade);
  // Everything is checked before any group is dealt. Fewer than the places is allowed, more is
  // not, and the upgrade takes a full plate of four or nothing.
  const fits =
    [...wanted].every(([key, count]) => isWholeNumber(count) && isOffered(key)) &&
    sumOf([...wanted.values()], (count) => count) <= groups.length &&
    (upgraded === 0 || upgraded === TACOS_PER_PLATE);
  if (!fits) throw new Error('Choose quantities within this package.');

  // One entry per item, in the plan's order: { asada: 2, pastor: 1 } becomes pastor, asada, asada
  // if the plan lists pastor first.
  const waiting = keys.flatMap((key) => Array.from({ length: wanted.get(key) ?? 0 }, () => key));
  const changed = { ...selection };
  for (const [place, group] of groups.entries()) {
    // The upgrade is the last plate alone, even where earlier tacos offer quesabirria too.
    const upgrade = place >= groups.length - upgraded ? quesabirriaOf(group) : undefined;
    // An upgraded taco must not use up a waiting meat. Once the queue is empty the key is
    // undefined, no option matches, and the group is cleared.
    const key = upgrade ? undefined : waiting.shift();
    changed[group.id] = entryOf(upgrade ?? activeVariants(group).find((variant) => keyOf(variant) === key));
  }
  return changed;
}

const garnishName = (variant: ParsedVariant) => variant.name.replace(GARNISH_PREFIX, '');

/** No caller in the app. */
export function copyTacoPackagePlate(
  plan: TacoPackagePlan,
  selection: VariantSelection,
  fromPlate: number,
  toPlate: number,
): VariantSelection {
  const source = tacoPackagePlatePlan(plan, fromPlate);
  const target = tacoPackagePlatePlan(plan, toPlate);
  // Throws if the source plate holds quesabirria and the target plate doesn't offer the upgrade.
  const withMeats = setTacoPackageCounts(target, selection, tacoPackageCounts(source, selection, 'meats'), 'meats');
  const copied = setTacoPackageCounts(target, withMeats, tacoPackageCounts(source, selection, 'drinks'), 'drinks');

  // Looks through all options of the source, active or not; only the match on the target plate has
  // to be active. Without a match the target's garnish is cleared.
  const [garnish] = source.garnishGroups.flatMap((group) => group.productVariants.filter(isChosenIn(group, selection)));
  for (const group of target.garnishGroups) {
    const same = garnish && activeVariants(group).find((variant) => garnishName(variant) === garnishName(garnish));
    copied[group.id] = entryOf(same);
  }
  return copied;
}

/** Whether every taco has its meat, and every plate its drink and its garnish. No caller in the app. */
export function tacoPackageReady(plan: TacoPackagePlan, selection: VariantSelection): boolean {
  const groups = [...plan.meatGroups, ...plan.drinkGroups, ...plan.garnishGroups];
  // A group with no entry is judged as an empty choice.
  return groups.every((group) => isValidChoice(group, selection[group.id] ?? []));
}
