import { device } from '@brivel/device';
import { withoutAbsent } from '@brivel/core/values';
import type { CartLineItem, MarketingOffer } from '@brivel/records';
import { computeCartLineUnitPrice } from '@brivel/sale-rules';
import { marketingOfferLineEligible, marketingOfferLinePrice, type OfferLine } from '../offers/line-price';
import { hasAddonRule, isVariantFree, marketingOfferTermsForProduct } from '../offers/offer-terms';

const ONE_UNIT_ONLY = 'This email special permits one offered unit per ticket.';

export function nativeOfferLine(line: CartLineItem): OfferLine {
  return {
    productId: line.productId,
    quantity: line.quantity,
    basePrice: line.basePrice ?? line.unitPrice,
    unitPrice: computeCartLineUnitPrice(line),
    variants: line.variants ?? [],
    addons: (line.addons ?? []).map(({ addonId, unitPrice }) => ({ addonId, price: unitPrice })),
    marketingOfferCode: line.marketingOfferCode,
    discounted: line.lineDiscount != null || line.discountedLineTotal != null || line.discountedUnitPrice != null,
    bundle: Boolean(line.bundleId),
  };
}

/** Refuses a one-unit offer that a line other than `lineId` already carries. */
export function assertOfferUnused(cart: readonly CartLineItem[], offer: MarketingOffer, lineId?: string | null): void {
  if (offer.terms?.quantityEach) return;
  if (cart.some((line) => line.lineId !== lineId && line.marketingOfferCode === offer.code)) {
    throw new Error(ONE_UNIT_ONLY);
  }
}

/** The units that the offer covers. Free options are set to 0, so that the cart's own arithmetic gives the price. */
function offeredLine(line: CartLineItem, offer: MarketingOffer): CartLineItem {
  const terms = marketingOfferTermsForProduct(offer.terms, line.productId);
  const { basePrice, quantity } = marketingOfferLinePrice(nativeOfferLine(line), offer);
  // What "no cheese" takes off beyond the offer's price would come off the guest's other items.
  const optionPrice = (price: number, isFree: boolean) => (isFree ? 0 : Math.max(price, 0 - basePrice));
  return withoutAbsent<CartLineItem>({
    ...line,
    marketingOfferCode: offer.code,
    marketingOfferQuantityEach: terms?.quantityEach ?? false,
    marketingOfferTerms: terms,
    basePrice,
    unitPrice: basePrice,
    quantity,
    priceTier: null,
    priceTierId: null,
    addons: line.addons?.map((addon) => ({
      ...addon,
      unitPrice: optionPrice(addon.unitPrice, hasAddonRule(terms, addon.addonId, 'INCLUDED')),
    })),
    variants: line.variants?.map((variant) => ({
      ...variant,
      price: optionPrice(variant.price, isVariantFree(terms, variant)),
    })),
  });
}

/** Prices one line. Units that the offer doesn't cover move to a line just before it; other lines stay identical. */
export function applyEmailOfferToNativeLine(
  cart: readonly CartLineItem[],
  lineId: string,
  offer: MarketingOffer,
): CartLineItem[] {
  const chosen = cart.find((line) => line.lineId === lineId);
  if (!chosen || !marketingOfferLineEligible(nativeOfferLine(chosen), offer)) {
    throw new Error('This line is not eligible for the email special.');
  }
  assertOfferUnused(cart, offer, lineId);

  const offered = offeredLine(chosen, offer);
  const uncovered = chosen.quantity - offered.quantity;
  if (uncovered === 0) return cart.map((line) => (line === chosen ? offered : line));

  // The offer covered every unit when this line was priced, and no longer does. The regular price is gone from the
  // line, so the units split off would keep the offer's.
  if (chosen.marketingOfferCode) throw new Error(ONE_UNIT_ONLY);
  const regular = { ...chosen, lineId: `${lineId}_regular_${device.clock.now()}`, quantity: uncovered };
  return cart.flatMap((line) => (line === chosen ? [regular, offered] : line));
}

/** Keeps an edited line under the offer that it carried before, without asking the service. */
export function repriceEmailOfferNativeEdit(
  line: CartLineItem,
  previous: CartLineItem | null | undefined,
): CartLineItem {
  if (!previous?.marketingOfferCode) return line;
  const offer: MarketingOffer = {
    code: previous.marketingOfferCode,
    customerId: 0,
    productId: previous.productId,
    productName: previous.name,
    price: previous.basePrice ?? previous.unitPrice,
    expiresAt: 0,
    remainingUses: 1,
    terms: previous.marketingOfferTerms,
  };
  if (!marketingOfferLineEligible(nativeOfferLine(line), offer)) {
    throw new Error('Choose eligible options for this offer, or remove the offered item.');
  }
  return offeredLine({ ...line, quantity: previous.marketingOfferQuantityEach ? line.quantity : 1 }, offer);
}
