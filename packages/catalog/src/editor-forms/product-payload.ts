import { productPriceTierId, productPriceTierUpdate } from '@brivel/api';
import { hasRegulatedCannabisEvidence } from '@brivel/cannabis';
import { isRecord, numberOr, statedNumber, type UnknownRecord, withoutAbsent } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';
import { accepted, type PayloadResult, refused } from './payload-result';
import {
  buildDraftFromProduct,
  buildNewProductTemplate,
  type EditedProduct,
  mergedCannabisRecord,
  type ProductDraft,
  recurringPreorderFields,
} from './product-form';

interface ProductPlace {
  readonly categories: readonly { readonly id: number; readonly name?: unknown }[];
  readonly menuId: number;
  readonly isCannabis?: boolean;
}

export interface ProductSaveInput extends ProductDraft, ProductPlace {
  /** The product that is being edited; absent for a new one. */
  readonly payload?: EditedProduct | null;
  /** Merchandise of a cannabis store. */
  readonly nonCannabisProduct?: boolean;
}

export interface ProductPriceSaveInput extends ProductPlace {
  readonly product: EditedProduct;
  readonly categoryId: number;
  readonly basePrice: string;
}

/** Null for a field that was left empty, so that it is cleared rather than saved as 0. */
const optionalAmount = (text: string): number | null => (text.trim() ? numberOr(text, 0) : null);

function without(record: UnknownRecord, ...fields: string[]): UnknownRecord {
  return Object.fromEntries(Object.entries(record).filter(([field]) => !fields.includes(field)));
}

function savedVariantGroup(group: unknown): unknown {
  if (!isRecord(group)) return group;
  const { productVariants } = group;
  const special = Boolean(group.special);
  const savedOption = (option: unknown) => (isRecord(option) ? without(option, 'variantMappings') : option);
  return {
    ...without(group, 'productVariants', 'variantMappings'),
    special,
    maxIncludedToppings: special ? numberOr(group.maxIncludedToppings, 0) : null,
    pricePerExtraTopping: special ? numberOr(group.pricePerExtraTopping, 0) : null,
    ...(Array.isArray(productVariants) && { productVariants: productVariants.map(savedOption) }),
  };
}

function savedAddOnGroup(group: unknown): unknown {
  if (!isRecord(group)) return group;
  const { productAddOns } = group;
  const savedAddOn = (addOn: unknown) => (isRecord(addOn) ? { ...addOn } : addOn);
  return {
    ...without(group, 'productAddOns', 'addOns', 'addOnList'),
    ...(Array.isArray(productAddOns) && { productAddOns: productAddOns.map(savedAddOn) }),
  };
}

function preorderFields(draft: ProductDraft) {
  const schedule = draft.preorderOnly ? draft.preorderScheduleType : null;
  return {
    preorderOnly: draft.preorderOnly,
    preorderAvailableDate: (schedule === 'fixed' && draft.preorderAvailableDate.trim()) || null,
    ...recurringPreorderFields((field) =>
      schedule === 'recurring' ? numberOr(Number.parseInt(draft[field], 10), null) : null,
    ),
    kdsLeadMinutes: draft.preorderOnly ? optionalAmount(draft.kdsLeadMinutes) : null,
  };
}

