import { clamp, isFiniteNumber, numberOr } from '@brivel/core/values';
import type { CartDiscount } from '@brivel/records';
import type { CheckoutDraft, TaxInclusiveContext } from '../checkout/totals';
import { notBelowZero, nudgedCents, plainDollars, roundNudgedCurrency } from '../money';

export const TOTAL_INCLUDING_TAX_LABEL = 'Total including tax';

const NO_TAX_CONFIGURATION = 'Tax configuration is unavailable. Reload the cart before setting its total.';
const UNUSABLE_TOTAL = 'Enter a total greater than $0.00 with no more than two decimal places.';
const EMPTY_CART = 'Add items before setting the cart total.';
const BELOW_TIP = 'The total must cover the selected tip and its tax.';
const ABOVE_PRICE = 'The total cannot exceed the cart price including tax.';
const CART_CHANGED = 'Cart or taxes changed. Reapply the total including tax before checkout.';

interface Breakdown {
  netSubtotal: number;
  tip: number;
  tax: number;
  exciseTax: number;
  discount: number;
}

interface Refusal {
  refusal: string;
}

function isUsable({ salesRate, exciseRate, exciseShare, tipRate, fixedTip, taxTip }: TaxInclusiveContext): boolean {
  const numbers = [salesRate, exciseRate, exciseShare, tipRate, fixedTip];
  return typeof taxTip === 'boolean' && numbers.every((number) => isFiniteNumber(number) && number >= 0);
}

/** A saved order's total may already be less a discount: then its parts don't add up to it. */
function isUndiscountedTotal(draft: CheckoutDraft, total: number): boolean {
  const sumOfParts = draft.subtotal + draft.tax + draft.exciseTax + draft.tip;
  return nudgedCents(total) === nudgedCents(draft.total) && nudgedCents(total) === nudgedCents(sumOfParts);
}

function solveForTotal(draft: CheckoutDraft, total: number): Breakdown | Refusal {
  const context = draft.taxInclusiveContext;
  if (!context || !isUsable(context)) return { refusal: NO_TAX_CONFIGURATION };
  if (!Number.isFinite(total) || total <= 0 || Math.abs(total * 100 - nudgedCents(total)) > 0.000001) {
    return { refusal: UNUSABLE_TOTAL };
  }
  if (!Number.isFinite(draft.subtotal) || draft.subtotal <= 0) return { refusal: EMPTY_CART };

  // Solved backwards, three roundings can miss the ticket's own subtotal by a cent either way.
  if (isUndiscountedTotal(draft, total)) {
    return { netSubtotal: draft.subtotal, tip: draft.tip, tax: draft.tax, exciseTax: draft.exciseTax, discount: 0 };
  }

  const { salesRate, exciseRate, exciseShare, tipRate, fixedTip, taxTip } = context;
  const totalPerNetDollar = 1 + tipRate + salesRate * (1 + (taxTip ? tipRate : 0)) + exciseRate * exciseShare;
  const net = (total - fixedTip * (1 + (taxTip ? salesRate : 0))) / totalPerNetDollar;
  if (net < 0) return { refusal: BELOW_TIP };

  const exactTip = net * tipRate + fixedTip;
  const tip = roundNudgedCurrency(exactTip);
  const tax = roundNudgedCurrency((net + (taxTip ? exactTip : 0)) * salesRate);
  const exciseTax = roundNudgedCurrency(net * exciseShare * exciseRate);

  // The net takes what the roundings leave over, so that the parts add up to the typed total exactly.
  const netCents = nudgedCents(total) - nudgedCents(tip) - nudgedCents(tax) - nudgedCents(exciseTax);
  if (netCents < 0 || netCents > nudgedCents(draft.subtotal)) return { refusal: ABOVE_PRICE };
  const netSubtotal = netCents / 100;
  return { netSubtotal, tip, tax, exciseTax, discount: roundNudgedCurrency(draft.subtotal - netSubtotal) };
}

