import type { CartLineItem } from '@brivel/records';
import { authoritativeProductStockQuantity, type StockedProduct, withoutNoise } from '@brivel/sale-rules';
import { productCannabisRecord } from '../product/product-facts';

type ShelvedProduct = StockedProduct & { readonly id: number };
type SoldLine = Pick<CartLineItem, 'productId' | 'quantity' | 'lineType'>;

/** A bundle's parent line is left out: its `productId` is the bundle's, and its children are the goods. */
function quantitiesByProduct(cart: readonly SoldLine[]): Map<number, number> {
  const quantities = new Map<number, number>();
  for (const { productId, quantity, lineType } of cart) {
    if (lineType === 'bundle_parent' || !(productId > 0) || !Number.isFinite(quantity) || quantity <= 0) continue;
    quantities.set(productId, withoutNoise((quantities.get(productId) ?? 0) + quantity));
  }
  return quantities;
}

export function isCatalogProductOutOfStock(product: StockedProduct): boolean {
  const stock = authoritativeProductStockQuantity(product);
  return stock !== null && stock <= 0;
}

/** The first product of which the cart asks for more than is known to be there. */
export function mobileCartLocalStockViolation<Product extends ShelvedProduct>(
  products: readonly Product[],
  cart: readonly SoldLine[],
): Product | null {
  const quantities = quantitiesByProduct(cart);
  const exceeded = products.find((product) => {
    const wanted = quantities.get(product.id);
    return wanted !== undefined && wanted > (authoritativeProductStockQuantity(product) ?? Infinity);
  });
  return exceeded ?? null;
}

function afterSelling<Product extends ShelvedProduct>(product: Product, sold: number | undefined): Product {
  if (sold === undefined) return product;
  const record = productCannabisRecord(product);
  const stock = authoritativeProductStockQuantity(product);
  if (!record || stock === null) return product;

  const left = Math.max(0, withoutNoise(stock - sold));
  const countsStock =
    (record.storeAvailableQuantity ?? record.rldAvailableQuantity ?? record.remainingQuantity) != null;
  const lowered = countsStock ? { ...record, storeAvailableQuantity: left } : record;
  return {
    ...product,
    ...(product.quantity != null && { quantity: left }),
    ...(product.productCannabisModel && { productCannabisModel: lowered }),
    ...(product.productCannabis && { productCannabis: lowered }),
  };
}

/** Lowers cannabis stock before the service's next reply does. The very same list comes back when none changed. */
export function applyCompletedSaleToCatalogProducts<Product extends ShelvedProduct>(
  products: readonly Product[],
  cart: readonly SoldLine[],
): readonly Product[] {
  const quantities = quantitiesByProduct(cart);
  const lowered = products.map((product) => afterSelling(product, quantities.get(product.id)));
  return lowered.every((product, index) => product === products[index]) ? products : lowered;
}
