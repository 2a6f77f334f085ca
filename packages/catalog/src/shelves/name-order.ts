import { trimmedText } from '@brivel/core/values';
import { type CannabisProduct, productCannabisRecord } from '../product/product-facts';

type NamedProduct = CannabisProduct & { readonly name?: string | null };

// "Item 2" before "Item 10", and "apple" level with "Apple".
const byName = new Intl.Collator(undefined, { sensitivity: 'base', numeric: true });

function sortName(product: NamedProduct): string {
  return trimmedText(productCannabisRecord(product)?.rldProductName) || trimmedText(product.name);
}

/** Always a new list. Products of equal names keep their order. */
export function sortCatalogProducts<Product extends NamedProduct>(
  products: readonly Product[],
  alphabetical: boolean,
): Product[] {
  if (!alphabetical) return [...products];
  return products
    .map((product) => ({ product, name: sortName(product) }))
    .sort((a, b) => byName.compare(a.name, b.name))
    .map(({ product }) => product);
}
