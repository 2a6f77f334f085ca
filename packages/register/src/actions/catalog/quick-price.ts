import { isRldCannabisRecord } from '@brivel/cannabis';
import { catalogEditRepository, productCannabisRecord } from '@brivel/catalog';
import type { CartLineItem, PosProduct } from '@brivel/records';
import { addProductToCart } from '@brivel/sale-rules';
import { menuIdOf, storeIdOf } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import { offerCart } from '../cart-writes';
import { whileLoading } from '../while-loading';
import { findProduct, NOT_ON_PAGE } from './find-product';
import { openProductSheet } from './product-sheet';

/** A cannabis line is repriced from its mode's price, so that has to be the entered one. Cannabis is never free. */
function atPrice(product: PosProduct, entered: number, isSaved: boolean): PosProduct {
  const price = productCannabisRecord(product) ? Math.max(0.01, entered) : entered;
  return { ...product, price, adultUsePrice: price, medicalPrice: isSaved ? product.medicalPrice : price };
}

function withUnitOf(cart: CartLineItem[], product: PosProduct): CartLineItem[] {
  const changed = addProductToCart(cart, product);
  const added = changed[cart.length];
  // It belongs to no tier, or the next change of its quantity would put the price of that weight in place of the typed.
  return added ? [...cart, { ...added, priceTierId: null }] : changed;
}

export async function addWithQuickPrice(
  context: RestaurantPosActionContext,
  productId: number,
  price: number,
  saveToProduct: boolean,
): Promise<void> {
  const { snapshotRef, ticketRef, setTicketError } = context;
  const product = findProduct(context, productId);
  if (!product) return setTicketError(NOT_ON_PAGE);
  // The regulator's products get their price together with their purchase-limit setup.
  if (isRldCannabisRecord(productCannabisRecord(product))) return openProductSheet(context, product);

  const add = (message?: string) => {
    const cart = withUnitOf(ticketRef.current.cart, atPrice(product, price, saveToProduct));
    if (offerCart(context, cart)) context.showReady(message);
  };
  if (!saveToProduct) return add();

  const menuId = menuIdOf(snapshotRef.current);
  if (!menuId) return setTicketError('Saving a quick price requires a loaded menu.');
  await whileLoading(context, async () => {
    await catalogEditRepository.updateProductBasePrice(storeIdOf(snapshotRef.current), menuId, productId, price);
    await context.loadProductsForTicket(ticketRef.current);
    add('Product price updated and added.');
  });
}
