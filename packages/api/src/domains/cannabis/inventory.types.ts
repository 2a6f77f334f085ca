import type { PurchaseCostDetails } from '@brivel/cannabis';
import type { CannabisRoomType, RldTransitionStatus } from '@brivel/records';

/** One record of the regulator's inventory. Fields that aren't named here are carried along. */
export interface RldInventoryItem {
  readonly inventoryId?: string | number | null;
  readonly barCode?: string | null;
  readonly availableQuantity?: number | string | null;
  readonly [field: string]: unknown;
}

export interface RldInventoryReply {
  readonly roomType?: CannabisRoomType | null;
  readonly inventory?: RldInventoryItem[] | null;
}

/** The service's whole sync reply (`categoryId`, `deactivatedCount`, `pendingSetup` …) and the inventory read after it. */
export interface RldInventorySyncResult {
  readonly roomType: CannabisRoomType;
  readonly inventory: RldInventoryItem[];
  readonly [field: string]: unknown;
}

export interface ConsumptionAreaSnapshot {
  /** Null when it could not be read. */
  readonly status: RldTransitionStatus | null;
  /** The items of the consumption room that are in stock. */
  readonly inventory: RldInventoryItem[];
  readonly error: string | null;
}

export interface PurchaseCostRevision {
  readonly id: number;
  readonly details: PurchaseCostDetails;
  readonly totalCost: number;
  readonly saleQuantity: number;
  readonly unitCost: number;
  readonly saleUnit: string;
  /** Epoch milliseconds. */
  readonly savedAt: number;
  readonly actorId: number | null;
}

export interface PurchaseCostView {
  readonly batchKey: string;
  readonly saleUnit: string;
  readonly productCostUpdatedAt: number | null;
  readonly current: PurchaseCostRevision | null;
  readonly history: PurchaseCostRevision[];
}

/** The two expectations name the view that the entry was made against; the service refuses an outdated one. */
export interface PurchaseCostSaveRequest {
  readonly batchKey: string;
  readonly expectedRevisionId: number | null;
  readonly expectedProductCostUpdatedAt: number | null;
  readonly details: PurchaseCostDetails;
  readonly requestKey: string;
}
