import { productCannabisRecord } from '@brivel/catalog';
import { isWeighableProduct } from '@brivel/peripherals';
import type { ProductDetail } from '@brivel/records';

export type ScaleProduct = Pick<
  ProductDetail,
  'id' | 'name' | 'soldByWeight' | 'saleUnit' | 'productCannabisModel' | 'productCannabis'
>;

export interface ScaleEligibility {
  readonly eligible: boolean;
  readonly reason: 'not-sold-by-weight' | 'unsupported-sale-unit' | null;
}

/** Whether the product's quantity may follow the scale by itself. */
export function getScaleProductEligibility(product: ScaleProduct | null): ScaleEligibility {
  if (product?.soldByWeight !== true) return { eligible: false, reason: 'not-sold-by-weight' };
  return isWeighableProduct(product)
    ? { eligible: true, reason: null }
    : { eligible: false, reason: 'unsupported-sale-unit' };
}

/** The state takes only whole packages of it, and 3.52 g on the scale are not 3.52 packages. */
export function isSoldInWholePackages(product: ScaleProduct): boolean {
  const isCounted = productCannabisRecord(product)?.rldQuantityMustBeWholeNumber === true;
  return isCounted && !getScaleProductEligibility(product).eligible;
}
