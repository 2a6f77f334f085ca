/*
 * Cuts pages out of the state's products for two readers: catalog screens get a page with totals,
 * and the register gets a bare list. Both share one filter by category and name and slice last, so
 * page positions count matching products only.
 */
import { numberOr, textOf } from '@brivel/core/values';
import type { RouteRequest } from '../../routes';
import type { DemoProduct } from '../state';

const DEFAULT_PAGE_SIZE = 20;

function matchingProducts({ state, query }: RouteRequest, categoryId: number): DemoProduct[] {
  const search = textOf(query.get('search')).toLowerCase();
  // Category 0 stands for all categories, and an empty search matches any name.
  return state.products
    .filter((product) => categoryId === 0 || product.categoryId === categoryId)
    .filter((product) => textOf(product.name).toLowerCase().includes(search));
}

/** A page of the catalog screens, with its counts. */
export function productPage(request: RouteRequest) {
  const { query } = request;
  // A missing or zero size becomes 20, while a negative one becomes 1, so the page count never
  // divides by zero.
  const size = Math.max(1, numberOr(query.get('pageSize'), 0) || DEFAULT_PAGE_SIZE);
  const number = Math.max(0, numberOr(query.get('pageIndex'), 0));
  const onlyActive = query.get('status') === 'true';

  const matching = matchingProducts(request, numberOr(query.get('categoryId'), 0));
  // This needs a truthy flag, whereas the register only excludes an explicit false.
  const products = matching.filter((product) => !onlyActive || product.active);
  const content = products.slice(number * size, (number + 1) * size);
  return {
    content,
    totalElements: products.length,
    totalPages: Math.ceil(products.length / size),
    number,
    size,
    first: number === 0,
    last: (number + 1) * size >= products.length,
    numberOfElements: content.length,
    empty: products.length === 0,
    pageable: { pageNumber: number, pageSize: size },
  };
}

/** A page of the register: a plain list of what is on sale. */
export function registerPage(request: RouteRequest, pageSize: string, pageIndex: string): DemoProduct[] {
  const start = Number(pageIndex) * Number(pageSize);
  // A negative category is treated as 0, which turns the category filter off.
  const categoryId = Math.max(0, numberOr(request.query.get('categoryId'), 0));
  return matchingProducts(request, categoryId)
    .filter((product) => product.active !== false)
    .slice(start, start + Number(pageSize));
}
