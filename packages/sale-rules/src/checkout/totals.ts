import { calculateCartLinePricing, computeCartLineSubtotal } from '../cart/line-pricing';
import type { LinePricingInput, PricedCartLine } from '../cart/line-pricing';
import { roundLineCurrency, sumOf } from '../money';

/** What it takes to work out tip and taxes again from another net subtotal. Rates are fractions. */
export interface TaxInclusiveContext {
  salesRate: number;
  exciseRate: number;
  /** The part of the subtotal that bears excise. */
  exciseShare: number;
  tipRate: number;
  fixedTip: number;
  /** Sales tax is charged on the tip too. */
  taxTip: boolean;
}

/** The totals of a ticket, in dollars. */
export interface CheckoutDraft {
  /** After line discounts, before the ticket's own. */
  subtotal: number;
  tax: number;
  exciseTax: number;
  tip: number;
  total: number;
  taxExempt?: boolean;
  taxInclusiveContext?: TaxInclusiveContext;
  /** What the ticket's discount took off `total`. */
  cartDiscount?: number;
  loyaltyDiscount?: number;
  promoDiscount?: number;
  taxInclusiveNetSubtotal?: number;
  taxInclusiveDiscountAmount?: number;
  /** Why the total that the cashier typed no longer holds. Nothing may be saved or charged while it is set. */
  taxInclusiveError?: string;
}

/** Takes the place of the tip percentage. */
export type TipOption = { mode: 'none' } | { mode: 'fixed'; dollars: number };

interface TotalsOptions {
  tip?: TipOption;
  skipSalesTax?: boolean;
  taxExempt?: boolean;
  /** "subtotal_plus_tip" taxes the tip too. */
  salesTaxMode?: string;
  exciseTaxableSubtotal?: number;
}

export interface CheckoutTotalsInput extends TotalsOptions {
  subtotal: number;
  salesTaxRate: number;
  tipPercent: number;
  exciseRate?: number;
}

export interface CartDraftOptions extends TotalsOptions {
  exciseTaxRate?: number;
}

export interface OrderLinesDraftOptions extends TotalsOptions {
  applyExcise?: boolean;
  exciseRate?: number;
}

function tipAmount(subtotal: number, { tip, tipPercent }: CheckoutTotalsInput): number {
  if (tip?.mode === 'none') return 0;
  return roundLineCurrency(tip?.mode === 'fixed' ? Math.max(0, tip.dollars) : (subtotal * tipPercent) / 100);
}

export function calculateCheckoutTotals(input: CheckoutTotalsInput): CheckoutDraft {
  const subtotal = roundLineCurrency(input.subtotal);
  const tip = tipAmount(subtotal, input);

  const salesRate = input.skipSalesTax === true || input.taxExempt === true ? 0 : input.salesTaxRate;
  const taxTip = input.salesTaxMode === 'subtotal_plus_tip';
  const tax = roundLineCurrency((subtotal + (taxTip ? tip : 0)) * salesRate);

  // Excise is owed even on a sale that is exempt from sales tax.
  const exciseRate = input.exciseRate ?? 0;
  const exciseTaxable = input.exciseTaxableSubtotal ?? 0;
  const exciseTax = exciseRate > 0 ? roundLineCurrency(exciseTaxable * exciseRate) : 0;

  return {
    subtotal,
    tax,
    exciseTax,
    tip,
    total: roundLineCurrency(subtotal + tax + exciseTax + tip),
    ...(typeof input.taxExempt === 'boolean' && { taxExempt: input.taxExempt }),
    taxInclusiveContext: {
      salesRate,
      exciseRate,
      exciseShare: subtotal > 0 ? exciseTaxable / subtotal : 0,
      tipRate: input.tip ? 0 : input.tipPercent / 100,
      fixedTip: input.tip?.mode === 'fixed' ? tip : 0,
      taxTip,
    },
  };
}

/** The totals of a register's cart. */
export function calculateCheckoutDraft(
  cart: readonly PricedCartLine[],
  salesTaxRate: number,
  tipPercent: number,
  { exciseTaxRate, ...options }: CartDraftOptions = {},
): CheckoutDraft {
  const subtotal = sumOf(cart, computeCartLineSubtotal);
  return calculateCheckoutTotals({ ...options, subtotal, salesTaxRate, tipPercent, exciseRate: exciseTaxRate });
}

/**
 * The totals of order lines. Where excise applies, all of them bear it unless the options say otherwise.
 * No caller in the app.
 */
export function computeCheckoutDraft(
  lines: readonly LinePricingInput[],
  salesTaxRate: number,
  tipPercent: number,
  { applyExcise, ...options }: OrderLinesDraftOptions = {},
): CheckoutDraft {
  const subtotal = roundLineCurrency(sumOf(lines, (line) => calculateCartLinePricing(line).net));
  return calculateCheckoutTotals({
    ...options,
    subtotal,
    salesTaxRate,
    tipPercent,
    exciseRate: applyExcise ? options.exciseRate : 0,
    exciseTaxableSubtotal: options.exciseTaxableSubtotal ?? subtotal,
  });
}
