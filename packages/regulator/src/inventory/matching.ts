import type { RldInventoryItem } from '@brivel/api';
import { lowerCased, numberOr } from '@brivel/core/values';
import {
  barcodeKeys,
  cannabisInventoryKeys,
  cannabisRecordOf,
  hasExplicitRldInventoryMapping,
  hasLiveRldInventoryMapping,
  inventoryIdKeys,
  inventoryKeysOf,
  isCannabisProduct,
  isInStock,
  isRldCatalogProductAvailable,
  isSoldOut,
  quantityOf,
  type RldCatalogProduct,
} from './product-stock';

type LocationId = number | string | null | undefined;

/** What tells one package from another. */
function recordKeyOf(item: RldInventoryItem): string {
  return lowerCased(item.barCode) || lowerCased(item.inventoryId);
}

function indexByKey<Product extends RldCatalogProduct>(products: readonly Product[]): Map<string, Product[]> {
  const buckets = new Map<string, Product[]>();
  for (const product of products) {
    for (const key of new Set(cannabisInventoryKeys(product))) {
      const bucket = buckets.get(key);
      if (bucket) bucket.push(product);
      else buckets.set(key, [product]);
    }
  }
  return buckets;
}

/** Each sign outweighs all the later ones together. Only available products are scored, so all are active. */
function matchScore(product: RldCatalogProduct, item: RldInventoryItem, locationKey: string): number {
  const price = quantityOf(product.basePrice ?? product.price);
  return (
    (barcodeKeys(product).includes(lowerCased(item.barCode)) ? 16 : 0) +
    (inventoryIdKeys(product).includes(lowerCased(item.inventoryId)) ? 8 : 0) +
    (locationKey !== '' && locationKey === lowerCased(cannabisRecordOf(product)?.locationId) ? 4 : 0) +
    (Number.isFinite(price) && price > 0 ? 1 : 0)
  );
}

/** A product found by its barcode alone learns the inventory id, which the quote and the dispense need. */
function withInventoryId<Product extends RldCatalogProduct>(product: Product, item: RldInventoryItem): Product {
  const record = cannabisRecordOf(product);
  if (!record || hasExplicitRldInventoryMapping(product) || !lowerCased(item.inventoryId)) return product;
  const mapped = {
    ...record,
    rldInventoryId: record.rldInventoryId ?? item.inventoryId,
    providerInventoryId: record.providerInventoryId ?? item.inventoryId,
  };
  return product.productCannabisModel == null
    ? { ...product, productCannabis: mapped }
    : { ...product, productCannabisModel: mapped };
}

/** One product for each package in stock, in the inventory's order, and then the merchandise. */
export function selectCatalogProductsForLiveRldInventory<Product extends RldCatalogProduct>(
  products: readonly Product[],
  inventory: readonly RldInventoryItem[],
  locationId?: LocationId,
): Product[] {
  const available = products.filter(isRldCatalogProductAvailable);
  const buckets = indexByKey(available);
  const locationKey = lowerCased(locationId);
  const handled = new Set<string>();
  const used = new Set<Product>();
  const matched: Product[] = [];

  for (const item of inventory) {
    const recordKey = recordKeyOf(item);
    if (isSoldOut(item) || !recordKey || handled.has(recordKey)) continue;
    handled.add(recordKey);

    const [best] = [item.barCode, item.inventoryId]
      .flatMap((key) => buckets.get(lowerCased(key)) ?? [])
      .filter((product) => !used.has(product))
      .map((product) => ({ product, score: matchScore(product, item, locationKey) }))
      .sort((a, b) => b.score - a.score || numberOr(a.product.id, 0) - numberOr(b.product.id, 0));
    if (!best) continue;
    used.add(best.product);
    matched.push(withInventoryId(best.product, item));
  }
  return [...matched, ...available.filter((product) => !isCannabisProduct(product))];
}

/** What the register may show. When stock exists but nothing matches, looser rules keep the shelf from going empty. */
export function scopeProductsForMobileRldInventory<Product extends RldCatalogProduct>(
  products: readonly Product[],
  inventory: readonly RldInventoryItem[] | null | undefined,
  locationId?: LocationId,
): Product[] {
  const available = products.filter(isRldCatalogProductAvailable);
  const merchandiseAnd = (isMapped: (product: Product) => boolean) =>
    available.filter((product) => !isCannabisProduct(product) || isMapped(product));
  if (!inventory) return merchandiseAnd(hasExplicitRldInventoryMapping);

  const selection = selectCatalogProductsForLiveRldInventory(available, inventory, locationId);
  if (!inventory.some(isInStock) || selection.some(isCannabisProduct)) return selection;

  const liveKeys = inventoryKeysOf(inventory.filter((item) => !isSoldOut(item)));
  const liveMapped = merchandiseAnd((product) => hasLiveRldInventoryMapping(product, liveKeys));
  return liveMapped.some(isCannabisProduct) ? liveMapped : merchandiseAnd(hasExplicitRldInventoryMapping);
}

/** The products that a location's managers may edit. A location that is no number is none of the regulator's. */
export function selectRldCatalogProductsForAdministration<Product extends RldCatalogProduct>(
  products: readonly Product[],
  locationId: LocationId,
  { onlyActive = false }: { readonly onlyActive?: boolean } = {},
): Product[] {
  const locationKey = lowerCased(locationId);
  return products.filter((product) => {
    if (onlyActive && product.active === false) return false;
    const own = lowerCased(cannabisRecordOf(product)?.locationId);
    if (!locationKey || !own || own === locationKey) return true;
    return !/^\d+$/.test(own) && hasExplicitRldInventoryMapping(product);
  });
}

/** No caller in the app. */
export function countDistinctLiveRldInventoryProducts(inventory: readonly RldInventoryItem[]): number {
  return new Set(inventory.filter(isInStock).map(recordKeyOf).filter(Boolean)).size;
}
