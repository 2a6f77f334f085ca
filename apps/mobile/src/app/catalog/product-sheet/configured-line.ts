import { productPriceTierId } from '@brivel/api';
import { isRldCannabisRecord } from '@brivel/cannabis';
import {
  buildCartLineFromDetail,
  mobileCartLocalStockViolation,
  productCannabisRecord,
  ungroupedOptions,
} from '@brivel/catalog';
import { numberOr, textOf } from '@brivel/core/values';
import { marketingOfferProductForSelection } from '@brivel/marketing';
import type { CartLineItem, PriceTier, ProductDetail } from '@brivel/records';
import {
  addConfiguredCartLine,
  couponProductForSelection,
  extractVariantOptions,
  productStockWarning,
  replaceConfiguredCartLine,
  repriceCannabisCart,
} from '@brivel/sale-rules';
import type { ProductDetailModalProps } from './sheet-props';
import type { SheetState } from './sheet-state';

/** The check of the choices asks for one of a flat list of options too, so the sheet must list them. */
function withOptionsGrouped(product: ProductDetail): ProductDetail {
  const options = product.productVariantGroups?.length ? [] : extractVariantOptions(product);
  if (options.length === 0) return product;
  return { ...product, productVariantGroups: [ungroupedOptions(options.map((option) => ({ ...option })))] };
}

/** The record with the offer's prices, and with the options that the offer and the coupon leave. */
export function offeredProduct(record: ProductDetail, props: ProductDetailModalProps): ProductDetail {
  const grouped = withOptionsGrouped(record);
  const offered = props.personalOffer ? marketingOfferProductForSelection(grouped, props.personalOffer) : grouped;
  return props.coupon ? couponProductForSelection(offered, props.coupon) : offered;
}

const UNTIERED = { priceTierId: null, priceTierModel: null, priceTierModelList: [] } satisfies Partial<ProductDetail>;

/**
 * An edited line stays at the price at which it was rung up, since that may have been typed for this sale alone. Only a
 * line with a tier has the price of its weight, and a regulator's product that of its profile.
 */
function atOwnPrice(product: ProductDetail, { editingLineId, editingLine }: ProductDetailModalProps): ProductDetail {
  const price = editingLineId ? editingLine?.adultUseUnitPrice : undefined;
  if (price === undefined || isRldCannabisRecord(productCannabisRecord(product))) return product;
  const medicalPrice = editingLine?.medicalUnitPrice ?? product.medicalPrice;
  const isTiered = productPriceTierId(product) !== null;
  const hasProductsPrice = price === numberOr(product.basePrice, 0) && medicalPrice === product.medicalPrice;
  if (isTiered ? editingLine?.priceTierId !== null : hasProductsPrice) return product;
  return { ...product, ...UNTIERED, basePrice: price, medicalPrice, cashPrice: price, cardPrice: null, pricing: null };
}

/** An offer's price is never tiered. */
export function pricedProduct(record: ProductDetail, props: ProductDetailModalProps): ProductDetail {
  const offered = offeredProduct(record, props);
  if (!props.personalOffer) return atOwnPrice(offered, props);
  return { ...offered, ...UNTIERED };
}

/** The one way to a line, for the sheet's total and for the ticket alike. `tier` is that of the sheet's own product. */
export function configuredLine(state: SheetState, record: ProductDetail, tier: PriceTier | null): CartLineItem {
  const { props, quantity, selectedVariants, addonQuantities, lineNote } = state;
  const product = pricedProduct(record, props);
  const isTiered = productPriceTierId(product) !== null;
  const keepsTier = isTiered && (record.priceTierId ?? null) === (props.product?.priceTierId ?? null);
  const line = buildCartLineFromDetail({
    product,
    quantity,
    selectedVariants,
    addonQuantities,
    // A refused option leaves a comma for what staff may type after it.
    lineNote: lineNote.replace(/,\s*$/, ''),
    existingLineId: props.editingLineId,
    priceTier: keepsTier ? tier : null,
  });
  // An offer has one price for all.
  const [priced = line] = props.personalOffer ? [] : repriceCannabisCart([line], props.saleMode ?? 'ADULT_USE');
  return priced;
}

export const startingCartOf = ({ pairedCart, props }: SheetState) => pairedCart ?? props.initialCart;

export function cartWithLine(state: SheetState, line: CartLineItem): CartLineItem[] {
  const { editingLineId } = state.props;
  const cart = startingCartOf(state);
  return editingLineId ? replaceConfiguredCartLine(cart, editingLineId, line) : addConfiguredCartLine(cart, line);
}

export function detailCartStockError(record: ProductDetail | null, cart: readonly CartLineItem[]): string | null {
  const exceeded = record && mobileCartLocalStockViolation([record], cart);
  return exceeded && productStockWarning({ ...exceeded, name: textOf(exceeded.name) });
}
