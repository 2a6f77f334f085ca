// When a guest swaps a plate's rice and beans for fries, the cook shouldn't read the rice and beans.
import type { KitchenModifierRules, SideSubstitutionProduct } from '@brivel/core/tenant-settings';
import { compactText } from '../text/plain-text';
import { variantRowName, type VariantRow } from './variant-row';

type ProductId = number | undefined;
type Rules = KitchenModifierRules | undefined;

/**
 * Written in lower case with single spaces, because row names are brought to that form before they
 * are compared.
 */
const FRIES_PHRASES = {
  plate: 'fries instead of rice and beans',
  family: 'fries instead of both sides of rice and beans',
};
const BOTH_SIDES = /\b(?:2|two)\s+sides?(?:\s+of)?\s+rice\s*(?:and|&)\s*beans\b/gi;
const RICE_AND_BEANS = /\brice\s*(?:and|&)\s*beans\b/gi;
/**
 * It has no g flag, unlike the two patterns above: test() on a global pattern would remember its
 * position between calls.
 */
const ENDS_IN_REFUSAL = /\b(?:no|without)\s*$/i;

function configuredProduct(productId: ProductId, rules: Rules): SideSubstitutionProduct | undefined {
  return rules?.sideSubstitutionProducts.find((product) => product.productId === productId);
}

/**
 * Gives the form of the swap only if the product is configured and one of its rows carries exactly
 * that form's phrase. The family phrase on a plate product doesn't count.
 */
export function selectedFriesSubstitution(
  productId: ProductId,
  rows: readonly VariantRow[],
  rules: Rules,
): SideSubstitutionProduct['form'] | undefined {
  const form = configuredProduct(productId, rules)?.form;
  if (!form) return undefined;
  return rows.some((row) => compactText(variantRowName(row)).toLowerCase() === FRIES_PHRASES[form]) ? form : undefined;
}

export function friesReplacedSideGroupIds(productId: ProductId, rules: Rules): readonly number[] {
  return configuredProduct(productId, rules)?.replacedSideGroupIds ?? [];
}

export function kitchenModifiersForSideSubstitution(
  productId: ProductId,
  rows: readonly VariantRow[],
  rules: Rules,
): VariantRow[] {
  const replaced = selectedFriesSubstitution(productId, rows, rules) ? friesReplacedSideGroupIds(productId, rules) : [];
  // Number() lets a group id recorded as text match too. A row without a group becomes NaN and
  // stays, as do all rows when no swap was chosen.
  return rows.filter((row) => !replaced.includes(Number(row.groupId)));
}

/** No caller in the app. */
export function kitchenDescriptionForSideSubstitution(
  description: unknown,
  productId: ProductId,
  rows: readonly VariantRow[],
  rules: Rules,
): string {
  const given = typeof description === 'string' ? description : '';
  const form = selectedFriesSubstitution(productId, rows, rules);
  if (!form) return given;
  // This has to run before the shorter pattern, which would otherwise use up "rice and beans" and
  // leave "two sides of" behind.
  const text = form === 'family' ? given.replace(BOTH_SIDES, 'fries') : given;
  return text.replace(RICE_AND_BEANS, (sides: string, at: number) => {
    // Only the text just before the match is tested, so "no rice and beans" is kept while a "no"
    // further back has no effect.
    if (ENDS_IN_REFUSAL.test(text.slice(0, at))) return sides;
    return sides.startsWith('R') ? 'Fries' : 'fries';
  });
}
