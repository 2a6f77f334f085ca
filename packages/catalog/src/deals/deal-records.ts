import { numberOr, recordsIn, statedNumber, textOf, type UnknownRecord, withoutAbsent } from '@brivel/core/values';
import type { BundleProductRule, ProductBundle } from '@brivel/records';
import { parseBundleRow } from '@brivel/sale-rules';
import { keptText } from '../start-data/members';

/** A row of the menu's active deals: enough to list the deal and to price by it, not to pick its products. */
export function mapBundleSummary(row: UnknownRecord): ProductBundle {
  const id = numberOr(row.id ?? row.bundleId, 0);
  const parsed = parseBundleRow({ ...row, id });
  return withoutAbsent({
    id,
    name: textOf(row.name ?? row.bundleName ?? 'Pack'),
    fixedPrice: numberOr(row.fixedPrice ?? row.price, 0),
    requiredQuantity: Number(row.requiredQuantity ?? row.requiredBundleQuantity ?? 1),
    active: row.active !== false,
    pricingMode: parsed?.pricingMode,
    dealType: parsed?.dealType,
    priceTiers: parsed?.priceTiers,
    slots: parsed?.slots,
    discountBps: parsed?.discountBps,
  });
}

function mapProductRule(rule: UnknownRecord): BundleProductRule {
  return withoutAbsent({
    productId: numberOr(rule.productId, 0),
    minQty: statedNumber(rule.minQty) ?? undefined,
    maxQty: statedNumber(rule.maxQty) ?? undefined,
  });
}

/** Never fails: a row that is no valid deal gives a record with the defaults. */
export function mapBundleDetail(row: UnknownRecord): ProductBundle {
  const parsed = parseBundleRow(row);
  const productRules = row.productRules ?? row.productBundleProductRuleList;
  return withoutAbsent({
    id: numberOr(row.id, 0),
    menuId: statedNumber(row.menuId) ?? undefined,
    name: textOf(row.name ?? 'Pack'),
    imageLink: keptText(row.imageLink) ?? undefined,
    description: keptText(row.description) ?? undefined,
    requiredQuantity: Number(row.requiredQuantity ?? 1),
    fixedPrice: numberOr(row.fixedPrice, 0),
    pricingMode: parsed?.pricingMode ?? 'FIXED',
    dealType: parsed?.dealType ?? 'BUNDLE',
    priceTiers: parsed?.priceTiers,
    storeId: statedNumber(row.storeId),
    onlineEnabled: row.onlineEnabled === true,
    discountBps: parsed?.discountBps ?? 0,
    active: row.active !== false,
    productRules: Array.isArray(productRules) ? recordsIn(productRules).map(mapProductRule) : undefined,
    categoryRules: parsed?.categoryRules,
    slots: parsed?.slots,
  });
}
