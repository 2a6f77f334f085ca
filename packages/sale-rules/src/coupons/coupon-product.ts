import { asList, asRecord, isRecord, type UnknownRecord } from '@brivel/core/values';
import { allowedVariantGroups } from './allowed-variants';
import { couponAvailabilityReason } from './availability';
import { couponNumber, type CouponFields } from './coupon';

/** A coupon for one free product leads to that product instead of applying at once. */
export function couponOpensProduct(coupon: CouponFields, now = Date.now()): boolean {
  const free = coupon.discountType === 'fixed_price_item' && couponNumber(coupon.couponValue) === 0;
  return free && asList(coupon.productIds).length === 1 && couponAvailabilityReason(coupon, now) === null;
}

function variantIdOf(entry: unknown): number {
  const variant = asRecord(entry);
  return couponNumber(asRecord(variant.variantModel).id ?? variant.variantModelId ?? variant.id);
}

function narrowedGroup(group: unknown, groupOf: ReadonlyMap<number, number>): unknown {
  if (!isRecord(group)) return group;
  const groupId = couponNumber(group.id);
  if (![...groupOf.values()].some((named) => named === groupId)) return group;

  const narrowed: UnknownRecord = { ...group, isMultiSelected: false, multiSelected: false };
  for (const list of ['productVariants', 'variantList']) {
    // An absent list stays absent: an empty one would hide the other from the product's reader.
    if (group[list] == null) continue;
    narrowed[list] = asList(group[list]).filter((variant) => groupOf.get(variantIdOf(variant)) === groupId);
  }
  return narrowed;
}

/** The product with one choice, among the coupon's variants, in every group that the coupon names. */
export function couponProductForSelection<Product>(product: Product, coupon: CouponFields): Product {
  if (!isRecord(product)) return product;
  if (!Array.isArray(product.productVariantGroups)) return { ...product };
  const groupOf = allowedVariantGroups(coupon);
  const productVariantGroups = product.productVariantGroups.map((group) => narrowedGroup(group, groupOf));
  return { ...product, productVariantGroups };
}
