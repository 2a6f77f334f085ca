import type { ProductDetail, StockRoom, StockRoomMove } from '@brivel/records';
import type { ApiClient, ApiRequestOptions } from '../../client';
import { encoded, Endpoint, path, withQuery, type Id } from '../../paths';
import {
  LONG_WORK,
  mutation,
  NO_BODY,
  NO_CACHE,
  NO_KEY,
  NO_RETRIES,
  operations,
  serviceCalls,
  whenNotFound,
  type RequestBody,
} from '../support';
import type { BulkModifyProductPriceRequest } from './bulk-price';
import type { BulkUpdateCannabisProductsRequest, CannabisQuantityUpdateRequest } from './cannabis-requests';
import { bulkUpdateCannabisProducts, updateCannabisQuantities } from './cannabis-updates';
import type { ProductReleaseStatus } from './product-editor';
import {
  boughtTogetherPath,
  mostPopularPath,
  productPagePath,
  registerProductPagePath,
  type BoughtTogetherQuery,
  type MostPopularQuery,
  type ProductPageRequest,
  type RegisterProductPageRequest,
} from './product-queries';
import { serializeCatalogProductUpdatePayload } from './product-update-payload';

export interface PosCatalogOptions {
  readonly refresh?: boolean;
  readonly storeId?: Id | null;
}

/** A tag that a product can carry. The register presents the active ones as strain tags. */
export interface ProductTagDefinition {
  readonly id: number;
  readonly displayName?: string | null;
  readonly color?: string | null;
  readonly active?: boolean | null;
  readonly sortOrder?: number | null;
  readonly [field: string]: unknown;
}

/** The products often sold with one product, best first. They are a list's records, without options. */
export interface BoughtTogether {
  readonly recommendations?: readonly { readonly product?: ProductDetail | null }[] | null;
}

type TimingOptions = Pick<ApiRequestOptions, 'onTiming'>;

