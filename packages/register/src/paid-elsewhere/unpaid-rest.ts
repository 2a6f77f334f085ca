import { asRecord, numberOr, statedNumber, type UnknownRecord } from '@brivel/core/values';
import { dollarText } from '@brivel/payments';
import type { BootstrapSnapshot, RestaurantPosTicket } from '@brivel/records';
import {
  isSameTotal,
  pickSavedOrderLines,
  plainCents,
  plainCentsOf,
  productIdOf,
  productNameOf,
  withoutNoise,
} from '@brivel/sale-rules';
import { totalsOf } from '../sale-terms/ticket-totals';

/** By product, whose options and notes may have been changed under Orders. An amount from the keypad has only its price. */
function goodsOf(lines: readonly object[]) {
  const goods = new Map<unknown, { readonly name: string; readonly quantity: number }>();
  for (const line of lines.map(asRecord)) {
    const productId = productIdOf(line);
    const price = numberOr(line.basePrice ?? line.unitPrice, 0);
    const name = productId === null ? `${productNameOf(line)} ${dollarText(price)}` : productNameOf(line);
    const key = productId ?? name;
    goods.set(key, { name, quantity: (goods.get(key)?.quantity ?? 0) + numberOr(line.quantity, 1) });
  }
  return goods;
}

function missingAmount(snapshot: BootstrapSnapshot | null, ticket: RestaurantPosTicket, order: UnknownRecord): string {
  const { total, tip } = totalsOf(snapshot, ticket);
  const paid = statedNumber(order.totalAmount);
  // Another tip isn't goods.
  const [cents, paidCents] = [plainCents(total - tip), plainCentsOf(paid) - plainCentsOf(order.tips)];
  if (paid === null || cents <= paidCents || isSameTotal(cents, paidCents)) return '';
  // A tip that was added once the order was paid isn't in its total.
  if (isSameTotal(plainCents(total), plainCentsOf(paid))) return '';
  const [rungUp, settled] = [dollarText(cents / 100), dollarText(paidCents / 100)];
  return ` Without tips, the cart came to ${rungUp} and the order to ${settled}: ring up what the order lacks.`;
}

/** What was rung up since the payment is on no order, and leaves with the cart. */
export function unpaidRest(
  snapshot: BootstrapSnapshot | null,
  ticket: RestaurantPosTicket,
  order: UnknownRecord,
): string {
  const paid = goodsOf(pickSavedOrderLines(order));
  if (paid.size === 0) return missingAmount(snapshot, ticket, order);
  const rungUp = goodsOf(ticket.cart.filter(({ lineType }) => lineType !== 'bundle_parent'));
  const missing = [...rungUp].flatMap(([key, { name, quantity }]) => {
    const units = withoutNoise(quantity - (paid.get(key)?.quantity ?? 0));
    // Of a scale's four decimals, a service may keep three.
    return units >= 0.005 ? [units === 1 ? name : `${units} × ${name}`] : [];
  });
  return missing.length > 0
    ? ` The order lacks ${missing.join(', ')}: ring ${missing.length > 1 ? 'them' : 'it'} up.`
    : '';
}
