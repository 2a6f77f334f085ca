import { clamp, numberOr, trimmedText } from '@brivel/core/values';
import type { CartDiscount } from '@brivel/records';
import type { CheckoutDraft, TaxInclusiveContext } from '../checkout/totals';
import { roundPlainCurrency } from '../money';
import { prepareTaxInclusiveDraft, TOTAL_INCLUDING_TAX_LABEL } from './tax-inclusive';

/** A draft of which only the subtotal and the total need be known. */
export type DiscountableDraft = Pick<CheckoutDraft, 'subtotal' | 'total'> & Partial<CheckoutDraft>;

export type DiscountedCheckoutDraft = CheckoutDraft & { cartDiscount: number };

export interface DiscountFloorOptions {
  /** No discount takes the subtotal below this. */
  minimumNetSubtotal?: number;
  /** When the floor stops the discount, charge tip and taxes on the floor rather than on the full subtotal. */
  recalculateTaxesWhenFloored?: boolean;
}

const BELOW_FLOOR = 'Each item must cost at least $0.01. Enter a higher total.';

export function discountAmountForSubtotal(
  subtotal: number,
  discount: Pick<CartDiscount, 'mode' | 'value'> | null | undefined,
): number {
  if (!discount || !Number.isFinite(subtotal) || subtotal <= 0) return 0;
  const value = Number.isNaN(discount.value) ? 0 : discount.value;
  if (discount.mode === 'percent') return roundPlainCurrency((subtotal * clamp(value, 0, 100)) / 100);
  return roundPlainCurrency(clamp(value, 0, subtotal));
}

/** Cannabis can't be given away: every line, whatever its quantity, keeps a price of one cent. */
export function cannabisPennySubtotalFloor(lines: readonly { quantity?: unknown; qty?: unknown }[]): number {
  return lines.filter((line) => numberOr(line.quantity ?? line.qty, 0) > 0).length / 100;
}

function amountLeft(amount: number, taken: number): number {
  return roundPlainCurrency(Math.max(0, amount - taken));
}

function totalsOnNet(net: number, context: TaxInclusiveContext) {
  const tip = roundPlainCurrency(net * context.tipRate + context.fixedTip);
  const tax = roundPlainCurrency((net + (context.taxTip ? tip : 0)) * context.salesRate);
  const exciseTax = roundPlainCurrency(net * context.exciseShare * context.exciseRate);
  return { tip, tax, exciseTax, total: roundPlainCurrency(net + tax + exciseTax + tip) };
}

/**
 * Takes the ticket's discount off the total. Tip and taxes stay those of the full subtotal, except under a typed
 * total and under `recalculateTaxesWhenFloored`.
 */
export function applyPosDiscountToCheckout(
  given: DiscountableDraft,
  discount: CartDiscount | null | undefined,
  options: DiscountFloorOptions = {},
): DiscountedCheckoutDraft {
  const draft = { ...given, tax: given.tax ?? 0, exciseTax: given.exciseTax ?? 0, tip: given.tip ?? 0 };
  const floor = clamp(roundPlainCurrency(options.minimumNetSubtotal ?? 0), 0, Math.max(0, draft.subtotal));
  const room = amountLeft(draft.subtotal, floor);

  const prepared = prepareTaxInclusiveDraft(draft, discount);
  const solvedAmount = discount?.totalIncludingTax == null ? undefined : prepared.taxInclusiveDiscountAmount;
  const amount = solvedAmount ?? discountAmountForSubtotal(draft.subtotal, discount);
  // Raised to the floor, the guest would pay another total than the one that was typed.
  if (solvedAmount !== undefined && solvedAmount > room) {
    return { ...draft, cartDiscount: 0, taxInclusiveDiscountAmount: 0, taxInclusiveError: BELOW_FLOOR };
  }
  const cartDiscount = Math.min(amount, room);

  const isPlain = discount && solvedAmount === undefined;
  const floored = options.recalculateTaxesWhenFloored && floor > 0 && isPlain && amount >= room;
  if (!floored) return { ...prepared, cartDiscount, total: amountLeft(prepared.total, cartDiscount) };
  if (!draft.taxInclusiveContext) return { ...draft, cartDiscount, total: amountLeft(draft.total, cartDiscount) };

  const net = amountLeft(draft.subtotal, cartDiscount);
  const totals = totalsOnNet(net, draft.taxInclusiveContext);
  return { ...draft, ...totals, taxInclusiveNetSubtotal: Math.max(floor, net), cartDiscount };
}

/** Saved orders and receipts know a discount on the whole order by these labels. */
export const ORDER_DISCOUNT_LABELS = {
  half: 'Half Order',
  custom_fixed: 'Custom Amount',
  custom_percent: 'Custom Percent',
} as const;
/** The rate follows. */
export const MILITARY_DISCOUNT_LABEL = 'Military discount';

const ORDER_LEVEL_LABELS: readonly string[] = Object.values(ORDER_DISCOUNT_LABELS);
const ORDER_LEVEL_LABEL_STARTS = [TOTAL_INCLUDING_TAX_LABEL, MILITARY_DISCOUNT_LABEL];

/** Whether an item's discount is its share of a discount on the whole order. */
export function isOrderLevelDiscountLabel(label: unknown): boolean {
  const text = trimmedText(label);
  return ORDER_LEVEL_LABELS.includes(text) || ORDER_LEVEL_LABEL_STARTS.some((start) => text.startsWith(start));
}
