// No caller in the app.
import { numberOr, trimmedText } from '@brivel/core/values';
import { isCannabisBusiness } from '../order-types/business-types';
import { weightTierSteps, type PriceTierRecord } from './weight-tiers';

export interface MenuBoardProduct {
  basePrice?: number | null;
  cardPrice?: number | null;
  priceTiers?: readonly PriceTierRecord[] | null;
}

/** A dispensary's imported products have no price at first, and stay off the board until they get one. */
export function isMenuBoardProductEligible(
  product: MenuBoardProduct,
  businessType: string | null | undefined,
): boolean {
  if (!isCannabisBusiness(businessType)) return true;
  if (numberOr(product.basePrice, 0) > 0 || numberOr(product.cardPrice, 0) > 0) return true;
  return (product.priceTiers ?? []).some((tier) => weightTierSteps(tier).length > 0);
}

export function filterMenuBoardProductsForBusiness<Product extends MenuBoardProduct>(
  products: readonly Product[],
  businessType: string | null | undefined,
): Product[] {
  return products.filter((product) => isMenuBoardProductEligible(product, businessType));
}

/** Naming no location admits every one. */
export function isMenuBoardLocationEligible(location: unknown, locationToTest: unknown): boolean {
  const wanted = trimmedText(location);
  return wanted === '' || wanted === trimmedText(locationToTest);
}
