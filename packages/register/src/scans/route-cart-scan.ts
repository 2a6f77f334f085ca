import { couponCodeFromScan, isExplicitCouponScan } from '@brivel/sale-rules';
import type { ProductCardView } from '../view-model/view-model.types';

export type CartScanRoute =
  | { readonly type: 'empty' | 'identity' }
  | { readonly type: 'product'; readonly productId: number }
  | { readonly type: 'coupon'; readonly code: string };

type ScannableProduct = Pick<ProductCardView, 'id' | 'rldBarcode' | 'rldInventoryId'>;

/** The header of a licence's barcode, or the field of its number. */
const IDENTITY_DATA = /ANSI |AAMVA|\bDAQ./;

/** What was scanned. Identity comes first, so that a licence is never looked up as a coupon. */
export function routeCartScan(scanned: string, products: readonly ScannableProduct[]): CartScanRoute {
  const text = scanned.trim();
  if (!text) return { type: 'empty' };
  if (IDENTITY_DATA.test(text)) return { type: 'identity' };

  const product = products.find(({ rldBarcode, rldInventoryId }) => rldBarcode === text || rldInventoryId === text);
  if (product && !isExplicitCouponScan(text)) return { type: 'product', productId: product.id };

  const code = couponCodeFromScan(text);
  return code ? { type: 'coupon', code } : { type: 'empty' };
}
