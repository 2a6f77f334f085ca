import { brivelApi } from '@brivel/api';
import { catalogRepository } from '@brivel/catalog';
import { asRecord } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';

const { catalog } = brivelApi;

/** Of what can't be read nothing is known. An answer that only takes too long says nothing against the product. */
export const unlessTooLate =
  <Substitute>(substitute: Substitute) =>
  (failure: unknown): Substitute => {
    if (asRecord(failure).name === 'TimeoutError') {
      throw new Error('The current menu could not be loaded in time. Please try again.', { cause: failure });
    }
    return substitute;
  };

/** A product as it is sold today. One whose options can't be shown to be complete is marked, and yields no line. */
export async function loadNativeHistoryProduct(productId: number, menuId: number): Promise<ProductDetail> {
  const product = await catalogRepository.getProductById(productId, menuId);
  if (Number(product.id) !== productId) throw new Error('Product identity could not be verified.');

  const reply = await catalog.fetchProductModifiersForPos(productId).catch(unlessTooLate(null));
  if (reply?.id === productId && reply.modifierGraphIncluded === true) {
    const { productVariantGroups, productAddOnList, productAddOnGroups } = reply;
    const options = { productVariantGroups, productAddOnList, productAddOnGroups };
    if (Object.values(options).every(Array.isArray)) return { ...product, ...options };
  }
  const { productVariantGroups: _groups, productAddOnList: _addOns, ...bare } = product;
  return { ...bare, __historyGraphUnverified: true };
}
