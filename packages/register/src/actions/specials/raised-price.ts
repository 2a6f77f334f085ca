import { mobileGroupChildren } from '@brivel/catalog';
import type { CannabisSaleMode, CartLineItem, ProductDetail } from '@brivel/records';
import { computeCartLineGrossSubtotal, restoreHistorySelections, type PricedCartLine } from '@brivel/sale-rules';

export const raisesPriceOf = ({ name }: CartLineItem): Error =>
  new Error(`This special would raise the price of ${name}.`);

/** The menu may have become cheaper than an offer that was sent before. `regular` is the same choice without it. */
export function raisesPrice(offered: CartLineItem, regular: PricedCartLine): boolean {
  const { quantity } = offered;
  return computeCartLineGrossSubtotal(offered) > computeCartLineGrossSubtotal({ ...regular, quantity });
}

/** With nothing chosen, the usual options would count as chosen. */
const withoutDefault = <Option extends object>(option: Option) => ({ ...option, defaultSelected: false });

/** For a line that the product's sheet has made, since that has the offer's prices from the start. */
export function raisesMenuPrice(offered: CartLineItem, product: ProductDetail, mode: CannabisSaleMode): boolean {
  const isMedical = mode === 'MEDICAL' && offered.productCannabisModel;
  const onMenu = {
    ...product,
    basePrice: (isMedical && product.medicalPrice) || product.basePrice,
    // The sheet sells without the product's own discount.
    discountPercentage: 0,
    productVariantGroups: product.productVariantGroups?.map((group) => ({
      ...group,
      productVariants: mobileGroupChildren(group).map(withoutDefault),
    })),
    productAddOnList: product.productAddOnList?.map(withoutDefault),
    variantsCount: 0,
    addonsCount: 0,
  };
  // An option that can't be found leaves the price open.
  const regular = restoreHistorySelections(onMenu, offered, offered.quantity);
  return regular !== null && raisesPrice(offered, { unitPrice: regular.unitPrice, quantity: 1 });
}
