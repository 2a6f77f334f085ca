import { brivelApi } from '@brivel/api';
import { buildSettings } from '@brivel/core';
import type { ProductDetail } from '@brivel/records';
import { resolveProductCardImageSrc } from '@brivel/sale-rules';
import { useEffect, useState } from 'react';

/** The address of the product's picture. A relative link needs the account's settings, and is null until they come. */
export function useProductImage(product: ProductDetail): string | null {
  const [accountSettings, setAccountSettings] = useState<unknown>(null);
  const addressWith = (settings: unknown) =>
    resolveProductCardImageSrc(settings, product, buildSettings.PRODUCT_IMAGE_CDN_BASE);
  const hasLink = Boolean(product.imageLink || product.productImages?.length || product.productImageList?.length);
  const needsSettings = hasLink && addressWith(null) === null;

  useEffect(() => {
    if (!needsSettings) return;
    // Without them the placeholder stays, which holds up no sale.
    brivelApi.workspace.fetchAccountSettings().then(setAccountSettings, () => {});
  }, [needsSettings]);

  return addressWith(accountSettings);
}