export function createCatalogProductDomain(client: ApiClient, defaults: ApiRequestOptions) {
  const api = serviceCalls(client, defaults);

  return operations({
    // One product
    fetchProductById: (productId: Id) => api.get<ProductDetail>(Endpoint.PRODUCT_BY_ID(productId)),
    fetchProductByIdFresh: (productId: Id) => api.get<ProductDetail>(Endpoint.PRODUCT_BY_ID(productId), NO_CACHE),
    fetchCannabisProductByBarcode: (barcode: string, options?: TimingOptions) =>
      api.get(path`product/cannabis/barcode/${encoded(barcode)}`, freshAndTimed(options)),
    resolveProductScan: (scan: RequestBody, options?: TimingOptions) =>
      api.post(Endpoint.PRODUCT_SCAN_RESOLVE, scan, freshAndTimed(options)),
    fetchProductDetailForPos: (productId: Id, options?: TimingOptions) =>
      whenNotFound(
        api.get<ProductDetail>(Endpoint.PRODUCT_POS_DETAIL(productId), freshAndTimed(options)),
        () => api.get<ProductDetail>(Endpoint.PRODUCT_BY_ID(productId), freshAndTimed(options)),
        [404, 405],
      ),
    fetchProductBaseForPos: (productId: Id) =>
      api.get<ProductDetail>(path`product/${productId}/pos-detail?includeModifiers=false`, NO_CACHE),
    fetchProductModifiersForPos: (productId: Id) =>
      api.get<ProductDetail | null>(path`product/${productId}/pos-modifiers`, NO_CACHE),
    fetchProductWorkingDays: (productId: Id) => api.get(Endpoint.PRODUCT_WORKING_DAYS(productId)),

    // Lists
    fetchProductsByVariant: (variantId: Id) => api.get(Endpoint.PRODUCT_VARIANT_PRODUCTS(variantId)),
    fetchProductsByVariantForMenu: (menuId: Id) => api.get(Endpoint.PRODUCT_VARIANT_PRODUCTS_BY_MENU(menuId)),
    fetchPosFrequentlyBoughtTogether: (productId: Id, query: BoughtTogetherQuery = {}) =>
      api.get<BoughtTogether | undefined>(boughtTogetherPath(productId, query)),
    fetchPosMostPopular: (query: MostPopularQuery) => api.get(mostPopularPath(query)),
    fetchProductsPaged: (request: ProductPageRequest) =>
      api.get(productPagePath(request), request.refresh ? { ...LONG_WORK, ...NO_CACHE } : LONG_WORK),
    fetchAllProductsForMenu: (menuId: Id) =>
      api.get(withQuery(Endpoint.PRODUCT_MENU_ALL(menuId), { skipAvailabilityFilter: true }), LONG_WORK),
    fetchPosCatalog: (menuId: Id, { refresh, storeId }: PosCatalogOptions = {}) =>
      api.get(
        Endpoint.PRODUCT_POS_CATALOG(menuId, { slimCategories: true, refresh, storeId }),
        refresh ? { ...LONG_WORK, ...NO_CACHE } : LONG_WORK,
      ),
    fetchProductsMobilePaged: (request: RegisterProductPageRequest) =>
      api.get(registerProductPagePath(request), request.refresh ? NO_CACHE : undefined),
    fetchProductIdsByMenu: (menuId: Id) => api.get(Endpoint.PRODUCT_IDS_BY_MENU(menuId)),

    // Edits
    createProduct: (product: RequestBody) => api.post(Endpoint.PRODUCT_CREATE, product, mutation('createProduct')),
    createScheduledSpecial: (productId: Id, special: RequestBody) =>
      api.post(path`product/${productId}/scheduled-special`, special, mutation('createProduct')),
    updateProduct: (productId: Id, product: RequestBody) =>
      api.put(
        Endpoint.PRODUCT_UPDATE(productId),
        serializeCatalogProductUpdatePayload(product),
        mutation('updateProduct'),
      ),
    mapProductOrderTypes: (productId: Id, mapping: RequestBody) =>
      api.patch(path`product/${productId}/order-types`, mapping, mutation('updateProduct')),
    applyProductSnooze: (productId: Id, snooze: RequestBody) =>
      api.post(path`product/${productId}/snooze`, snooze, mutation('updateProduct')),
    clearProductSnooze: (productId: Id) => api.delete(path`product/${productId}/snooze`, mutation('updateProduct')),
    saveProductWorkingHour: (workingHour: RequestBody) =>
      api.put(Endpoint.PRODUCT_WORKING_HOUR_SAVE, workingHour, mutation('updateProduct')),
    createDefaultProductWorkingHours: (productId: Id) =>
      api.put(Endpoint.PRODUCT_WORKING_HOUR_DEFAULT(productId), NO_BODY, mutation('updateProduct')),
    deleteProduct: (productId: Id) => api.delete(Endpoint.PRODUCT_DELETE(productId), mutation('deleteProduct')),
    updateProductSequence: (productId: Id, sequence: number) =>
      api.patch(Endpoint.PRODUCT_UPDATE_SEQUENCE(productId, sequence), NO_BODY, mutation('updateProduct')),
    updateProductCategory: (productId: Id, categoryId: Id) =>
      api.patch(Endpoint.PRODUCT_CATEGORY_PATCH(productId, categoryId), null, mutation('updateProduct')),
    updateProductActive: (productId: Id, active: boolean) =>
      api.patch(Endpoint.PRODUCT_STATUS_PATCH(productId, active), NO_BODY, mutation('updateProductStatus')),
    updateMultiProductActive: (active: boolean, productIds: readonly Id[]) =>
      api.patch(Endpoint.PRODUCT_MULTI_STATUS_PATCH(active), productIds, mutation('updateProductStatus')),
    bulkModifyProductPrice: (request: BulkModifyProductPriceRequest) =>
      api.put('product/bulk-modify', request, mutation('updateProduct', request.requestKey)),
    updateProductReleaseStatus: (
      productId: Id,
      status: ProductReleaseStatus,
      storeId: number | null,
      requestKey: string,
    ) =>
      api.patch(
        path`product/${productId}/release-status`,
        { status, storeId, requestKey, reason: 'Product editor publishing control' },
        mutation('updateProduct', requestKey),
      ),
    // This read makes the copy: a kept reply would report a second copy that was never made, and cut off nobody knows.
    duplicateProductToMenu: (productId: Id, menuId: Id, categoryId?: Id | null) =>
      api.get(Endpoint.PRODUCT_DUPLICATE_TO_MENU(productId, menuId, categoryId), {
        ...NO_CACHE,
        ...NO_RETRIES,
        ...LONG_WORK,
      }),

    // Tags
    fetchProductTagDefinitions: () => api.get<ProductTagDefinition[]>('product-tags', NO_CACHE),
    fetchProductTags: (productId: Id, options?: ApiRequestOptions) =>
      api.get<ProductTagDefinition[]>(path`product-tags/products/${productId}`, { ...NO_CACHE, ...options }),
    assignProductTags: (productId: Id, tagIds: readonly Id[], storeId: number | null, requestKey: string) =>
      api.put<ProductTagDefinition[]>(
        path`product-tags/products/${productId}`,
        { tagIds, storeId, requestKey },
        mutation('updateProduct', requestKey),
      ),

    // Stock
    moveProductStockRoom: (
      productId: Id,
      fromRoom: StockRoom,
      toRoom: StockRoom,
      storeId: number | null,
      requestKey: string,
    ) =>
      api.patch(
        path`product/${productId}/stock-room`,
        { fromRoom, toRoom, storeId, requestKey },
        mutation('updateProduct', requestKey),
      ),
    moveProductStockRoomsBulk: (move: StockRoomMove) =>
      api.patch('product/stock-room/bulk', move, { ...mutation('updateProduct'), ...NO_KEY, ...NO_CACHE }),
    updateCannabisQuantities: (productId: Id, request: CannabisQuantityUpdateRequest) =>
      updateCannabisQuantities(api, productId, request),
    fetchCannabisQuantityHistory: (productId: Id) =>
      api.get(path`product/${productId}/cannabis-quantities/history`, NO_CACHE),
    bulkUpdateCannabisProducts: (request: BulkUpdateCannabisProductsRequest) =>
      bulkUpdateCannabisProducts(api.forThisSignIn(), request),
  });
}

function freshAndTimed(options: TimingOptions | undefined): ApiRequestOptions {
  return { ...NO_CACHE, onTiming: options?.onTiming };
}
