import { brivelApi } from '@brivel/api';
import { asRecord, isFiniteNumber, isPositiveId, type UnknownRecord } from '@brivel/core/values';
import { rldPackageProfileRepairInventoryId } from '@brivel/sale-rules';
import type { CannabisProduct } from '../product/product-facts';
import { savedProduct } from './edit-effects';
import { editorReads } from './editor-reads';
import { type CatalogPlaceId, mutate } from './mutate';

/** Goes into one request and nowhere else: never store, log or report the PIN. */
export interface ManagerPriceApproval {
  readonly managerId: number;
  readonly managerPin: string;
}

export function createProduct(
  storeId: CatalogPlaceId,
  menuId: CatalogPlaceId,
  payload: UnknownRecord,
): Promise<unknown> {
  return mutate(
    storeId,
    menuId,
    () => brivelApi.catalog.createProduct(payload),
    (reply) => {
      const { id } = asRecord(reply);
      return isFiniteNumber(id) && id > 0 ? { productIds: [id] } : 'lists';
    },
  );
}

/** What follows the save of a changed regulator package, or null. Throws, before anything is sent, if it can't follow. */
function packageRepair(storeId: CatalogPlaceId, previous: CannabisProduct | null | undefined, payload: UnknownRecord) {
  const inventoryId = rldPackageProfileRepairInventoryId(previous, payload);
  if (inventoryId === null) return null;
  if (!isPositiveId(storeId)) throw new Error('Select the product store before correcting its RLD package.');

  return async (): Promise<void> => {
    try {
      await brivelApi.cannabisCompliance.repairInventoryComplianceProfile(storeId, inventoryId);
    } catch (cause) {
      // Until it is rebuilt, the profile counts the old package against the purchase limits.
      const advice = `Product details were saved, but the compliance profile for RLD inventory ${inventoryId} could not be rebuilt. Retry Save before selling this product.`;
      throw new Error(cause instanceof Error ? `${advice} ${cause.message}` : advice, { cause });
    }
  };
}

/** Replaces the whole product. With `previous`, a changed regulator package has its profile rebuilt too. */
export function updateProduct(
  storeId: CatalogPlaceId,
  menuId: CatalogPlaceId,
  productId: number,
  payload: UnknownRecord,
  approval?: ManagerPriceApproval | null,
  previous?: CannabisProduct | null,
): Promise<unknown> {
  const save = async () => {
    const repair = packageRepair(storeId, previous, payload);
    const body = approval
      ? { ...payload, priceApprovalManagerId: approval.managerId, priceApprovalManagerPin: approval.managerPin }
      : payload;
    const reply = await brivelApi.catalog.updateProduct(productId, body);
    await repair?.();
    return reply;
  };
  return mutate(storeId, menuId, save, () => savedProduct(productId, payload));
}

export async function updateProductBasePrice(
  storeId: CatalogPlaceId,
  menuId: CatalogPlaceId,
  productId: number,
  basePrice: number,
  approval?: ManagerPriceApproval | null,
): Promise<unknown> {
  const product = await editorReads.fetchProduct(productId);
  return updateProduct(storeId, menuId, productId, { ...product, id: productId, basePrice }, approval);
}
