import { asList, asRecord, positiveIdOf, toggled } from '@brivel/core/values';

export type ProductReleaseStatus = 'PENDING_RELEASE' | 'RELEASED';

/** The price tier of a product as the service or the register holds it. */
export function productPriceTierId(product: unknown): number | null {
  const { priceTierId, priceTierModelList } = asRecord(product);
  return positiveIdOf(priceTierId ?? asRecord(asList(priceTierModelList)[0]).id);
}

export function productPriceTierUpdate(
  product: unknown,
  priceTierId: number | null,
): { priceTierId: number | null; priceTierUpdate: boolean } {
  return { priceTierId, priceTierUpdate: productPriceTierId(product) !== priceTierId };
}

/** No caller in the app. */
export function productReleaseStatusForEditor(
  status: string | null | undefined,
  pending?: boolean | null,
): ProductReleaseStatus {
  return pending || status === 'PENDING_RELEASE' ? 'PENDING_RELEASE' : 'RELEASED';
}

/** No caller in the app. */
export function toggleCatalogIdSelection(ids: readonly number[], id: number): number[] {
  return toggled(ids, id);
}
