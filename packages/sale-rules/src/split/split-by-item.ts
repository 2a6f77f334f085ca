import { clamp } from '@brivel/core/values';
import type { CartLineItem } from '@brivel/records';
import { computeCartLineSubtotal } from '../cart/line-pricing';
import { ARITHMETIC_NOISE, plainCents, roundLineCurrency, sumOf } from '../money';

/** One check of an order that is split by item. */
export interface SplitSuborder {
  /** A line may hold a part of an order line's quantity. */
  itemList: CartLineItem[];
  subtotal: number;
  taxAmount: number;
  exciseTaxAmount: number;
  tipAmount: number;
  discountAmount: number;
  totalAmount: number;
  paid: boolean;
}

/** The amounts of the whole order, which its checks share. */
export interface SplitContext {
  orderSubtotal?: number;
  orderTax?: number;
  orderExciseTax?: number;
  orderTips?: number;
  orderDiscount?: number;
  skipSalesTax?: boolean;
  /** These two count only when the order's subtotal isn't known. */
  exciseTaxableSubtotal?: number;
  exciseTaxRate?: number;
}

type CheckShares = Pick<SplitSuborder, 'taxAmount' | 'exciseTaxAmount' | 'tipAmount' | 'discountAmount'>;

function sharesOf(subtotal: number, taxRate: number, context: SplitContext): CheckShares {
  const { orderSubtotal = 0, exciseTaxRate = 0, exciseTaxableSubtotal = 0, skipSalesTax } = context;
  if (orderSubtotal > 0) {
    const share = clamp(subtotal / orderSubtotal, 0, 1);
    const shareOf = (orderAmount = 0) => roundLineCurrency(orderAmount * share);
    return {
      taxAmount: skipSalesTax ? 0 : shareOf(context.orderTax),
      exciseTaxAmount: shareOf(context.orderExciseTax),
      tipAmount: shareOf(context.orderTips),
      discountAmount: shareOf(context.orderDiscount),
    };
  }
  return {
    taxAmount: skipSalesTax ? 0 : roundLineCurrency(subtotal * taxRate),
    exciseTaxAmount: exciseTaxRate > 0 ? roundLineCurrency(exciseTaxableSubtotal * exciseTaxRate) : 0,
    tipAmount: 0,
    discountAmount: 0,
  };
}

/** Like the order itself, no check costs less than nothing: a discount may be worth more than the goods. */
function checkTotal(subtotal: number, { taxAmount, exciseTaxAmount, tipAmount, discountAmount }: CheckShares): number {
  return Math.max(0, roundLineCurrency(subtotal + taxAmount + exciseTaxAmount + tipAmount - discountAmount));
}

export function computeSplitItemSuborder(
  itemList: CartLineItem[],
  taxRate: number,
  context: SplitContext = {},
): Omit<SplitSuborder, 'paid'> {
  const subtotal = roundLineCurrency(sumOf(itemList, computeCartLineSubtotal));
  const shares = sharesOf(subtotal, taxRate, context);
  return { itemList, subtotal, ...shares, totalAmount: checkTotal(subtotal, shares) };
}

type Share = keyof CheckShares;

/** What a cent more of this share does to a check's total. */
const effectOf = (share: Share): number => (share === 'discountAmount' ? -1 : 1);

/** As many of the cents as leave both the share and the check's total at 0 or more. */
function centsCarried(check: SplitSuborder, share: Share, cents: number): number {
  const inShare = cents < 0 ? plainCents(check[share]) : Infinity;
  const inTotal = cents * effectOf(share) < 0 ? plainCents(check.totalAmount) : Infinity;
  return Math.sign(cents) * clamp(Math.min(inShare, inTotal), 0, Math.abs(cents));
}

/** From the last open check backwards. More than all of them can carry is no matter of rounding, and changes none. */
function withLeftover<Check extends SplitSuborder>(checks: Check[], share: Share, cents: number): Check[] {
  let left = cents;
  const settled = [...checks].reverse().map((check) => {
    const carried = check.paid || check.itemList.length === 0 ? 0 : centsCarried(check, share, left);
    if (carried === 0) return check;
    left -= carried;
    const changed = { ...check, [share]: roundLineCurrency(check[share] + carried / 100) };
    return { ...changed, totalAmount: checkTotal(check.subtotal, changed) };
  });
  return left === 0 ? settled.reverse() : checks;
}

function withRoundingLeftovers<Check extends SplitSuborder>(checks: Check[], context: SplitContext): Check[] {
  const leftover = (share: Share, orderAmount: number | undefined) => {
    const dealtOut = roundLineCurrency(sumOf(checks, (check) => check[share]));
    return { share, cents: orderAmount == null ? 0 : plainCents(roundLineCurrency(orderAmount - dealtOut)) };
  };
  const leftovers = [
    leftover('taxAmount', context.orderTax),
    leftover('exciseTaxAmount', context.orderExciseTax),
    // On an order without a tip, what guests tipped on their own checks is no leftover.
    leftover('tipAmount', context.orderTips === 0 ? undefined : context.orderTips),
    leftover('discountAmount', context.orderDiscount),
  ];
  // What raises a total comes first: it makes room for what lowers one.
  const raising = leftovers.filter(({ share, cents }) => cents * effectOf(share) > 0);
  const lowering = leftovers.filter(({ share, cents }) => cents * effectOf(share) < 0);
  return [...raising, ...lowering].reduce((settled, { share, cents }) => withLeftover(settled, share, cents), checks);
}

/**
 * Works out every open check again. Once all of the order's items are on a check, the cents that rounding left over
 * go to the last open one that can carry them, so that the checks add up to the order.
 */
export function computeAllSuborders<Check extends SplitSuborder>(
  suborders: readonly Check[],
  taxRate: number,
  context: SplitContext = {},
): Check[] {
  const checks = suborders.map((check) =>
    check.paid ? check : { ...check, ...computeSplitItemSuborder(check.itemList, taxRate, context) },
  );
  const dealtOut = sumOf(checks, (check) => check.subtotal);
  if (context.orderSubtotal == null || plainCents(dealtOut) !== plainCents(context.orderSubtotal)) return checks;
  return withRoundingLeftovers(checks, context);
}

export function computeGrandTotal(suborders: readonly Pick<SplitSuborder, 'totalAmount'>[]): number {
  return roundLineCurrency(sumOf(suborders, (check) => check.totalAmount));
}

/** No caller in the app. */
export function allSubOrdersPaid(suborders: readonly Pick<SplitSuborder, 'paid'>[]): boolean {
  return suborders.length > 0 && suborders.every((check) => check.paid);
}

export interface SplitQuantityCheck {
  valid: boolean;
  /** By product id: the units that the checks hold beyond what was ordered. */
  excess: Map<number, number>;
}

export function validateSplitItemQuantities(
  suborders: readonly Pick<SplitSuborder, 'itemList'>[],
  orderedQuantities: ReadonlyMap<number, number>,
): SplitQuantityCheck {
  const onChecks = new Map<number, number>();
  for (const { productId, quantity } of suborders.flatMap((check) => check.itemList)) {
    onChecks.set(productId, (onChecks.get(productId) ?? 0) + quantity);
  }

  const excess = new Map<number, number>();
  for (const [productId, quantity] of onChecks) {
    const over = quantity - (orderedQuantities.get(productId) ?? 0);
    // Keypad lines all have the id 0, so their sum says nothing.
    if (productId > 0 && over > ARITHMETIC_NOISE) excess.set(productId, over);
  }
  return { valid: excess.size === 0, excess };
}
