import { numberOr, recordsIn, statedNumber, trimmedText, type UnknownRecord } from '@brivel/core/values';
import type { BundleDealType, BundlePriceTier, BundlePricingMode, ProductBundle } from '@brivel/records';
import { roundCurrency, sumOf } from '@brivel/sale-rules';
import { accepted, type PayloadResult, refused } from './payload-result';

/** A number, or the text of a form field that holds one. */
type Amount = number | string;

export interface DealGroupForm {
  readonly name: string;
  readonly quantity: Amount;
  readonly unitPrice?: Amount;
  readonly productIds: readonly Amount[];
}

export interface DealForm {
  readonly name: string;
  readonly description?: string | null;
  readonly menuId: number;
  readonly active?: boolean;
  /** The deal that is being edited. Its other fields are kept. */
  readonly existing?: Partial<ProductBundle> | null;

  readonly fixedPrice?: string;
  readonly requiredQuantity?: string;
  readonly pricingMode?: BundlePricingMode;
  readonly discountPercent?: string;
  readonly productIds?: readonly Amount[];

  /** With groups, the fields below count in place of the five above. */
  readonly groups?: readonly DealGroupForm[];
  readonly dealType?: BundleDealType;
  readonly priceTiers?: readonly { readonly minQuantity: Amount; readonly unitPrice: Amount }[];
  /** By product id, what the product costs outside the deal. */
  readonly productPrices?: Readonly<Record<number, number>>;
  readonly storeId?: number | null;
}

const NO_LIMIT = 9999;

/** A blank is no number, so that no check lets it pass for a price of 0. */
const amountOf = (value: unknown): number => statedNumber(value) ?? Number.NaN;
const isCount = (value: number): boolean => Number.isInteger(value) && value > 0;

/** The existing rules as they are, then one for each product that has none. */
export function mergeBundleProductRules(existing: unknown, productIds: readonly Amount[]): UnknownRecord[] {
  const added = productIds.map((productId) => ({ productId, minQty: 1, maxQty: 1 }));
  const rules = new Map<number, UnknownRecord>();
  for (const rule of [...recordsIn(existing), ...added]) {
    const productId = statedNumber(rule.productId);
    if (productId !== null && !rules.has(productId)) rules.set(productId, { ...rule, productId });
  }
  return [...rules.values()];
}

function commonFields({ existing, name, description, menuId, active }: DealForm): UnknownRecord {
  return {
    ...existing,
    name: name.trim(),
    description: trimmedText(description),
    menuId,
    active: active ?? existing?.active ?? true,
  };
}

function simpleDeal(form: DealForm): PayloadResult<UnknownRecord> {
  const { existing } = form;
  const fixedPrice = statedNumber(form.fixedPrice);
  const requiredQuantity = amountOf(form.requiredQuantity);
  const pricingMode = form.pricingMode ?? existing?.pricingMode ?? 'FIXED';
  if (!form.name.trim() || !(requiredQuantity > 0) || (pricingMode === 'FIXED' && fixedPrice === null)) {
    return refused('Bundle name, fixed price, and quantity are required.');
  }

  const discount = form.discountPercent ?? (existing?.discountBps ?? 0) / 100;
  const percent = pricingMode === 'SUM_MINUS_PERCENT' ? amountOf(discount) : 0;
  if (!(percent >= 0 && percent <= 100)) return refused('Bundle discount must be between 0 and 100 percent.');

  return accepted({
    ...commonFields(form),
    fixedPrice: fixedPrice ?? existing?.fixedPrice ?? 0,
    pricingMode,
    discountBps: Math.round(percent * 100),
    requiredQuantity,
    productRules: mergeBundleProductRules(existing?.productRules, form.productIds ?? []),
  });
}

function readGroup(group: DealGroupForm, index: number) {
  return {
    name: group.name.trim() || `Group ${index + 1}`,
    quantity: amountOf(group.quantity),
    unitPrice: amountOf(group.unitPrice),
    productIds: [...new Set(group.productIds.map(amountOf))].filter((id) => id > 0),
  };
}

type DealGroup = ReturnType<typeof readGroup>;

function slotOf(group: DealGroup, sortOrder: number, adjustmentOf: (productId: number) => number) {
  return {
    name: group.name,
    minSelections: group.quantity,
    maxSelections: group.quantity,
    sortOrder,
    options: group.productIds.map((productId, place) => ({
      productId,
      quantity: 1,
      priceAdjustment: adjustmentOf(productId),
      sortOrder: place,
    })),
  };
}

/** Sold at the sum of its products' own prices, each adjusted to its group's: 7.00 for one of 10.00 is -3.00. */
function pickedDeal(form: DealForm, groups: readonly DealGroup[]): PayloadResult<UnknownRecord> {
  if (!groups.every((group) => group.unitPrice >= 0)) return refused('Enter a valid deal price for each group.');
  const ownPrice = (productId: number) => numberOr(form.productPrices?.[productId], 0);
  return accepted({
    ...commonFields(form),
    requiredQuantity: sumOf(groups, (group) => group.quantity),
    fixedPrice: 0,
    pricingMode: 'SUM_MINUS_PERCENT',
    dealType: 'BUNDLE',
    discountBps: 0,
    priceTiers: [],
    storeId: form.storeId ?? null,
    onlineEnabled: false,
    slots: groups.map((group, place) => slotOf(group, place, (id) => roundCurrency(group.unitPrice - ownPrice(id)))),
  });
}

function areCountPrices(tiers: readonly BundlePriceTier[]): boolean {
  const counts = new Set(tiers.map((tier) => tier.minQuantity));
  const areValid = tiers.every((tier) => isCount(tier.minQuantity) && tier.unitPrice >= 0);
  return tiers.length > 0 && areValid && counts.size === tiers.length;
}

function automaticDeal(form: DealForm, groups: readonly DealGroup[]): PayloadResult<UnknownRecord> {
  const priceTiers = (form.priceTiers ?? [])
    .map((tier) => ({ minQuantity: amountOf(tier.minQuantity), unitPrice: amountOf(tier.unitPrice) }))
    .sort((a, b) => a.minQuantity - b.minQuantity);
  if (groups.length !== 1 || !areCountPrices(priceTiers)) {
    return refused('Automatic count pricing needs one product group and valid, unique count prices.');
  }
  return accepted({
    ...commonFields(form),
    requiredQuantity: 1,
    fixedPrice: 0,
    pricingMode: 'VOLUME_TIER',
    dealType: 'AUTOMATIC_QUANTITY',
    discountBps: 0,
    priceTiers,
    storeId: null,
    onlineEnabled: true,
    slots: groups.map((group) => ({ ...slotOf(group, 0, () => 0), minSelections: 1, maxSelections: NO_LIMIT })),
  });
}

/** No caller in the app. */
export function buildBundlePayload(form: DealForm): PayloadResult<UnknownRecord> {
  if (!form.groups) return simpleDeal(form);
  const groups = form.groups.map(readGroup);
  const areComplete = groups.every((group) => isCount(group.quantity) && group.productIds.length > 0);
  if (!form.name.trim() || groups.length === 0 || !areComplete) {
    return refused('Name each group, enter how many to choose, and select at least one product.');
  }
  return form.dealType === 'AUTOMATIC_QUANTITY' ? automaticDeal(form, groups) : pickedDeal(form, groups);
}
