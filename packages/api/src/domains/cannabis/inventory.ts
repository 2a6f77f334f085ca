import { asRecord } from '@brivel/core/values';
import type { CannabisRoomType, RldTransitionStatus } from '@brivel/records';
import { WAIT_MS } from '../../client';
import type { Id } from '../../paths';
import { operations, type RequestBody, type ServiceCalls } from '../support';
import {
  catalogWrite,
  COMPLIANCE_WRITE,
  compliancePath,
  inventoryPath,
  ordersWrite,
  READ_OF_STATE,
  SINGLE_ATTEMPT,
  transitionStatusPath,
  UNCACHED_READ,
} from './compliance-calls';
import { isConsumptionAreaConnected } from './consumption-area';
import type { RldInventorySetupRequest } from './inventory-setup';
import type {
  ConsumptionAreaSnapshot,
  PurchaseCostSaveRequest,
  PurchaseCostView,
  RldInventoryReply,
  RldInventorySyncResult,
} from './inventory.types';
import { withRldSyncFailureContext } from './sync-failure';

export function inventoryOperations(api: ServiceCalls) {
  const inventory = (storeId: Id, roomType: CannabisRoomType = 'retail') =>
    api.get<RldInventoryReply>(inventoryPath(storeId, roomType), READ_OF_STATE);
  const syncRldInventory = (storeId: Id, body: RequestBody) =>
    api.post(inventorySyncPath(storeId), body, catalogWrite('createProduct'));
  const syncUatInventory = (storeId: Id, body: RequestBody) =>
    api.post(compliancePath`admin/stores/${storeId}/rld/uat-inventory-sync`, body, catalogWrite('createProduct'));

  /** A failure says which of the two steps it belongs to, for the report that is filed about it. */
  async function syncRldInventoryAndRetrieve(storeId: Id, body: RequestBody, roomType: CannabisRoomType = 'retail') {
    const synced = await syncRldInventory(storeId, body).catch((error: unknown) => {
      throw withRldSyncFailureContext(error, 'inventory-sync', 'POST', inventorySyncPath(storeId));
    });
    try {
      const retrieved = await inventory(storeId, roomType);
      // Taken for a store without stock, it would empty the register's shelves for hours.
      if (!Array.isArray(retrieved?.inventory)) throw new Error('Inventory response is missing inventory.');
      return syncResult(synced, retrieved, roomType);
    } catch (error) {
      throw withRldSyncFailureContext(error, 'inventory-retrieval', 'GET', inventoryPath(storeId, roomType));
    }
  }

  async function syncUatInventoryAndRetrieve(storeId: Id, body: RequestBody, roomType: CannabisRoomType = 'retail') {
    const synced = await syncUatInventory(storeId, body);
    return syncResult(synced, await inventory(storeId, roomType), roomType);
  }

  /** Never fails: what went wrong is the snapshot's `error`. */
  async function consumptionAreaSnapshot(storeId: Id): Promise<ConsumptionAreaSnapshot> {
    let status: RldTransitionStatus | null = null;
    try {
      status = (await api.get<RldTransitionStatus | undefined>(transitionStatusPath(storeId), UNCACHED_READ)) ?? null;
      if (!isConsumptionAreaConnected(status)) return { status, inventory: [], error: null };
      const items = itemsOf(await inventory(storeId, 'consumption'));
      return { status, inventory: items.filter((item) => Number(item.availableQuantity) > 0), error: null };
    } catch (error) {
      const message = error instanceof Error ? error.message : 'Consumption-area access could not be checked.';
      return { status, inventory: [], error: message };
    }
  }

  return operations({
    inventory,
    syncRldInventory,
    syncUatInventory,
    syncRldInventoryAndRetrieve,
    syncUatInventoryAndRetrieve,
    consumptionAreaSnapshot,
    prepareRldInventoryForSale: (storeId: Id, inventoryId: Id) =>
      api.post(
        compliancePath`admin/stores/${storeId}/inventory/${inventoryId}/prepare-sale`,
        {},
        // A guest waits at the counter. Prepared twice, it is prepared once.
        { ...catalogWrite('updateProduct'), answerWithinMs: WAIT_MS.staff },
      ),
    completeRldInventorySetup: (storeId: Id, body: RldInventorySetupRequest) =>
      api.post(compliancePath`admin/stores/${storeId}/rld/inventory-setup`, body, catalogWrite('updateProduct')),
    repairInventoryComplianceProfile: (storeId: Id, inventoryId: Id) =>
      api.post(
        compliancePath`admin/stores/${storeId}/inventory/${inventoryId}/compliance-profile/repair`,
        {},
        COMPLIANCE_WRITE,
      ),
    correctInventoryPotency: (storeId: Id, inventoryId: Id, body: RequestBody) =>
      api.patch(
        compliancePath`stores/${storeId}/inventory/${inventoryId}/potency-correction`,
        body,
        ordersWrite('correctInventoryPotency'),
      ),
    correctInventoryReportingHold: (storeId: Id, inventoryId: Id, body: RequestBody) =>
      api.patch(
        compliancePath`stores/${storeId}/inventory/${inventoryId}/reporting-hold`,
        body,
        ordersWrite('correctInventoryReportingHold'),
      ),
    purchaseCost: (storeId: Id, productId: Id) =>
      api.get<PurchaseCostView>(compliancePath`stores/${storeId}/products/${productId}/purchase-cost`, {
        ...UNCACHED_READ,
        joinsRunning: true,
      }),
    savePurchaseCost: (storeId: Id, productId: Id, body: PurchaseCostSaveRequest) =>
      api.post<PurchaseCostView>(
        compliancePath`stores/${storeId}/products/${productId}/purchase-cost`,
        body,
        SINGLE_ATTEMPT,
      ),
  });
}

function inventorySyncPath(storeId: Id): string {
  return compliancePath`admin/stores/${storeId}/rld/inventory-sync`;
}

function syncResult(
  synced: unknown,
  retrieved: RldInventoryReply | undefined,
  requested: CannabisRoomType,
): RldInventorySyncResult {
  return { ...asRecord(synced), roomType: retrieved?.roomType ?? requested, inventory: itemsOf(retrieved) };
}

function itemsOf(reply: RldInventoryReply | undefined) {
  return reply?.inventory ?? [];
}
