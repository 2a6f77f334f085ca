import { mobileProductSearchTexts } from '@brivel/cannabis';
import type { PosProduct } from '@brivel/records';
import { isRldCatalogProductAvailable } from '@brivel/regulator';
import { POS_CATEGORY_NEEDS_PRICE } from '@brivel/sale-rules';
import { productsNeedingPrice } from './needs-price';

export interface CatalogPageOptions {
  /** A category's id, or `POS_CATEGORY_NEEDS_PRICE`. Anything else means every product. */
  readonly categoryId?: number | null;
  readonly search?: string | null;
  readonly pageIndex: number;
  readonly pageSize: number;
}

// Putting a regulator product's search text together takes far longer than searching it, and a product record is
// replaced, never changed. So it is put together once.
const searchTexts = new WeakMap<PosProduct, readonly string[]>();
const preparedCatalogs = new WeakSet<readonly PosProduct[]>();

function searchTextsOf(product: PosProduct): readonly string[] {
  let texts = searchTexts.get(product);
  if (!texts) searchTexts.set(product, (texts = mobileProductSearchTexts(product)));
  return texts;
}

const matches = (product: PosProduct, term: string): boolean =>
  searchTextsOf(product).some((text) => text.includes(term));

/** Pays for a catalog's search texts while it is being loaded, so that no keystroke has to. */
export function prepareSearch(products: readonly PosProduct[]): void {
  if (preparedCatalogs.has(products)) return;
  preparedCatalogs.add(products);
  for (const product of products) searchTextsOf(product);
}

export const isRealCategory = (categoryId: number | null | undefined): boolean => (categoryId ?? 0) > 0;

/** One page of a whole catalog. It is filtered first, so every page but the last is full. */
export function filterAndPageCatalogProducts(
  products: readonly PosProduct[],
  { categoryId, search, pageIndex, pageSize }: CatalogPageOptions,
): PosProduct[] {
  const term = (search ?? '').trim().toLowerCase();
  const pageEnd = (pageIndex + 1) * pageSize;
  const found: PosProduct[] = [];
  for (const product of categoryId === POS_CATEGORY_NEEDS_PRICE ? productsNeedingPrice(products) : products) {
    if (found.length >= pageEnd) break;
    if (isRealCategory(categoryId) && product.categoryId !== categoryId) continue;
    if ((!term || matches(product, term)) && isRldCatalogProductAvailable(product)) found.push(product);
  }
  return found.slice(pageIndex * pageSize);
}
