import type { CartLineItem, ProductDetail } from '@brivel/records';

/** 8.00, with a size that must be chosen and one add-on. */
export const BURRITO: ProductDetail = {
  id: 1,
  name: 'Burrito',
  menuId: 8,
  basePrice: 8,
  productVariantGroups: [
    {
      id: 10,
      variantName: 'Size',
      variantList: [
        { id: 11, name: 'Regular', price: 0, defaultSelected: true },
        { id: 12, name: 'Large', price: 2 },
      ],
    },
  ],
  productAddOnList: [{ id: 20, addOnName: 'Guacamole', addOnPrice: 1.5 }],
};

export const TOP_SHELF = { id: 5, name: 'Top shelf', oneGram: 10, threeAndHalfGrams: 30, sevenGrams: 56 };

/** Priced by weight without saying that it is weighed; 5 g are left. */
export const FLOWER: ProductDetail = {
  id: 2,
  name: 'Blue Haze',
  menuId: 8,
  basePrice: 12,
  saleUnit: 'g',
  priceTierId: TOP_SHELF.id,
  priceTierModelList: [TOP_SHELF],
  productCannabisModel: { storeAvailableQuantity: 5 },
};

export function lineOf(product: ProductDetail, fields: Partial<CartLineItem> = {}): CartLineItem {
  const { id: productId, name = '', basePrice } = product;
  const unitPrice = basePrice ?? 0;
  return { lineId: 'old', lineType: 'product', productId, categoryId: 0, name, quantity: 1, unitPrice, ...fields };
}
