/*
 * Translates cart lines into the line format that the order payload is built from. Prices come
 * from the same sale rules that compute the ticket's cart lines. Discounts that the order format
 * can't express are turned into fixed amounts on the way, and absent fields are dropped.
 */
import { withoutAbsent } from '@brivel/core/values';
import type { CartLineItem, LineDiscount, RestaurantPosTicket } from '@brivel/records';
import {
  computeCartLineGrossSubtotal,
  computeCartLineSubtotal,
  computeCartLineUnitPrice,
  countedAddonName,
  PENNY_PRICE_LABEL,
  type LegacyOrderLine,
} from '@brivel/sale-rules';

/** An order line knows neither a set price nor the penny rule, so both travel as the amount that they take off. */
function orderLineDiscount(line: CartLineItem): LineDiscount | undefined {
  // A set price of 0 counts as well, hence the comparison with null.
  const hasSetPrice = line.discountedLineTotal != null || line.discountedUnitPrice != null;
  if (!hasSetPrice && line.lineDiscount?.label !== PENNY_PRICE_LABEL) return line.lineDiscount;
  // Two units at 10.00 for a penny each cost 0.02 instead of 20.00, so 19.98 is taken off. The
  // floor of 0 keeps a set price above the regular one from becoming a negative discount.
  return {
    label: line.lineDiscount?.label ?? 'Item discount',
    mode: 'fixed',
    value: Math.max(0, computeCartLineGrossSubtotal(line) - computeCartLineSubtotal(line)),
  };
}

/**
 * A custom line uses product 0 for "no product", which must not reach the order as an id. An
 * add-on is priced for its whole count, 2 × 0.50 = 1.00, with the count put into its name; a
 * missing or zero count is taken as one.
 */
function orderLine(line: CartLineItem): LegacyOrderLine {
  return withoutAbsent<LegacyOrderLine>({
    productId: line.lineType === 'custom' && line.productId === 0 ? null : line.productId,
    marketingOfferCode: line.marketingOfferCode,
    name: line.name,
    unitPrice: computeCartLineUnitPrice(line),
    basePrice: line.basePrice ?? line.unitPrice,
    originalUnitPrice: line.originalUnitPrice,
    qty: line.quantity,
    bundleId: line.bundleId,
    bundleGroupId: line.bundleGroupId,
    bundleSlotId: line.bundleSlotId,
    bundleOptionId: line.bundleOptionId,
    bundleQuotedTotal: line.bundleQuotedTotal,
    lineType: line.lineType,
    allocatedUnitPrice: line.allocatedUnitPrice,
    lineNote: line.lineNote,
    lineDiscount: orderLineDiscount(line),
    cannabisClassification: line.cannabisClassification,
    productCannabisModel: line.productCannabisModel ?? line.productCannabis ?? null,
    addonSelections: (line.addons ?? []).map((addon) => ({
      addonId: addon.addonId,
      name: countedAddonName(addon),
      price: addon.unitPrice * Math.max(1, addon.quantity ?? 1),
    })),
    variantSelections: (line.variants ?? []).map(({ variantId, name, price, groupId, defaultSelected }) => ({
      variantId,
      name,
      price,
      groupId,
      defaultSelected,
    })),
  });
}

/** The cart as order lines. A bundle's children carry its price, so the parent stays behind. */
export function buildLegacyCartLines(ticket: Pick<RestaurantPosTicket, 'cart'>): LegacyOrderLine[] {
  // Filtering keeps the cart's order, and sending the parent too would add a line that its
  // children already stand for.
  return ticket.cart.filter((line) => line.lineType !== 'bundle_parent').map(orderLine);
}
