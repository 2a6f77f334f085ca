import { isRldCannabisRecord, withRldCannabisAliases } from '@brivel/cannabis';
import { isPositiveId, isRecord, trimmedText } from '@brivel/core/values';

type Product = { productCannabisModel?: unknown; productCannabis?: unknown } | null | undefined;

function packageOf(product: Product) {
  const record = product?.productCannabisModel ?? product?.productCannabis;
  if (!isRecord(record)) return null;

  const { cannabisQuantity, uom, rldInventoryId, providerInventoryId } = withRldCannabisAliases(record);
  return {
    fromRegulator: isRldCannabisRecord(record),
    quantity: cannabisQuantity == null || cannabisQuantity === '' ? null : Number(cannabisQuantity),
    unit: trimmedText(uom).toLowerCase(),
    inventoryId: Number(rldInventoryId ?? providerInventoryId),
  };
}

/** The regulator batch whose compliance profile must be rebuilt because an edit changed its package, or null. */
export function rldPackageProfileRepairInventoryId(previous: Product, next: Product): number | null {
  const before = packageOf(previous);
  const after = packageOf(next);
  if (!before?.fromRegulator || !after) return null;
  if (before.quantity === after.quantity && before.unit === after.unit) return null;

  const { inventoryId } = before;
  if (isPositiveId(inventoryId) && inventoryId === after.inventoryId) return inventoryId;
  throw new Error('Reload this product before correcting its RLD package. The inventory batch could not be verified.');
}
