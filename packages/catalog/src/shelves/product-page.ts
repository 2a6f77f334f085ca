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

interface SearchIndex {
  /** The texts of all products, one after the other. */
  readonly text: string;
  /** Where those of each product end. */
  readonly ends: readonly number[];
}

/** After each text, so that nothing is found across two. */
const END = '\0';

// Putting a regulator product's search text together takes far longer than searching it, and a product record is
// replaced, never changed. So it is put together once.
const searchTexts = new WeakMap<PosProduct, string>();
const searchIndexes = new WeakMap<readonly PosProduct[], SearchIndex>();

/** The first call for a product pays for it. */
export function searchTextOf(product: PosProduct): string {
  let text = searchTexts.get(product);
  if (text === undefined) {
    text = mobileProductSearchTexts(product).join(END) + END;
    searchTexts.set(product, text);
  }
  return text;
}

function searchIndexOf(products: readonly PosProduct[]): SearchIndex {
  let index = searchIndexes.get(products);
  if (!index) {
    const texts = products.map(searchTextOf);
    let end = 0;
    index = { text: texts.join(''), ends: texts.map(({ length }) => (end += length)) };
    searchIndexes.set(products, index);
  }
  return index;
}

/** Pays for a catalog's search texts while it is being loaded, so that no keystroke has to. */
export const prepareSearch: (products: readonly PosProduct[]) => void = searchIndexOf;

/** One scan over one text: a loop over the products is slow at the first keystroke, before the engine has compiled it. */
function* matching(products: readonly PosProduct[], term: string): Generator<PosProduct> {
  const { text, ends } = searchIndexOf(products);
  let place = 0;
  for (let found = text.indexOf(term); found >= 0; found = text.indexOf(term, ends[place])) {
    while ((ends[place] ?? Infinity) <= found) place++;
    const product = products[place];
    if (product) yield product;
  }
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
  const searched = term ? matching(products, term) : products;
  for (const product of categoryId === POS_CATEGORY_NEEDS_PRICE ? productsNeedingPrice([...searched]) : searched) {
    if (found.length >= pageEnd) break;
    if (isRealCategory(categoryId) && product.categoryId !== categoryId) continue;
    if (isRldCatalogProductAvailable(product)) found.push(product);
  }
  return found.slice(pageIndex * pageSize);
}
