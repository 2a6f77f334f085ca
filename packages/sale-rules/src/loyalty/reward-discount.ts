/*
 * Works out what one reward takes off a cart. The cart is first narrowed to the lines that the
 * reward covers, then the reward's type picks the formula, and the result is rounded to cents once
 * at the end. Prices and quantities pass through `notBelowZero` before they are used, so that a
 * negative line can't turn into a discount.
 */
import { ARITHMETIC_NOISE, notBelowZero, roundPlainCurrency, sumOf } from '../money';
import type { LoyaltyPreviewLine, LoyaltyRewardRule } from './preview-records';

type Lines = readonly LoyaltyPreviewLine[];

const priceOf = (line: LoyaltyPreviewLine) => notBelowZero(line.unitPrice);

/**
 * Free units and combos count whole units, so 1.9 counts as 1, while the value of a line keeps its
 * fraction.
 */
const wholeUnitsOf = (line: LoyaltyPreviewLine) => Math.floor(notBelowZero(line.quantity));

export function loyaltyLines(lines: Lines): Lines {
  return lines.filter((line) => !line.excludedFromLoyalty);
}

/** Not rounded. */
export function valueOfLines(lines: Lines): number {
  return sumOf(lines, (line) => priceOf(line) * notBelowZero(line.quantity));
}

/**
 * Product ids take precedence over category ids, and a reward with neither covers every line that
 * takes part in loyalty.
 */
function linesOfReward({ productIds, categoryIds }: LoyaltyRewardRule, lines: Lines): Lines {
  return loyaltyLines(lines).filter((line) => {
    if (productIds?.length) return productIds.some((id) => id === line.productId);
    return !categoryIds?.length || categoryIds.some((id) => id === line.categoryId);
  });
}

function cheapestFirst(lines: Lines): Lines {
  // Sorts a copy, because `sort` works in place and the cart belongs to the caller.
  return [...lines].sort((a, b) => priceOf(a) - priceOf(b));
}

/** Of every so many units bought and got together, the cheapest ones are those got. */
function freeUnitsValue(reward: LoyaltyRewardRule, lines: Lines): number {
  // At least one unit must be bought, which also keeps the divisor below from being zero.
  const buy = Math.max(1, reward.buyQuantity ?? 1);
  const get = notBelowZero(reward.getQuantity ?? 1);
  const sets = Math.floor(sumOf(lines, wholeUnitsOf) / (buy + get));
  let freeUnits = Math.floor(sets * get);
  // The callback uses up `freeUnits` as it goes, so the lines must be visited cheapest first. With
  // 2 free units over one unit at 6 and five at 10, it takes 6, then 10.
  return sumOf(cheapestFirst(lines), (line) => {
    const units = Math.min(freeUnits, wholeUnitsOf(line));
    freeUnits -= units;
    return units * priceOf(line);
  });
}

function isCompleteCombo({ productIds }: LoyaltyRewardRule, lines: Lines): boolean {
  // Without this check `every` on an empty list would be true and any cart would complete the
  // combo.
  if (!productIds?.length) return false;
  return productIds.every((id) => lines.some((line) => line.productId === id && wholeUnitsOf(line) >= 1));
}

function exactDiscount(reward: LoyaltyRewardRule, lines: Lines): number {
  const amount = valueOfLines(lines);
  const amountOff = notBelowZero(reward.amountOff);
  // Four decimals come before the cents, so 0.12496 ends as 0.13.
  const percentOff = Math.round(((amount * notBelowZero(reward.percentOff)) / 100) * 10_000) / 10_000;
  // This cap applies to the types that call it; FREE_ITEM and FIXED_AMOUNT return without it.
  const capped = (discount: number) => Math.min(discount, notBelowZero(reward.maxDiscountAmount) || Infinity);

  switch (reward.type) {
    case 'FREE_ITEM':
      // One unit of the cheapest line is free, whatever its quantity. The length check matters
      // because `Math.min` of nothing is Infinity.
      return lines.length > 0 ? Math.min(...lines.map(priceOf)) : 0;
    case 'FIXED_AMOUNT':
      return Math.min(amountOff, amount);
    case 'BOGO':
      return capped(freeUnitsValue(reward, lines));
    case 'COMBO':
      // A fixed amount wins over a percentage when the rule has both; the percentage counts when
      // the amount is 0.
      return isCompleteCombo(reward, lines) ? capped(amountOff || percentOff) : 0;
    case 'THRESHOLD':
      // The small allowance lets a cart of 0.7 + 0.1 reach a threshold of 0.8.
      return amount + ARITHMETIC_NOISE < notBelowZero(reward.thresholdAmount) ? 0 : capped(amountOff || percentOff);
    case 'PRODUCT':
    case 'CATEGORY':
    case 'PERCENTAGE_DISCOUNT':
      return capped(percentOff);
    default:
      return 0;
  }
}

/** What the reward takes off the cart by its own terms. */
export function rewardDiscount(reward: LoyaltyRewardRule, cart: Lines): number {
  return roundPlainCurrency(exactDiscount(reward, linesOfReward(reward, cart)));
}
