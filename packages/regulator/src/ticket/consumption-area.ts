import type { RldInventoryItem } from '@brivel/api';
import { lowerCased } from '@brivel/core/values';
import { cannabisRecordOf, inventoryKeysOf, type RldCatalogProduct } from '../inventory/product-stock';

export function consumptionInventoryIds(inventory: readonly RldInventoryItem[]): Set<string> {
  return inventoryKeysOf(inventory);
}

export function productBelongsToConsumptionInventory(product: RldCatalogProduct, ids: ReadonlySet<string>): boolean {
  const record = cannabisRecordOf(product);
  if (!record) return false;
  return [record.providerInventoryId, record.inventoryId, record.barcodeId].some((id) => ids.has(lowerCased(id)));
}
