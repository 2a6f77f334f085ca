import { brivelApi, productPriceTierId } from '@brivel/api';
import { catalogRepository } from '@brivel/catalog';
import type { ProductDetail } from '@brivel/records';

const { catalog } = brivelApi;

async function withItsPriceTier(product: ProductDetail, menuId: number): Promise<ProductDetail> {
  const tierId = productPriceTierId(product);
  if (tierId === null || product.priceTierModelList?.some(({ id }) => Number(id) === tierId)) return product;
  // Without its tier the product has no price, and its lines count as unavailable.
  const tiers = await catalog.fetchPriceTiersForMenu(menuId).catch(() => null);
  return tiers ? { ...product, priceTierModelList: tiers } : product;
}

/** A product as it is sold today. One whose options can't be shown to be complete is marked, and yields no line. */
export async function loadNativeHistoryProduct(productId: number, menuId: number): Promise<ProductDetail> {
  const product = await withItsPriceTier(await catalogRepository.getProductById(productId, menuId), menuId);
  if (Number(product.id) !== productId) throw new Error('Product identity could not be verified.');

  const reply = await catalog.fetchProductModifiersForPos(productId).catch(() => null);
  if (reply?.id === productId && reply.modifierGraphIncluded === true) {
    const { productVariantGroups, productAddOnList, productAddOnGroups } = reply;
    const options = { productVariantGroups, productAddOnList, productAddOnGroups };
    if (Object.values(options).every(Array.isArray)) return { ...product, ...options };
  }
  const { productVariantGroups: _groups, productAddOnList: _addOns, ...bare } = product;
  return { ...bare, __historyGraphUnverified: true };
}
