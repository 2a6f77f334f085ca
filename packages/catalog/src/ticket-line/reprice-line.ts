import { productPriceTierId } from '@brivel/api';
import { statedNumber } from '@brivel/core/values';
import type { CannabisSaleMode, CartLineItem, PriceTier, ProductDetail } from '@brivel/records';
import { isAutomaticallyPriced, restoreAutomaticVolumePrice, weightTierForQuantity } from '@brivel/sale-rules';
import { embeddedProductPriceTier } from '../price-tiers/product-tier';

export interface LineQuantityChange {
  readonly line: CartLineItem;
  readonly product?: ProductDetail | null;
  readonly quantity: number;
  readonly mode: CannabisSaleMode;
  readonly priceTier?: PriceTier | null;
}

/** The line at the rate of the weight step that `quantity` reaches. Apply the automatic deals again afterwards. */
export function repriceCannabisLineForQuantity(change: LineQuantityChange): CartLineItem {
  const { line, product, quantity, mode } = change;
  const weighed = {
    quantity,
    priceTierId: product ? productPriceTierId(product) : (line.priceTierId ?? null),
    priceTier: change.priceTier ?? line.priceTier ?? embeddedProductPriceTier(product),
    saleUnit: product?.saleUnit ?? line.saleUnit ?? null,
  };
  const step = weightTierForQuantity(weighed.priceTier, quantity, weighed.saleUnit);
  if (!step) return { ...line, ...weighed };

  const medicalUnitPrice = statedNumber(product?.medicalPrice ?? line.medicalUnitPrice);
  const price = mode === 'MEDICAL' ? (medicalUnitPrice ?? step.unitPrice) : step.unitPrice;
  // A deal remembers the price that it replaced, and would bring the old step's price back when it lifts.
  const plain = isAutomaticallyPriced(line) ? restoreAutomaticVolumePrice(line) : line;
  return {
    ...plain,
    ...weighed,
    unitPrice: price,
    basePrice: price,
    adultUseUnitPrice: step.unitPrice,
    medicalUnitPrice,
  };
}
