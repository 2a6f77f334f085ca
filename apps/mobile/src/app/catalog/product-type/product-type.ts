import type { RldComplianceTypeMapping } from '@brivel/api';
import { numberOr, trimmedText } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';

/** The service turns a category into the amounts that count against the state's limits; the device never does. */
export const RLD_PURCHASE_LIMIT_CATEGORIES: readonly { readonly value: string; readonly label: string }[] = [
  { value: 'FLOWER', label: 'Flower' },
  { value: 'CONCENTRATE', label: 'Concentrate / extract / vaporizer' },
  { value: 'EDIBLE_THC', label: 'Edible THC' },
  { value: 'TOPICAL', label: 'Topical' },
  { value: 'IMMATURE_PLANT', label: 'Immature plant' },
];

export interface RldTypedItem {
  readonly inventoryId: number;
  readonly productType: string;
}

/** Null unless the model names both a record of the regulator's inventory and its type. */
export function rldTypedItem(model: CannabisRecord | null | undefined): RldTypedItem | null {
  const inventoryId = numberOr(model?.rldInventoryId ?? model?.providerInventoryId, 0);
  const productType = trimmedText(model?.rldProductType) || trimmedText(model?.type);
  return inventoryId > 0 && productType ? { inventoryId, productType } : null;
}

export function rldSetupProductType(model: CannabisRecord | null | undefined): string | null {
  return rldTypedItem(model)?.productType ?? null;
}

const typeKey = (productType: string) => productType.trim().toLowerCase();

export function mappingOfType(mappings: readonly RldComplianceTypeMapping[], productType: string) {
  return mappings.find((mapping) => typeKey(mapping.productType) === typeKey(productType)) ?? null;
}
