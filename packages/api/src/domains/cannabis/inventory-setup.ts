import { numberOr, positiveIdOf, recordsIn, statedNumber, textOf, type UnknownRecord } from '@brivel/core/values';
import type { StockRoom } from '@brivel/records';
import type { RldInventoryItem, RldInventorySyncResult } from './inventory.types';

/** A regulator record whose product still needs setting up. A text that the service doesn't state is empty. */
export interface RldPendingSetupItem {
  readonly inventoryId: number;
  readonly productId: number | null;
  /** "READY" when the product itself is set up; anything else, such as "PENDING_SETUP", when it isn't. */
  readonly setupStatus: string;
  readonly productName: string;
  readonly strainName: string;
  readonly productType: string;
  readonly barCode: string;
  readonly availableQuantity: number | null;
  readonly saleUnit: string;
  readonly packageContentQuantity: number | null;
  readonly packageContentUnit: string;
  readonly totalThcMgPerPackage: number | null;
  readonly totalThcMgPerMl: number | null;
  readonly totalThcMgPerGram: number | null;
  readonly totalThcPercent: number | null;
  readonly medicalOnly: boolean;
}

export interface RldInventorySyncReply {
  readonly pendingSetup: readonly RldPendingSetupItem[];
  /** Where imported products go. */
  readonly categoryId: number;
  /** Products that the service turned inactive because no regulator record maps to them. */
  readonly deactivatedCount: number;
  readonly inventory: readonly RldInventoryItem[] | null;
}

export interface RldInventorySetupRequest {
  readonly menuId: number;
  readonly inventoryId: number;
  readonly categoryId: number;
  readonly productName: string;
  readonly active: boolean;
  readonly acceptWithoutPrice: boolean;
  readonly stockRoom: StockRoom;
}

/** Without its inventory id a record can be neither imported nor repaired. */
function readPendingItem(item: UnknownRecord): RldPendingSetupItem[] {
  const inventoryId = statedNumber(item.inventoryId);
  if (inventoryId === null) return [];
  return [
    {
      inventoryId,
      productId: positiveIdOf(item.productId),
      setupStatus: textOf(item.setupStatus),
      productName: textOf(item.productName),
      strainName: textOf(item.strainName),
      productType: textOf(item.productType),
      barCode: textOf(item.barCode),
      availableQuantity: statedNumber(item.availableQuantity),
      saleUnit: textOf(item.saleUnit),
      packageContentQuantity: statedNumber(item.packageContentQuantity),
      packageContentUnit: textOf(item.packageContentUnit),
      totalThcMgPerPackage: statedNumber(item.totalThcMgPerPackage),
      totalThcMgPerMl: statedNumber(item.totalThcMgPerMl),
      totalThcMgPerGram: statedNumber(item.totalThcMgPerGram),
      totalThcPercent: statedNumber(item.totalThcPercent),
      medicalOnly: item.medicalOnly === true,
    },
  ];
}

export function readRldInventorySync(result: RldInventorySyncResult): RldInventorySyncReply {
  return {
    pendingSetup: recordsIn(result.pendingSetup).flatMap(readPendingItem),
    categoryId: numberOr(result.categoryId, 0),
    deactivatedCount: numberOr(result.deactivatedCount, 0),
    inventory: Array.isArray(result.inventory) ? result.inventory : null,
  };
}
