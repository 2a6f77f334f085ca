import { mobileRldBrowseMetaLines } from '@brivel/cannabis';
import { formatProductPrice } from '../price-label';
import type { ProductBrowserItem } from './browser-props';

export function priceLabelOf(product: ProductBrowserItem): string {
  const { rldPriceLabel, pricing, cashPrice, cardPrice, price } = product;
  return rldPriceLabel || formatProductPrice({ pricing, cashPrice, cardPrice, basePrice: price });
}

/** What the regulator says of the product; nothing for one that it doesn't describe. */
export function regulatorLinesOf(product: ProductBrowserItem): string[] {
  if (!product.rldProductType) return [];
  return mobileRldBrowseMetaLines({
    name: product.name,
    productType: product.rldProductType,
    barcode: product.rldBarcode ?? '',
    strain: product.rldStrain ?? '',
    inventoryId: product.rldInventoryId ?? '',
    availableQuantity: product.rldAvailableQuantity ?? '',
    saleUnit: product.rldSaleUnit ?? '',
    packageContent: product.rldPackageContent ?? '',
    totalThcPercent: product.rldTotalThcPercent ?? '',
    expirationDate: product.rldExpirationDate ?? '',
    medicalOnly: product.medicalOnly === true,
  });
}

export function stockLineOf(product: ProductBrowserItem): string {
  const remaining = product.storeAvailableQuantity ?? product.quantity ?? (product.rldAvailableQuantity || '—');
  return `Package: ${product.rldPackageContent || '—'} · Remaining: ${remaining}`;
}