/** An undefined member takes the field out of the payload. */
function draftFields(input: ProductSaveInput): UnknownRecord {
  const { selectedCategoryId: categoryId, menuId, soldByWeight, freeItem, special } = input;
  const menuNote = input.menuNote.trim() || null;
  const medicalPrice = numberOr(input.medicalPrice, 0);
  const category = input.categories.find(({ id }) => id === categoryId);
  return {
    name: input.name.trim(),
    basePrice: freeItem ? 0 : numberOr(input.basePrice, 0),
    soldByWeight,
    saleUnit: soldByWeight ? input.saleUnit : null,
    freeItem,
    active: input.active,
    explicitCardPrice: optionalAmount(input.explicitCardPrice),
    unitCost: optionalAmount(input.unitCost),
    discountPercentage: optionalAmount(input.discountPct),
    medicalPrice: medicalPrice > 0 ? medicalPrice : undefined,
    shortDescription: input.shortDescription.trim(),
    special,
    linkedSpecialProductIds: special ? [] : [...input.linkedSpecialProductIds],
    menuNote,
    menuNotePrice: menuNote ? optionalAmount(input.menuNotePrice) : null,
    categoryId,
    categoryModel: withoutAbsent({ id: categoryId, menuId, name: category?.name }),
    productVariantGroups: input.productVariantGroups.map(savedVariantGroup),
    productAddOnGroups: input.productAddOnGroups.map(savedAddOnGroup),
    addOnIds: input.productAddOnList.flatMap((addOn) => statedNumber(isRecord(addOn) ? addOn.id : addOn) ?? []),
    ...preorderFields(input),
    productAddOnList: undefined,
    productOrderTypeList: undefined,
    variantMappings: undefined,
    preorderScheduleType: undefined,
  };
}

/** Calling cannabis merchandise would take it past the state's limits and out of its reports. */
function merchandiseFields(product: EditedProduct): UnknownRecord {
  const isRegulated = product.cannabisClassification === 'REGULATED' || hasRegulatedCannabisEvidence(product);
  if (product.id != null && isRegulated) throw new Error('A regulated product cannot be reclassified as merchandise.');
  return {
    cannabisClassification: 'MERCHANDISE',
    productCannabisModel: null,
    priceTierModelList: [],
    productCannabis: undefined,
    medicalPrice: undefined,
    priceTierId: undefined,
    priceTierUpdate: undefined,
  };
}

function savedCannabisRecord(product: EditedProduct, draft: ProductDraft): CannabisRecord | null {
  const { cannabisBarcode, cannabisQuantity, cannabisUom, cannabisThc, cannabisCbd } = draft;
  const known = mergedCannabisRecord(product);
  const typed = [cannabisBarcode, cannabisQuantity, cannabisUom, cannabisThc, cannabisCbd].some((text) => text.trim());
  if (!typed && Object.keys(known).length === 0) return null;
  return withoutAbsent({
    ...known,
    barcodeId: cannabisBarcode.trim() || known.barcodeId,
    cannabisQuantity: statedNumber(cannabisQuantity),
    thc: statedNumber(cannabisThc),
    cbd: statedNumber(cannabisCbd),
    uom: cannabisUom.trim() || known.uom,
  });
}

function cannabisFields(product: EditedProduct, draft: ProductDraft): UnknownRecord {
  const { selectedPriceTierId = productPriceTierId(product) } = draft;
  return {
    ...productPriceTierUpdate(product, selectedPriceTierId),
    // A cannabis product carries no modifiers.
    productVariantGroups: [],
    productAddOnGroups: [],
    addOnIds: [],
    productCannabisModel: savedCannabisRecord(product, draft),
  };
}

/** The whole product as the service takes it. Throws when a regulated product would become merchandise. */
export function buildProductSavePayload(input: ProductSaveInput): PayloadResult<UnknownRecord> {
  if (!input.name.trim()) return refused('Product name is required.');
  if (!(numberOr(input.selectedCategoryId, 0) > 0)) return refused('Choose a category.');

  const product = input.payload ?? buildNewProductTemplate(input.menuId, input.selectedCategoryId);
  const cannabis = input.isCannabis ? cannabisFields(product, input) : {};
  const ofItsKind = input.nonCannabisProduct ? merchandiseFields(product) : cannabis;
  return accepted(withoutAbsent({ ...product, ...draftFields(input), ...ofItsKind }));
}

/** No caller in the app. */
export function buildProductPriceSavePayload(input: ProductPriceSaveInput): PayloadResult<UnknownRecord> {
  const { product, categoryId, ...rest } = input;
  return buildProductSavePayload({ ...buildDraftFromProduct(product, categoryId), ...rest, payload: product });
}
