/*
 * Decides which of the regulator's records still need a product, and suggests a name for each.
 */
import type { RldPendingSetupItem } from '@brivel/api';
import { suggestedRldBulkProductName } from '@brivel/cannabis';

/** Its product is on the menu already, and only the compliance profile is missing. */
export const needsRldProfileRepair = ({ setupStatus }: RldPendingSetupItem): boolean => setupStatus === 'READY';

/**
 * Without `catalogIds`, a record with any positive product id counts as done. An empty set instead
 * means that no product is on the menu.
 */
export function rldProductsAwaitingImport(
  rows: readonly RldPendingSetupItem[],
  catalogIds?: ReadonlySet<number> | null,
): RldPendingSetupItem[] {
  return rows.filter((row) => {
    if (row.productId === null || !(row.productId > 0)) return true;
    return catalogIds != null && !needsRldProfileRepair(row) && !catalogIds.has(row.productId);
  });
}

export function mobileRldImportName({ productName, strainName, inventoryId }: RldPendingSetupItem): string {
  // Blank names fall through to the next choice, so the result is not empty.
  const clarified = suggestedRldBulkProductName(productName, strainName);
  return clarified || productName.trim() || strainName.trim() || `RLD product ${inventoryId}`;
}
