import { clamp, numberOr, statedNumber } from '@brivel/core/values';
import type { PriceTier, ProductDetail, SavedOrderLine } from '@brivel/records';
import {
  buildSavedOrderItemDiscountUpdate,
  capSavedOrderItemDiscountToPennyFloor,
  mapSavedOrderItem,
  savedOrderItemCurrentDiscount,
  weightTierForQuantity,
  type SavedLineUpdate,
} from '@brivel/sale-rules';

export interface CannabisQuantityChange {
  readonly item: SavedOrderLine;
  readonly product: Pick<ProductDetail, 'basePrice' | 'discountPercentage' | 'medicalPrice' | 'saleUnit'>;
  readonly priceTier?: PriceTier | null;
  readonly quantity: number;
  readonly medical: boolean;
}

/** A smaller weight may fall into a dearer tier, so the line is priced anew. It keeps its discount. */
export function buildSavedCannabisQuantityUpdate(change: CannabisQuantityChange): SavedLineUpdate {
  const { item, product, priceTier, quantity, medical } = change;
  const tier = weightTierForQuantity(priceTier, quantity, product.saleUnit ?? undefined);
  const unitPrice = tier?.unitPrice ?? statedNumber(product.basePrice);
  if (unitPrice === null || unitPrice < 0) {
    throw new Error('The product price could not be recalculated for this quantity.');
  }
  const percentOff = clamp(numberOr(product.discountPercentage, 0), 0, 100);
  const medicalPrice = medical ? statedNumber(product.medicalPrice) : null;
  const basePrice = medicalPrice ?? unitPrice * (1 - percentOff / 100);
  const line = mapSavedOrderItem({ ...item, basePrice, quantity });
  const discount = capSavedOrderItemDiscountToPennyFloor(line, savedOrderItemCurrentDiscount(item));
  return buildSavedOrderItemDiscountUpdate(line, discount);
}
