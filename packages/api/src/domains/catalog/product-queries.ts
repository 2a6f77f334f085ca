import { isFiniteNumber } from '@brivel/core/values';
import { Endpoint, withQuery, type Id } from '../../paths';

export interface ProductPageRequest {
  readonly menuId: Id;
  /** 0 or none means every category. */
  readonly categoryId?: number | null;
  readonly pageSize?: number;
  readonly pageIndex?: number;
  readonly search?: string | null;
  readonly onlyActive?: boolean;
  readonly sort?: string | null;
  readonly refresh?: boolean;
}

export interface RegisterProductPageRequest {
  readonly menuId: Id;
  readonly categoryId?: number | null;
  readonly pageSize: number;
  readonly pageIndex: number;
  readonly search?: string | null;
  readonly refresh?: boolean;
}

export interface RecommendationQuery {
  readonly storeId?: Id | null;
  readonly menuId?: Id | null;
  readonly lookbackDays?: number | null;
  readonly limit?: number | null;
}

export interface BoughtTogetherQuery extends RecommendationQuery {
  readonly rankedOnly?: boolean;
}

export interface MostPopularQuery extends RecommendationQuery {
  readonly storeId: Id;
}

const DEFAULT_PAGE_SIZE = 48;

export function productPagePath(request: ProductPageRequest): string {
  return withQuery(Endpoint.PRODUCT_MENU_PAGED(request.menuId), {
    pageSize: request.pageSize ?? DEFAULT_PAGE_SIZE,
    pageIndex: request.pageIndex ?? 0,
    categoryId: request.categoryId || null,
    search: request.search || null,
    status: request.onlyActive !== false,
    skipAvailabilityFilter: true,
    sort: request.sort,
    refresh: request.refresh || null,
  });
}

export function registerProductPagePath({
  menuId,
  categoryId,
  pageSize,
  pageIndex,
  search,
}: RegisterProductPageRequest): string {
  const inCategory = isFiniteNumber(categoryId) && categoryId > 0;
  return withQuery(Endpoint.PRODUCT_MOBILE_PAGED(pageSize, pageIndex), {
    search: search ?? '',
    menuId,
    ...(inCategory && { categoryId, client: 'cashier' }),
  });
}

export function boughtTogetherPath(
  productId: Id,
  { rankedOnly, storeId, menuId, lookbackDays, limit }: BoughtTogetherQuery,
): string {
  return withQuery(Endpoint.RECOMMENDATIONS_POS_FREQUENTLY_BOUGHT(productId), {
    rankedOnly: rankedOnly || null,
    storeId,
    menuId,
    lookbackDays,
    limit,
  });
}

export function mostPopularPath({ storeId, menuId, lookbackDays, limit }: MostPopularQuery): string {
  return withQuery(Endpoint.RECOMMENDATIONS_POS_POPULAR, { storeId, menuId, lookbackDays, limit });
}
