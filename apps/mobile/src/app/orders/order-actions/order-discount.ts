import { isFiniteNumber, statedNumber } from '@brivel/core/values';
import type { CartDiscount, LineDiscount, SavedOrderLine } from '@brivel/records';
import {
  allocateCurrencyByWeight,
  applyPosDiscountToCheckout,
  buildSavedOrderTaxInclusiveDraft,
  discountAmountForSubtotal,
  roundCurrency,
  savedOrderDiscountTaxRates,
  savedOrderItemUnitPrice,
  type CheckoutDraft,
} from '@brivel/sale-rules';
import type { OrderFacts } from './order-facts';
import type { OrderState } from './order-state';

/** Cannabis may not be given away. */
export const minimumLineAmount = (cannabis: boolean): number => (cannabis ? 0.01 : 0);

/** The sheet and the action share it, so that a total chosen there comes out the same here. */
export function orderDiscountDraft(facts: OrderFacts, { taxRates, guest }: OrderState): CheckoutDraft {
  const { order, tip, cannabis, pricesIncludeTax } = facts;
  const rates = savedOrderDiscountTaxRates({
    ...(taxRates ?? { salesRate: 0, exciseRate: 0 }),
    taxIncluded: pricesIncludeTax,
    taxExempt: order.taxExempt === true,
    medicalGuest: guest.medical,
    cannabis,
  });
  const { subTotal: subtotal, tax, exciseTax, totalAmount: total } = order;
  const draft = buildSavedOrderTaxInclusiveDraft({ subtotal, tax, exciseTax, tip, total, taxTip: false, ...rates });
  // Without its context no total including tax can be set. Worked out untaxed, the guest would be charged more than it.
  return taxRates ? draft : { ...draft, taxInclusiveContext: undefined };
}

/** What the lines must come to under the discount. */
export function targetMerchandiseTotal(draft: CheckoutDraft, subtotal: number, discount: CartDiscount): number {
  let target: number | null | undefined;
  if (discount.totalIncludingTax == null) {
    target = roundCurrency(subtotal - discountAmountForSubtotal(subtotal, discount));
  } else {
    const { taxInclusiveError, taxInclusiveNetSubtotal } = applyPosDiscountToCheckout(draft, discount);
    if (taxInclusiveError) throw new Error(taxInclusiveError);
    target = taxInclusiveNetSubtotal;
  }
  if (!isFiniteNumber(target) || target <= 0) {
    throw new Error('Could not calculate a merchandise total for that amount.');
  }
  return target;
}

/** A saved order has no discount of its own, so each line takes its share: 27.01 over 10.00 and 20.01 is 9.00 and 18.01. */
export function spreadOverLines(
  lines: readonly SavedOrderLine[],
  { target, label, cannabis }: { readonly target: number; readonly label: string; readonly cannabis: boolean },
): { line: SavedOrderLine; discount: LineDiscount | null }[] {
  const netPrice = (line: SavedOrderLine) =>
    statedNumber(line.priceAfterCoupon ?? line.discountedPrice) ?? savedOrderItemUnitPrice(line);
  const shares = allocateCurrencyByWeight(
    lines.map((line) => roundCurrency(netPrice(line) * line.quantity)),
    target,
    lines.map(({ quantity }) => (quantity > 0 ? minimumLineAmount(cannabis) : 0)),
  );
  return lines.map((line, place) => {
    const share = line.quantity > 0 ? roundCurrency((shares[place] ?? 0) / line.quantity) : 0;
    // One cent over three units rounds to nothing each.
    const net = line.quantity > 0 ? Math.max(share, minimumLineAmount(cannabis)) : 0;
    const value = roundCurrency(Math.max(0, savedOrderItemUnitPrice(line) - net));
    return { line, discount: value > 0 ? { label, mode: 'fixed', value, perUnit: true } : null };
  });
}
