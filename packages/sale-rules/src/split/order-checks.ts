import type { CartLineItem } from '@brivel/records';
import { computeCartLineSubtotal } from '../cart/line-pricing';
import { ARITHMETIC_NOISE, plainCents, sumOf } from '../money';
import type { SplitCheck } from './check-payload';
import { computeAllSuborders } from './split-by-item';
import { buildSplitCalculationContext, linesOfOrder, orderLineToCartLine, type SplitOrder } from './split-lines';

const unitsOf = (lines: readonly CartLineItem[]) => sumOf(lines, (line) => line.quantity);

/** By product id. Keypad lines have none, and are left out. */
export function orderedQuantities(order: SplitOrder): Map<number, number> {
  const quantities = new Map<number, number>();
  for (const { productId, quantity } of linesOfOrder(order).map(orderLineToCartLine)) {
    if (productId > 0) quantities.set(productId, (quantities.get(productId) ?? 0) + quantity);
  }
  return quantities;
}

/** "3 for $10" on three checks is 3.33 three times. The last open line with such a price takes the missing cent. */
function withOddCents(checks: SplitCheck[], cents: number): SplitCheck[] {
  const openLines = checks.flatMap((check) => (check.paid ? [] : check.itemList));
  const carrier = openLines.filter((line) => line.discountedUnitPrice != null).pop();
  const subtotal = carrier ? computeCartLineSubtotal(carrier) + cents / 100 : 0;
  if (!carrier || subtotal <= 0) return checks;
  const repriced = { ...carrier, discountedUnitPrice: subtotal / carrier.quantity };
  return checks.map((check) => ({
    ...check,
    itemList: check.itemList.map((line) => (line === carrier ? repriced : line)),
  }));
}

/** Works out the open checks. Once every unit of the order is on a check, they add up to the order. */
export function computeOrderChecks(drafts: readonly SplitCheck[], order: SplitOrder): SplitCheck[] {
  const context = buildSplitCalculationContext(order);
  const checks = computeAllSuborders(drafts, context.taxRate, context);
  const placed = checks.flatMap((check) => check.itemList);
  const unplacedUnits = unitsOf(linesOfOrder(order).map(orderLineToCartLine)) - unitsOf(placed);
  const oddCents = plainCents(context.orderSubtotal) - plainCents(sumOf(checks, (check) => check.subtotal));
  // Rounding loses less than a cent a line. More than that is a price that changed after a check was paid.
  const isRounding = Math.abs(unplacedUnits) <= ARITHMETIC_NOISE && Math.abs(oddCents) <= placed.length;
  if (oddCents === 0 || !isRounding) return checks;
  return computeAllSuborders(withOddCents(checks, oddCents), context.taxRate, context);
}
