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
// replaced, never changed. So only the first keystroke pays for it.
const searchTexts = new WeakMap<PosProduct, readonly string[]>();

function matches(product: PosProduct, term: string): boolean {
  let texts = searchTexts.get(product);
  if (!texts) searchTexts.set(product, (texts = mobileProductSearchTexts(product)));
  return texts.some((text) => text.includes(term));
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
