import type { RldInventoryItem } from '@brivel/api';
import { asRecord, lowerCased } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';

/** A product as the service lists it or as the register maps it, as far as its stock and its package go. */
export interface RldCatalogProduct {
  readonly id?: unknown;
  readonly active?: unknown;
  readonly basePrice?: unknown;
  readonly price?: unknown;
  readonly quantity?: unknown;
  readonly stockRoom?: unknown;
  readonly releaseStatus?: unknown;
  readonly productCannabisModel?: unknown;
  readonly productCannabis?: unknown;
}

const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

/** An unknown quantity is NaN, which is neither above 0 nor at most 0: not in stock, and not sold out either. */
export function quantityOf(value: unknown): number {
  if (typeof value === 'number') return value;
  if (value === null) return 0;
  if (typeof value !== 'string') return Number.NaN;
  const text = value.trim();
  return text === '' || DECIMAL.test(text) ? Number(text) : Number.NaN;
}

export function isInStock(item: Pick<RldInventoryItem, 'availableQuantity'>): boolean {
  return quantityOf(item.availableQuantity) > 0;
}

export function isSoldOut(item: Pick<RldInventoryItem, 'availableQuantity'>): boolean {
  return quantityOf(item.availableQuantity) <= 0;
}

export function cannabisRecordOf(product: RldCatalogProduct): CannabisRecord | null {
  const record = product.productCannabisModel ?? product.productCannabis;
  return record == null ? null : asRecord(record);
}

export function isCannabisProduct(product: RldCatalogProduct): boolean {
  return cannabisRecordOf(product) !== null;
}

export function stockQuantity(product: RldCatalogProduct): number | null {
  const record = cannabisRecordOf(product);
  const stated =
    record?.storeAvailableQuantity ?? record?.rldAvailableQuantity ?? record?.remainingQuantity ?? product.quantity;
  const quantity = quantityOf(stated ?? undefined);
  return Number.isFinite(quantity) ? quantity : null;
}

export function isRldCatalogProductAvailable(product: RldCatalogProduct): boolean {
  if (product.active === false) return false;
  if (!isCannabisProduct(product)) return true;
  const stock = stockQuantity(product);
  return stock === null || stock > 0;
}

/** The three places that may name the regulator's inventory id; a missing one is the empty text. */
export function inventoryIdKeys(product: RldCatalogProduct): string[] {
  const { providerInventoryId, rldInventoryId, complianceProfile } = cannabisRecordOf(product) ?? {};
  return [providerInventoryId, rldInventoryId, asRecord(complianceProfile).providerInventoryId].map(lowerCased);
}

/** The two places that may name the package's barcode; a missing one is the empty text. */
export function barcodeKeys(product: RldCatalogProduct): string[] {
  const { barcodeId, rldBarCode } = cannabisRecordOf(product) ?? {};
  return [barcodeId, rldBarCode].map(lowerCased);
}

export function cannabisInventoryKeys(product: RldCatalogProduct): string[] {
  return [...inventoryIdKeys(product), ...barcodeKeys(product)].filter(Boolean);
}

/** A barcode alone is no explicit mapping. */
export function hasExplicitRldInventoryMapping(product: RldCatalogProduct): boolean {
  return inventoryIdKeys(product).some(Boolean);
}

export function hasLiveRldInventoryMapping(product: RldCatalogProduct, liveKeys: ReadonlySet<string>): boolean {
  return cannabisInventoryKeys(product).some((key) => liveKeys.has(key));
}

/** Every inventory id and barcode of these records. */
export function inventoryKeysOf(inventory: readonly RldInventoryItem[]): Set<string> {
  const keys = inventory.flatMap((item) => [lowerCased(item.inventoryId), lowerCased(item.barCode)]);
  return new Set(keys.filter(Boolean));
}
