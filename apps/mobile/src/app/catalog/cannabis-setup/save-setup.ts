import { productPriceTierId, withCannabisFields } from '@brivel/api';
import { isRldCannabisRecord, rldProductName } from '@brivel/cannabis';
import {
  applyCannabisDraftToModel,
  cannabisDraftIsDirty,
  catalogEditRepository,
  finalizeRldProductForCart,
  keptOptions,
  manufacturerNameKey,
  productCannabisRecord,
  rldProductSetupMetadata,
  type CannabisProductDraft,
} from '@brivel/catalog';
import { textOf, trimmedText, withoutAbsent } from '@brivel/core/values';
import type { CannabisRecord, ProductDetail } from '@brivel/records';
import type { ProductTags } from '../strain-tag/strain-tags';

/** A form that is ready. What it did not ask for is null. */
export interface SetupToSave {
  readonly product: ProductDetail;
  readonly storeId: number;
  readonly menuId: number;
  readonly editOnly: boolean;
  readonly name: string;
  readonly price: number | null;
  readonly details: CannabisProductDraft | null;
  /** Null also when the product has this tag already. */
  readonly newTagId: number | null;
  readonly currentTags: ProductTags;
  readonly savePurchaseLimit: () => Promise<void>;
}

export function setupName(product: ProductDetail): string {
  return rldProductName(productCannabisRecord(product), product.name) ?? '';
}

function productToSave({ product, details }: SetupToSave, base: ProductDetail): ProductDetail {
  const [given, stored] = [productCannabisRecord(product), productCannabisRecord(base)];
  // A deal may bring a lighter here for its price: an empty model would make it cannabis.
  const merged = given || stored ? { ...given, ...stored } : null;
  const current = { ...base, productCannabisModel: merged };
  // Details that nobody touched here may have been changed elsewhere since the sheet opened.
  if (!details || !cannabisDraftIsDirty(details, given)) return current;
  const { manufacturer, cannabisQuantity, uom } = applyCannabisDraftToModel(merged, details);
  return withCannabisFields(current, withoutAbsent({ manufacturer, cannabisQuantity, uom }));
}

/** The service may accept a product and yet drop its cannabis details. */
function requireStored(stored: CannabisRecord | null, sent: CannabisRecord | null, hasLabData: boolean): void {
  const differs = (field: string, read: (value: unknown) => unknown) => read(stored?.[field]) !== read(sent?.[field]);
  if (!hasLabData && differs('cannabisQuantity', Number)) {
    throw new Error('Package quantity was not saved. Please try again.');
  }
  if (differs('manufacturer', (name) => manufacturerNameKey(textOf(name)))) {
    throw new Error('Manufacturer was not saved. Please try again.');
  }
  if (!hasLabData && differs('uom', (unit) => trimmedText(unit).toLowerCase())) {
    throw new Error('Unit of measure was not saved. Please try again.');
  }
}

async function saveProduct(setup: SetupToSave, checksWrite: boolean): Promise<ProductDetail> {
  const { product, storeId, menuId, name, price, details } = setup;
  const model = productCannabisRecord(product);
  const isChanged =
    price !== null || name !== setupName(product).trim() || (details !== null && cannabisDraftIsDirty(details, model));
  // The update replaces the whole product, so it starts from what the service holds now.
  const base = isChanged ? await catalogEditRepository.fetchProduct(product.id) : product;
  const changed = { ...productToSave(setup, base), name };
  // Sold from, unlike what is sent: the service's own record may only refer to the product's options.
  const result = { ...product, ...changed, ...keptOptions(base, product) };
  if (!isChanged) return result;

  await catalogEditRepository.updateProduct(storeId, menuId, product.id, {
    ...changed,
    ...(productPriceTierId(base) !== null && { priceTierUpdate: false }),
    ...(price !== null && { basePrice: price }),
  });
  if (!checksWrite) return result;

  const stored = await catalogEditRepository.fetchProduct(product.id);
  const storedModel = productCannabisRecord(stored);
  if (details) requireStored(storedModel, productCannabisRecord(changed), rldProductSetupMetadata(model) !== null);
  return { ...result, ...stored, ...keptOptions(stored, result), productCannabisModel: storedModel };
}

/** Answers with the finished product. Nothing is rolled back: each step can be sent again by the next save. */
export async function saveSetup(setup: SetupToSave): Promise<ProductDetail> {
  const { product, storeId, menuId, name, price, newTagId } = setup;
  const goesToRegulator = !setup.editOnly && isRldCannabisRecord(productCannabisRecord(product));

  const saved = await saveProduct(setup, !goesToRegulator);
  const controlledTags =
    newTagId === null
      ? setup.currentTags
      : await catalogEditRepository.assignProductTags(storeId, menuId, product.id, [newTagId]);
  await setup.savePurchaseLimit();

  const prices = price !== null && { basePrice: price, cashPrice: price, pricing: null };
  const finished = { ...saved, ...prices, controlledTags, menuId };
  if (!goesToRegulator) return finished;
  const overrides = { name, ...(price !== null && { basePrice: price }) };
  return { ...(await finalizeRldProductForCart(finished, storeId, overrides)), controlledTags };
}
