import { withCannabisFields } from '@brivel/api';
import { holdSignIn } from '@brivel/core';
import { isPositiveId, withoutAbsent } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';
import { catalogEditRepository } from '../editing/catalog-edit-repository';
import { productCannabisRecord } from '../product/product-facts';
import { type ManufacturerChange, oncePerId, productManufacturer, validateManufacturerChanges } from './change-plan';
import { manufacturerNameKey } from './names';

export interface ManufacturerSaveResult {
  readonly updated: number;
  /** Products that someone else gave another manufacturer in the meantime. */
  readonly skipped: number;
  /** Product ids. Pass them as `productIds` to try just these again. */
  readonly failed: number[];
  /** The menu's products as they stand after the run. */
  readonly products: ProductDetail[];
}

const manufacturerKeyOf = (product: ProductDetail): string => manufacturerNameKey(productManufacturer(product));

function refreshed(entry: ProductDetail, fresh: ProductDetail | undefined): ProductDetail {
  if (!fresh) return entry;
  const cannabis = { productCannabisModel: productCannabisRecord(fresh), productCannabis: fresh.productCannabis };
  return withoutAbsent({ ...entry, ...fresh, id: entry.id, ...cannabis });
}

/** Applies the plan one product at a time. Once the menu is read it no longer fails: a product that does is listed. */
export async function saveManufacturerChanges(
  storeId: number | null | undefined,
  menuId: number | null | undefined,
  changes: readonly ManufacturerChange[],
  onProgress?: (done: number, total: number) => void,
  productIds?: readonly number[] | null,
): Promise<ManufacturerSaveResult> {
  if (!isPositiveId(storeId) || !isPositiveId(menuId)) throw new Error('A loaded store and menu are required.');
  const plan = validateManufacturerChanges(changes);
  const targets = new Map(plan.flatMap(({ sourceNames, targetName }) => sourceNames.map((key) => [key, targetName])));

  const sameSignIn = holdSignIn();
  const products = await catalogEditRepository.fetchProductsIncludingInactive(menuId);
  const candidates = oncePerId(products).flatMap((product) => {
    const key = manufacturerKeyOf(product);
    const targetName = targets.get(key);
    const isWanted = !productIds?.length || productIds.includes(product.id);
    return targetName && isWanted ? { id: product.id, key, targetName } : [];
  });

  const counts = { updated: 0, skipped: 0 };
  const failed: number[] = [];
  const latest = new Map<number, ProductDetail>();

  async function apply({ id, key, targetName }: (typeof candidates)[number]): Promise<void> {
    // A run takes minutes. Under the next sign-in these ids may be another business's products.
    if (!sameSignIn()) throw new Error('The sign-in changed during the save.');
    // The write replaces the whole product, so it is built on the service's present record and not on the list's.
    const fresh = await catalogEditRepository.fetchProduct(id);
    if (Number(fresh.id) !== id) throw new Error('Product identity could not be verified.');
    latest.set(id, fresh);
    if (manufacturerKeyOf(fresh) !== key) {
      counts.skipped += 1;
    } else if (productManufacturer(fresh) !== targetName) {
      const record = withCannabisFields(fresh, { manufacturer: targetName });
      await catalogEditRepository.updateProduct(storeId, menuId, id, record);
      latest.set(id, record);
      counts.updated += 1;
    }
  }

  onProgress?.(0, candidates.length);
  for (const [position, candidate] of candidates.entries()) {
    await apply(candidate).catch(() => failed.push(candidate.id));
    onProgress?.(position + 1, candidates.length);
  }
  return { ...counts, failed, products: products.map((entry) => refreshed(entry, latest.get(entry.id))) };
}
