import type { CartLineItem } from '@brivel/records';
import { ARITHMETIC_NOISE, plainCents, sumOf } from '../money';
import type { SplitCheck } from './check-payload';
import { withOddCents } from './odd-cents';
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

/**
 * "3 for $10" on three checks is 3.33 three times, and "12 for $20" on twelve is 20.04. The last open checks bear the
 * odd cents.
 */
function withOddCentsBorne(checks: readonly SplitCheck[], cents: number): SplitCheck[] {
  let left = cents;
  const borne = [...checks].reverse().map((check) => {
    if (check.paid) return check;
    const settled = withOddCents(check.itemList, left);
    left = settled.left;
    return { ...check, itemList: settled.lines };
  });
  return borne.reverse();
}

/** The service saves the parts of a line in hundredths of a unit, and each may lose half of one. */
const MOST_LOST_UNITS = 0.005 + ARITHMETIC_NOISE;

/** Works out the open checks. Once every unit of the order is on a check, they add up to the order. */
export function computeOrderChecks(drafts: readonly SplitCheck[], order: SplitOrder): SplitCheck[] {
  const context = buildSplitCalculationContext(order);
  const checks = computeAllSuborders(drafts, context.taxRate, context);
  const placed = checks.flatMap((check) => check.itemList);
  const unplacedUnits = unitsOf(linesOfOrder(order).map(orderLineToCartLine)) - unitsOf(placed);
  const oddCents = plainCents(context.orderSubtotal) - plainCents(sumOf(checks, (check) => check.subtotal));
  if (oddCents === 0 || Math.abs(unplacedUnits) > MOST_LOST_UNITS * placed.length) return checks;
  return computeAllSuborders(withOddCentsBorne(checks, oddCents), context.taxRate, context);
}
