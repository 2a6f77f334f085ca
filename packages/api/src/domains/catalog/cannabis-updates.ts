import { errorMessage, isRecord, withoutAbsent } from '@brivel/core/values';
import { Endpoint, path, type Id } from '../../paths';
import { mutation, NO_CACHE, type ServiceCalls } from '../support';
import {
  buildBulkCannabisProductUpdatePayload,
  normalizeBulkUpdateCannabisProductsRequest,
  normalizeCannabisQuantityUpdateRequest,
  type BulkUpdateCannabisProductsRequest,
  type CannabisQuantityUpdateRequest,
} from './cannabis-requests';
import { serializeCatalogProductUpdatePayload } from './product-update-payload';

/** The step at which a product's update stopped. The steps before it stay done. */
export interface BulkCannabisUpdateFailure {
  readonly productId: number;
  readonly stage: 'LOAD' | 'PRODUCT' | 'QUANTITY' | 'STRAIN_TAG';
  readonly message: string;
}

/** Both lists are in the order in which the products finished. */
export interface BulkCannabisUpdateResult {
  readonly requestedCount: number;
  readonly updatedProductIds: number[];
  readonly failed: BulkCannabisUpdateFailure[];
}

const PRODUCTS_AT_ONCE = 4;
const UPDATE_FAILED = 'Product update failed.';

export async function updateCannabisQuantities(
  api: ServiceCalls,
  productId: Id,
  request: CannabisQuantityUpdateRequest,
): Promise<unknown> {
  const checked = normalizeCannabisQuantityUpdateRequest(request);
  if (!checked) throw new Error('Enter valid cannabis and available quantities with an audit reason.');
  return api.patch(quantitiesPath(productId), checked, mutation('updateProduct', checked.requestKey));
}

/** Fails only for a request that is refused as a whole; the failure of one product is reported in the result. */
export async function bulkUpdateCannabisProducts(
  api: ServiceCalls,
  request: BulkUpdateCannabisProductsRequest,
): Promise<BulkCannabisUpdateResult> {
  const checked = normalizeBulkUpdateCannabisProductsRequest(request);
  if (!checked) throw new Error('Invalid bulk cannabis product update.');

  const { productIds } = checked;
  const result: BulkCannabisUpdateResult = { requestedCount: productIds.length, updatedProductIds: [], failed: [] };
  for (let start = 0; start < productIds.length; start += PRODUCTS_AT_ONCE) {
    const group = productIds.slice(start, start + PRODUCTS_AT_ONCE).map(async (productId) => {
      const failure = await updateOneProduct(api, productId, checked);
      if (failure) result.failed.push(failure);
      else result.updatedProductIds.push(productId);
    });
    await Promise.all(group);
  }
  return result;
}

async function updateOneProduct(
  api: ServiceCalls,
  productId: number,
  request: BulkUpdateCannabisProductsRequest,
): Promise<BulkCannabisUpdateFailure | null> {
  const { basePrice, medicalPrice, availableQuantity, strainTagId, storeId, reason } = request;
  // The package quantity is audited, so it goes with the stock count and not in the product's record.
  const { cannabisQuantity, ...compliance } = request.compliance ?? {};
  // The same request gives the same keys again, so that the service can tell a repeated run.
  const keyOf = (step: string) => `${request.requestKey}:${step}:${productId}`;

  let stage: BulkCannabisUpdateFailure['stage'] = 'LOAD';
  try {
    if (basePrice !== undefined || medicalPrice !== undefined || Object.keys(compliance).length > 0) {
      const product = await api.get(Endpoint.PRODUCT_BY_ID(productId), NO_CACHE);
      // The update replaces the whole record: built on nothing, it would blank the product.
      if (!isRecord(product)) return { productId, stage, message: UPDATE_FAILED };
      const record = buildBulkCannabisProductUpdatePayload(product, { basePrice, medicalPrice, compliance });
      stage = 'PRODUCT';
      const body = serializeCatalogProductUpdatePayload(record);
      await api.put(Endpoint.PRODUCT_UPDATE(productId), body, mutation('updateProduct', keyOf('product')));
    }
    if (cannabisQuantity !== undefined || availableQuantity !== undefined) {
      stage = 'QUANTITY';
      const body = withoutAbsent({ cannabisQuantity, availableQuantity, reason, requestKey: keyOf('quantity') });
      await api.patch(quantitiesPath(productId), body, mutation('updateProduct', body.requestKey));
    }
    if (strainTagId !== undefined) {
      stage = 'STRAIN_TAG';
      const body = { tagIds: strainTagId === null ? [] : [strainTagId], storeId, requestKey: keyOf('strain-tag') };
      await api.put(path`product-tags/products/${productId}`, body, mutation('updateProduct', body.requestKey));
    }
    return null;
  } catch (error) {
    return { productId, stage, message: errorMessage(error, UPDATE_FAILED) };
  }
}

function quantitiesPath(productId: Id): string {
  return path`product/${productId}/cannabis-quantities`;
}
