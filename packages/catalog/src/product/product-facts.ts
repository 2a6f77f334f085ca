import { asList, isRecord } from '@brivel/core/values';
import type { CannabisRecord, ProductDetail } from '@brivel/records';

export interface CannabisProduct {
  readonly productCannabisModel?: CannabisRecord | null;
  readonly productCannabis?: CannabisRecord | null;
}

/** Under its present name, else under its older one. */
export function productCannabisRecord(product: CannabisProduct): CannabisRecord | null {
  return product.productCannabisModel ?? product.productCannabis ?? null;
}

export function productMenuId(product: ProductDetail): number | null {
  return product.menuId ?? product.categoryModel?.menuId ?? null;
}

export const isProductDetail = (value: unknown): value is ProductDetail => isRecord(value) && 'id' in value;

/** Fails for an empty reply, which would be sold as a product without a price or saved as one without a name. */
export function requireProduct(reply: unknown): ProductDetail {
  if (!isProductDetail(reply)) throw new Error('The service sent no product.');
  return reply;
}

/** The records of a list that the service promises, and may yet answer with no content. */
export function listedRecords<Entry>(list: readonly Entry[] | null | undefined): Entry[] {
  return Array.isArray(list) ? list.filter((entry): boolean => isRecord(entry)) : [];
}

export function productsIn(reply: unknown): ProductDetail[] {
  return asList(reply).filter(isProductDetail);
}
