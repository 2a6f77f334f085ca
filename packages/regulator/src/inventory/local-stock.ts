import { asRecord, isFiniteNumber, textOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import { withoutNoise } from '@brivel/sale-rules';
import { stockQuantity, type RldCatalogProduct } from './product-stock';

export interface RldLocalStockEntry {
  readonly quantity: number;
  /** Epoch milliseconds of the sale that set it. */
  readonly updatedAt: number;
}

/** By product id: what the sales on this device have left since the inventory was last retrieved. */
export type RldLocalStock = Readonly<Record<string, RldLocalStockEntry>>;

export interface RldSoldLine {
  readonly productId?: number | null;
  readonly quantity?: number | null;
}

/** Local stock only ever lowers the service's figure. */
export function applyRldLocalStock<Product extends RldCatalogProduct>(
  products: readonly Product[],
  localStock: RldLocalStock,
): Product[] {
  if (Object.keys(localStock).length === 0) return [...products];
  return products.map((product) => {
    const local = localStock[textOf(product.id)]?.quantity;
    if (!isFiniteNumber(local)) return product;
    const quantity = Math.max(0, Math.min(stockQuantity(product) ?? local, local));
    const restocked = (record: unknown) => ({ ...asRecord(record), storeAvailableQuantity: quantity });
    return {
      ...product,
      quantity,
      ...(product.productCannabisModel != null && { productCannabisModel: restocked(product.productCannabisModel) }),
      ...(product.productCannabis != null && { productCannabis: restocked(product.productCannabis) }),
    };
  });
}

export function recordRldLocalSale(
  localStock: RldLocalStock,
  products: readonly RldCatalogProduct[],
  lines: readonly RldSoldLine[],
  updatedAt = device.clock.now(),
): RldLocalStock {
  const next = { ...localStock };
  for (const { productId, quantity } of lines) {
    if (productId == null || !isFiniteNumber(quantity) || quantity <= 0) continue;
    const key = String(productId);
    const product = products.find(({ id }) => textOf(id) === key);
    const known = [next[key]?.quantity, product && stockQuantity(product)].filter(isFiniteNumber);
    if (known.length === 0) continue;
    next[key] = { quantity: Math.max(0, withoutNoise(Math.min(...known) - quantity)), updatedAt };
  }
  return next;
}

/** A retrieved inventory already holds the sales that were made before its retrieval began. */
export function localStockSince(localStock: RldLocalStock, startedAt: number): RldLocalStock {
  return Object.fromEntries(Object.entries(localStock).filter(([, entry]) => entry.updatedAt >= startedAt));
}
