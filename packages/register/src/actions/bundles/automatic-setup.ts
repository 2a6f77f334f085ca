import { isRldCannabisRecord, isRldPlaceholderName, normalizeCannabisComplianceProfile } from '@brivel/cannabis';
import {
  cannabisDraftFromModel,
  cannabisDraftIsComplete,
  mobileGroupChildren,
  productCannabisRecord,
} from '@brivel/catalog';
import { numberOr, trimmedText } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';

export const hasPrice = (product: ProductDetail): boolean => numberOr(product.basePrice, 0) > 0;

export function hasRealName(product: ProductDetail): boolean {
  const name = trimmedText(product.name);
  return name !== '' && !isRldPlaceholderName(name);
}

export function automaticBundleCannabisSetupNeeds(
  product: ProductDetail,
  hasStrainTag: boolean,
): { needsTag: boolean; needsDetails: boolean } {
  const record = productCannabisRecord(product);
  if (!record) return { needsTag: false, needsDetails: false };
  const hasRegulatorProfile =
    isRldCannabisRecord(record) &&
    normalizeCannabisComplianceProfile({ productId: product.id, productCannabisModel: record }) !== null;
  const hasDetails = cannabisDraftIsComplete(cannabisDraftFromModel(record), record);
  return { needsTag: !hasStrainTag, needsDetails: !hasDetails && !hasRegulatorProfile };
}

function hasOptions({ productVariantGroups, productAddOnList }: ProductDetail): boolean {
  return Boolean(
    productVariantGroups?.some((group) => group.active !== false && mobileGroupChildren(group).length > 0) ||
    productAddOnList?.some((addOn) => addOn.active !== false),
  );
}

/** Whether the cashier must see the product's own sheet before it can join an automatic bundle. */
export function automaticBundleProductNeedsSetup(
  product: ProductDetail,
  isCannabisStore: boolean,
  hasStrainTag: boolean,
): boolean {
  if (!hasPrice(product) || hasOptions(product)) return true;
  if (!isCannabisStore) return false;
  const { needsTag, needsDetails } = automaticBundleCannabisSetupNeeds(product, hasStrainTag);
  return needsTag || needsDetails || (isRldCannabisRecord(productCannabisRecord(product)) && !hasRealName(product));
}
