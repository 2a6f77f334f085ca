import { asRecord, recordsIn, trimmedText } from '@brivel/core/values';

function isAbsolute(address: string): boolean {
  return /^(https?:)?\/\//i.test(address);
}

function firstLink(images: unknown): string {
  const links = recordsIn(images).map((image) => trimmedText(image.imageLink));
  return links.find(Boolean) ?? '';
}

/**
 * The address of a product's picture, or null. A relative link lies in the store's folder (`bucketName` of its
 * settings) of the image store: pass `buildSettings.PRODUCT_IMAGE_CDN_BASE` as `imageBase`.
 */
export function resolveProductCardImageSrc(storeSettings: unknown, product: unknown, imageBase: string): string | null {
  const { tempImageUrl, imageLink, productImages, productImageList } = asRecord(product);
  const justUploaded = trimmedText(tempImageUrl);
  if (isAbsolute(justUploaded)) return justUploaded;

  const link = trimmedText(imageLink) || firstLink(productImages) || firstLink(productImageList);
  if (isAbsolute(link)) return link;

  const bucket = trimmedText(asRecord(storeSettings).bucketName);
  if (!link || !bucket || !imageBase) return null;
  return `${imageBase}${imageBase.endsWith('/') ? '' : '/'}${bucket}/${link}`;
}
