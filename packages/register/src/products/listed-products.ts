import { cannabisProductClassification } from '@brivel/cannabis';
import type { PosProduct, ProductDetail } from '@brivel/records';

/** Each product once, at its first place and in its newest form. A thinner copy never makes it unregulated. */
export function mergeProducts(current: readonly PosProduct[], incoming: readonly PosProduct[]): PosProduct[] {
  const byId = new Map<number, PosProduct>();
  for (const product of [...current, ...incoming]) {
    const earlier = byId.get(product.id);
    const wasRegulated = earlier !== undefined && cannabisProductClassification(earlier) === 'REGULATED';
    byId.set(product.id, wasRegulated ? { ...product, cannabisClassification: 'REGULATED' } : product);
  }
  return [...byId.values()];
}

/** Stands in for a product's detail when that can't be fetched. It has no options. */
export function catalogProductToRecord(product: PosProduct): ProductDetail {
  const cashPrice = product.cashPrice ?? product.price;
  return {
    id: product.id,
    name: product.name,
    shortDescription: product.description,
    basePrice: cashPrice,
    cashPrice,
    cardPrice: product.cardPrice ?? null,
    medicalPrice: product.medicalPrice ?? null,
    pricing: product.pricing ?? null,
    imageLink: product.imageUrl,
    active: product.active,
    dineInOnly: product.dineInOnly ?? undefined,
    allowedOrderTypeIds: product.allowedOrderTypeIds,
    categoryModel: { id: product.categoryId, active: true },
    cannabisClassification: product.cannabisClassification,
    productCannabisModel: product.productCannabisModel ?? product.productCannabis ?? null,
    productCannabis: product.productCannabis ?? null,
  };
}
