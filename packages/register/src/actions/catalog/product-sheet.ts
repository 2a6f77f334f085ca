import { cashierApi, serviceClock, waitAtMost, WAIT_MS } from '@brivel/api';
import { catalogRepository, catalogSyncService, changedProducts, isCatalogProductOutOfStock } from '@brivel/catalog';
import { connectivityStore } from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import { repriceEmailOfferNativeEdit } from '@brivel/marketing';
import type { BootstrapSnapshot, CartLineItem, PosProduct, ProductDetail } from '@brivel/records';
import { canMakeProductAvailable, isAvailableAt } from '@brivel/sale-rules';
import { catalogProductToRecord } from '../../products';
import { menuIdOf, storeIdOf } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import { offerCart, refuseInSheet } from '../cart-writes';
import { createLinkedSpecials } from '../specials/linked-specials';
import { raisesMenuPrice, raisesPriceOf } from '../specials/raised-price';
import { findProduct, NOT_ON_PAGE } from './find-product';

const UNAVAILABLE = 'This product is unavailable. Use Actions to make it available first.';

/** Only what the service says now may refuse: a detail can be the device's copy, or part of it, from before the shelf. */
async function unlessOff(detail: ProductDetail): Promise<ProductDetail | 'off'> {
  if (isAvailableAt(detail, serviceClock.now()) || !connectivityStore.isConnected()) return detail;
  const answer = await cashierApi.menu.getProductDetailForPos(detail.id).catch(() => null);
  return isAvailableAt(asRecord(answer), serviceClock.now()) ? detail : 'off';
}

async function detailOf(product: PosProduct, snapshot: BootstrapSnapshot | null): Promise<ProductDetail | 'off'> {
  const menuId = menuIdOf(snapshot) ?? undefined;
  const keptDetail = () => catalogSyncService.getCachedProductDetail(storeIdOf(snapshot) ?? 0, menuId ?? 0, product.id);
  const read = catalogRepository.getProductById(product.id, menuId).then(unlessOff);
  const detail = await waitAtMost(WAIT_MS.staff, read).catch(keptDetail);
  if (detail === 'off') return detail;
  // The catalog knows enough to sell the product without its options, which beats not selling it.
  if (!detail) return { ...catalogProductToRecord(product), menuId };
  return { ...detail, imageLink: detail.imageLink ?? product.imageUrl, menuId: detail.menuId ?? menuId };
}

export async function openProductSheet(context: RestaurantPosActionContext, product: PosProduct): Promise<void> {
  // The tile's name and price stand there while the options are read.
  const waiting = { record: catalogProductToRecord(product), loading: true, editingLineId: null };
  context.setProductDetail(waiting);
  const record = await detailOf(product, context.snapshotRef.current);
  // Closed meanwhile, or showing another product by now.
  if (context.productDetailRef.current !== waiting) return;
  if (record !== 'off') return context.setProductDetail({ ...waiting, record, loading: false });
  context.setProductDetail(null);
  context.setTicketError(UNAVAILABLE);
  // Also when the page can't be read anew, or lacks it: a special of another page would keep its product off the shelf.
  context.changeProducts((products) => changedProducts(products, new Map([[product.id, { active: false }]])));
  context.loadProductsForTicket(context.ticketRef.current, false, true).catch(() => undefined);
}

/** Null when an edited line has options that its offer doesn't cover, or has become cheaper without it. */
function withOffersKept(context: RestaurantPosActionContext, edited: CartLineItem[]): CartLineItem[] | null {
  const { cart, cannabisSaleMode } = context.ticketRef.current;
  const offered = new Map(cart.filter((line) => line.marketingOfferCode).map((line) => [line.lineId, line]));
  const product = context.productDetailRef.current?.record;
  try {
    return edited.map((line) => {
      const previous = offered.get(line.lineId);
      if (!previous || line === previous) return line;
      const repriced = repriceEmailOfferNativeEdit(line, previous);
      const isDearer = (one: CartLineItem) => product != null && raisesMenuPrice(one, product, cannabisSaleMode);
      if (isDearer(repriced) && !isDearer(previous)) throw raisesPriceOf(repriced);
      return repriced;
    });
  } catch {
    // The caller has the register's own words for it.
    return null;
  }
}

export function createProductSheetActions(context: RestaurantPosActionContext) {
  const { emailOfferGroupRef, setProductDetail, setTicketError, showReady } = context;
  const specials = createLinkedSpecials(context);

  return {
    async onSelectProduct(productId: number) {
      const product = findProduct(context, productId);
      if (!product) return setTicketError(NOT_ON_PAGE);
      if (isCatalogProductOutOfStock(product)) return setTicketError('This product is out of stock.');
      if (canMakeProductAvailable(product)) return setTicketError(UNAVAILABLE);
      showReady();
      await openProductSheet(context, product);
    },

    onCloseProductDetail() {
      if (emailOfferGroupRef.current) return specials.cancel();
      context.changeTicket({});
      setProductDetail(null);
    },

    async onProductDetailConfirmCart(handedBack: CartLineItem[]) {
      if (emailOfferGroupRef.current) return specials.stage(emailOfferGroupRef.current, handedBack);
      const cart = withOffersKept(context, handedBack);
      if (!cart) {
        refuseInSheet(context, 'Choose an eligible topping for this email special, or remove the offered item.');
      }
      if (!cart || !offerCart(context, cart)) return false;
      setProductDetail(null);
      showReady();
      return true;
    },

    onConfirmEmailOfferFulfillment: specials.confirmOrderType,
  };
}
