import { textOf } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';
import { type CannabisProduct, productCannabisRecord } from '../product/product-facts';
import {
  formatManufacturerName,
  groupProductsByManufacturer,
  type ManufacturerGroup,
  manufacturerNameKey,
} from './names';

/** A rename, or several names combined into one. */
export interface ManufacturerChange {
  readonly id: string;
  readonly sourceNames: readonly string[];
  readonly targetName: string;
}

export function productManufacturer(product: CannabisProduct): string {
  return textOf(productCannabisRecord(product)?.manufacturer);
}

/** A product that is listed twice keeps its first place and its last record. */
export function oncePerId(products: readonly ProductDetail[]): ProductDetail[] {
  return [...new Map(products.map((product) => [product.id, product])).values()];
}

/** The manufacturers that the products name. */
export function manufacturerOptions(products: readonly ProductDetail[]): ManufacturerGroup<ProductDetail>[] {
  return groupProductsByManufacturer(oncePerId(products), productManufacturer).filter((group) => group.key);
}

/** The plan with its sources as name keys and its targets tidied. Throws when its outcome would depend on its order. */
export function validateManufacturerChanges<Change extends ManufacturerChange>(changes: readonly Change[]): Change[] {
  if (changes.length === 0) throw new Error('Add at least one change to your plan.');
  const ids = new Set<string>();
  const changeIdBySource = new Map<string, string>();

  const plan = changes.map((change) => {
    if (ids.has(change.id)) throw new Error('Each change must have a unique identity.');
    ids.add(change.id);
    const targetName = formatManufacturerName(change.targetName);
    const sourceNames = [...new Set(change.sourceNames.map(manufacturerNameKey).filter(Boolean))];
    if (!targetName || sourceNames.length === 0) throw new Error('Select manufacturers and enter the final name.');
    for (const source of sourceNames) {
      if (changeIdBySource.has(source)) throw new Error('A manufacturer is already included in another change.');
      changeIdBySource.set(source, change.id);
    }
    return { ...change, sourceNames, targetName };
  });

  if (plan.some(({ id, targetName }) => (changeIdBySource.get(manufacturerNameKey(targetName)) ?? id) !== id)) {
    throw new Error('The final name is being changed in another group. Combine those names in one change.');
  }
  return plan;
}
