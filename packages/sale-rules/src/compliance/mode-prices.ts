import type { CannabisSaleMode, CartLineItem } from '@brivel/records';
import { isAutomaticallyPriced, restoreAutomaticVolumePrice } from '../deals';
import { cannabisRecordOf } from './ticket-facts';

function pricedForMode(line: CartLineItem, mode: CannabisSaleMode): CartLineItem {
  const price = mode === 'MEDICAL' ? line.medicalUnitPrice : line.adultUseUnitPrice;
  if (line.marketingOfferCode || !cannabisRecordOf(line) || price == null) return line;

  // A deal remembers the price that it replaced, and would bring the other mode's price back when it lifts.
  const plain = isAutomaticallyPriced(line) ? restoreAutomaticVolumePrice(line) : line;
  return plain.unitPrice === price && plain.basePrice === price
    ? plain
    : { ...plain, unitPrice: price, basePrice: price };
}

/** The cart at the mode's prices. Repriced lines leave their automatic deals, so apply those again afterwards. */
export function repriceCannabisCart(cart: CartLineItem[], mode: CannabisSaleMode): CartLineItem[] {
  const repriced = cart.map((line) => pricedForMode(line, mode));
  return repriced.every((line, index) => line === cart[index]) ? cart : repriced;
}
