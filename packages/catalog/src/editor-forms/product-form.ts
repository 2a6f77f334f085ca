import { productPriceTierId } from '@brivel/api';
import { asList, asRecord, numberOr, textOf } from '@brivel/core/values';
import type { CannabisRecord, ProductDetail } from '@brivel/records';
import type { WeightSaleUnit } from '@brivel/sale-rules';

/** The service's record of a product. A new one has no id yet. */
export type EditedProduct = Partial<ProductDetail>;

export type PreorderScheduleType = 'fixed' | 'recurring';

/** The editable fields of a product, numbers as the texts of their form fields. */
export interface ProductDraft {
  /** Absent keeps the product's tier; null removes it. */
  readonly selectedPriceTierId?: number | null;
  readonly name: string;
  readonly basePrice: string;
  readonly soldByWeight: boolean;
  readonly saleUnit: WeightSaleUnit;
  readonly freeItem: boolean;
  readonly explicitCardPrice: string;
  readonly unitCost: string;
  readonly medicalPrice: string;
  readonly discountPct: string;
  readonly shortDescription: string;
  readonly special: boolean;
  readonly linkedSpecialProductIds: readonly number[];
  readonly menuNote: string;
  readonly menuNotePrice: string;
  readonly active: boolean;
  readonly selectedCategoryId: number;
  readonly productVariantGroups: readonly unknown[];
  readonly productAddOnList: readonly unknown[];
  readonly productAddOnGroups: readonly unknown[];
  readonly productOrderTypeList: readonly unknown[];
  readonly preorderOnly: boolean;
  readonly preorderScheduleType: PreorderScheduleType;
  readonly preorderAvailableDate: string;
  readonly preorderRecurringOrderOpenMonth: string;
  readonly preorderRecurringOrderOpenDay: string;
  readonly preorderRecurringPickupMonth: string;
  readonly preorderRecurringPickupDay: string;
  readonly kdsLeadMinutes: string;
  readonly cannabisBarcode: string;
  readonly cannabisQuantity: string;
  readonly cannabisUom: string;
  readonly cannabisThc: string;
  readonly cannabisCbd: string;
}

/** The four fields of a recurring preorder, each with the value that `valueOf` gives it. */
export function recurringPreorderFields<Value>(valueOf: (field: RecurringPreorderField) => Value) {
  return {
    preorderRecurringOrderOpenMonth: valueOf('preorderRecurringOrderOpenMonth'),
    preorderRecurringOrderOpenDay: valueOf('preorderRecurringOrderOpenDay'),
    preorderRecurringPickupMonth: valueOf('preorderRecurringPickupMonth'),
    preorderRecurringPickupDay: valueOf('preorderRecurringPickupDay'),
  };
}

type RecurringPreorderField = Extract<keyof ProductDraft, `preorderRecurring${string}`>;

export function scheduleTypeFromPayload(product: EditedProduct): PreorderScheduleType {
  const areSet = Object.values(recurringPreorderFields((field) => product[field] != null));
  return areSet.every(Boolean) ? 'recurring' : 'fixed';
}

/** The facts of both of the product's cannabis records; the newer one wins. */
export function mergedCannabisRecord(product: EditedProduct): CannabisRecord {
  return { ...asRecord(product.productCannabis), ...asRecord(product.productCannabisModel) };
}

export function buildDraftFromProduct(
  edited: EditedProduct | null | undefined,
  fallbackCategoryId: number,
): ProductDraft {
  const product = edited ?? {};
  const cannabis = mergedCannabisRecord(product);
  return {
    selectedPriceTierId: productPriceTierId(product),
    name: textOf(product.name),
    basePrice: textOf(product.basePrice ?? 0),
    soldByWeight: product.soldByWeight === true,
    saleUnit: product.saleUnit === 'OZ' || product.saleUnit === 'LB' ? product.saleUnit : 'G',
    freeItem: product.freeItem === true,
    explicitCardPrice: textOf(product.explicitCardPrice),
    unitCost: textOf(product.unitCost),
    medicalPrice: textOf(product.medicalPrice),
    discountPct: textOf(product.discountPercentage),
    shortDescription: textOf(product.shortDescription),
    special: product.special === true,
    linkedSpecialProductIds: asList(product.linkedSpecialProductIds)
      .map((id) => numberOr(id, 0))
      .filter((id) => id > 0),
    menuNote: textOf(product.menuNote),
    menuNotePrice: textOf(product.menuNotePrice),
    active: product.active !== false,
    selectedCategoryId: Number(product.categoryModel?.id ?? fallbackCategoryId),
    productVariantGroups: asList(product.productVariantGroups),
    productAddOnList: asList(product.productAddOnList),
    productAddOnGroups: asList(product.productAddOnGroups),
    productOrderTypeList: asList(product.productOrderTypeList),
    preorderOnly: product.preorderOnly === true,
    preorderScheduleType: scheduleTypeFromPayload(product),
    preorderAvailableDate: textOf(product.preorderAvailableDate),
    ...recurringPreorderFields((field) => textOf(product[field])),
    kdsLeadMinutes: textOf(product.kdsLeadMinutes),
    cannabisBarcode: textOf(cannabis.barcodeId ?? cannabis.barcode_id),
    cannabisQuantity: textOf(cannabis.cannabisQuantity),
    cannabisUom: textOf(cannabis.uom),
    cannabisThc: textOf(cannabis.thc),
    cannabisCbd: textOf(cannabis.cbd),
  };
}

export const EMPTY_PRODUCT_DRAFT: ProductDraft = buildDraftFromProduct(null, 0);

export function buildNewProductTemplate(menuId: number, categoryId: number): EditedProduct {
  return {
    name: '',
    basePrice: 0,
    soldByWeight: false,
    saleUnit: null,
    freeItem: false,
    explicitCardPrice: null,
    unitCost: null,
    shortDescription: '',
    special: false,
    linkedSpecialProductIds: [],
    menuNote: '',
    menuNotePrice: null,
    longDescription: '',
    type: 'PRODUCT',
    active: true,
    quantity: null,
    imageLink: '',
    categoryModel: { id: categoryId, menuId },
    productVariantGroups: [],
    productAddOnList: [],
    productAddOnGroups: [],
    productOrderTypeList: [],
    productImageList: [],
    productDiscountModels: [],
    priceTierModelList: [],
    discount: null,
    productStoreList: null,
    productCannabisModel: null,
    discountPercentage: null,
    medicalPrice: null,
    preorderOnly: false,
    preorderScheduleType: 'fixed',
    preorderAvailableDate: '',
    ...recurringPreorderFields(() => null),
    kdsLeadMinutes: null,
  };
}