/** Keys are compared as text and travel with stored tickets: the order of the members must not change. */
function basisKey({ subtotal, taxInclusiveContext: context }: CheckoutDraft): string {
  const rates = context && {
    salesRate: context.salesRate,
    exciseRate: context.exciseRate,
    exciseShare: context.exciseShare,
    tipRate: context.tipRate,
    fixedTip: context.fixedTip,
    taxTip: context.taxTip,
  };
  return JSON.stringify([nudgedCents(subtotal), rates]);
}

/** The discount at which the guest pays exactly this total. Throws a sentence for the cashier when there is none. */
export function createTaxInclusiveDiscount(draft: CheckoutDraft, totalIncludingTax: number): CartDiscount {
  const solved = solveForTotal(draft, totalIncludingTax);
  if ('refusal' in solved) throw new Error(solved.refusal);
  return {
    label: `${TOTAL_INCLUDING_TAX_LABEL} ${plainDollars(totalIncludingTax)}`,
    mode: 'fixed',
    value: solved.discount,
    totalIncludingTax,
    taxInclusiveBasisKey: basisKey(draft),
  };
}

/**
 * The draft with the tip and taxes of the typed total, or with `taxInclusiveError` when that total no longer holds.
 * Its `total` is still before the discount; `applyPosDiscountToCheckout` takes that off.
 */
export function prepareTaxInclusiveDraft(draft: CheckoutDraft, discount?: CartDiscount | null): CheckoutDraft {
  if (discount?.totalIncludingTax == null) return draft;

  const unchanged = discount.taxInclusiveBasisKey === basisKey(draft);
  const solved = unchanged ? solveForTotal(draft, discount.totalIncludingTax) : { refusal: CART_CHANGED };
  if ('refusal' in solved) return { ...draft, taxInclusiveDiscountAmount: 0, taxInclusiveError: solved.refusal };

  const { taxInclusiveError: _earlierError, ...cleared } = draft;
  const { tax, exciseTax, tip } = solved;
  return {
    ...cleared,
    tax,
    exciseTax,
    tip,
    total: roundNudgedCurrency(draft.subtotal + tax + exciseTax + tip),
    taxInclusiveNetSubtotal: solved.netSubtotal,
    taxInclusiveDiscountAmount: solved.discount,
  };
}

/** A saved order's amounts in dollars, and the store's rates as fractions. */
export interface SavedOrderAmounts {
  subtotal?: number | null;
  tax?: number | null;
  exciseTax?: number | null;
  tip?: number | null;
  total?: number | null;
  salesRate?: number | null;
  exciseRate?: number | null;
  taxIncluded?: boolean;
  taxTip?: boolean;
}

/** An order doesn't say which lines bore excise, but its excise does. Without any, all of them are taken to. */
function exciseShareOf(subtotal: number, exciseTax: number, exciseRate: number): number {
  if (subtotal === 0 || exciseRate === 0) return 0;
  return exciseTax === 0 ? 1 : clamp(exciseTax / (subtotal * exciseRate), 0, 1);
}

/** A draft on which a saved order's total can be set. The order's tip stays as it is. */
export function buildSavedOrderTaxInclusiveDraft(order: SavedOrderAmounts): CheckoutDraft {
  const subtotal = notBelowZero(order.subtotal);
  const tax = notBelowZero(order.tax);
  const exciseTax = notBelowZero(order.exciseTax);
  const tip = notBelowZero(order.tip);
  const sumOfParts = roundNudgedCurrency(subtotal + tax + exciseTax + tip);
  const exciseRate = order.taxIncluded ? 0 : notBelowZero(order.exciseRate);
  return {
    subtotal,
    tax,
    exciseTax,
    tip,
    total: numberOr(order.total ?? sumOfParts, sumOfParts),
    taxInclusiveContext: {
      salesRate: order.taxIncluded ? 0 : notBelowZero(order.salesRate),
      exciseRate,
      exciseShare: exciseShareOf(subtotal, exciseTax, exciseRate),
      tipRate: 0,
      fixedTip: tip,
      taxTip: order.taxTip !== false,
    },
  };
}
