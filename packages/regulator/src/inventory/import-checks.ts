import { textOf } from '@brivel/core/values';
import { isRldCatalogProductAvailable, isSoldOut, quantityOf, type RldCatalogProduct } from './product-stock';

/** One row of an import, as far as it tells whether the register must show it afterwards. */
export interface RldImportedProduct {
  readonly productName: string;
  readonly stockRoom?: string | null;
  readonly source: { readonly productId?: number | null; readonly availableQuantity?: number | string | null };
}

const NAMED_AT_MOST = 3;

const isOnSalesFloor = ({ stockRoom }: { readonly stockRoom?: unknown }) => (stockRoom ?? 'SALES') === 'SALES';

export function assertRldImportedProductsVisible(
  selections: readonly RldImportedProduct[],
  products: readonly RldCatalogProduct[],
): void {
  const visible = products
    .filter(isRldCatalogProductAvailable)
    .filter((product) => isOnSalesFloor(product) && (product.releaseStatus ?? 'RELEASED') === 'RELEASED');
  const visibleIds = new Set(visible.map(({ id }) => textOf(id)));
  const missing = selections
    .filter(isOnSalesFloor)
    .filter(({ source }) => source.availableQuantity == null || !isSoldOut(source))
    .filter(({ source }) => source.productId == null || !visibleIds.has(String(source.productId)));
  if (missing.length === 0) return;

  const names = missing.slice(0, NAMED_AT_MOST).map(({ productName }) => productName);
  if (missing.length > NAMED_AT_MOST) names.push('…');
  throw new Error(
    `Imported products are still missing from Sales Floor: ${names.join(', ')}. Retry to refresh the cards. Check their active status, release approval, and stock room if they remain missing.`,
  );
}

/** The empty text when there is nothing to tell. */
export function formatRldUnmappedProductDeactivationNotice(count: unknown): string {
  const whole = Math.trunc(quantityOf(count));
  if (!Number.isFinite(whole) || whole < 1) return '';
  return whole === 1
    ? '1 cannabis product was turned inactive because it has no mapped RLD inventory/barcode.'
    : `${whole} cannabis products were turned inactive because they have no mapped RLD inventory/barcode.`;
}
