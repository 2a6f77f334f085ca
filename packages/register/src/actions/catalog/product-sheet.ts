import { waitAtMost, WAIT_MS } from '@brivel/api';
import { catalogRepository, isCatalogProductOutOfStock } from '@brivel/catalog';
import { repriceEmailOfferNativeEdit } from '@brivel/marketing';
import type { CartLineItem, PosProduct, ProductDetail } from '@brivel/records';
import { canMakeProductAvailable } from '@brivel/sale-rules';
import { catalogProductToRecord } from '../../products';
import { menuIdOf } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import { offerCart } from '../cart-writes';
import { createLinkedSpecials } from '../specials/linked-specials';
import { findProduct, NOT_ON_PAGE } from './find-product';

async function detailOf(product: PosProduct, menuId: number | undefined): Promise<ProductDetail> {
  try {
    const detail = await waitAtMost(WAIT_MS.staff, catalogRepository.getProductById(product.id, menuId));
    return { ...detail, imageLink: detail.imageLink ?? product.imageUrl, menuId: detail.menuId ?? menuId };
  } catch {
    // The catalog knows enough to sell the product without its options, which beats not selling it.
    return { ...catalogProductToRecord(product), menuId };
  }
}

export async function openProductSheet(context: RestaurantPosActionContext, product: PosProduct): Promise<void> {
  // The tile's name and price stand there while the options are read.
  const waiting = { record: catalogProductToRecord(product), loading: true, editingLineId: null };
  context.setProductDetail(waiting);
  const record = await detailOf(product, menuIdOf(context.snapshotRef.current) ?? undefined);
  // Closed meanwhile, or showing another product by now.
  if (context.productDetailRef.current === waiting) context.setProductDetail({ ...waiting, record, loading: false });
}

/** Null when an edited line has options that its offer doesn't cover. */
function withOffersKept(edited: CartLineItem[], before: readonly CartLineItem[]): CartLineItem[] | null {
  const offered = new Map(before.filter((line) => line.marketingOfferCode).map((line) => [line.lineId, line]));
  try {
    return edited.map((line) => {
      const previous = offered.get(line.lineId);
      return line === previous ? line : repriceEmailOfferNativeEdit(line, previous);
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
      if (canMakeProductAvailable(product)) {
        return setTicketError('This product is unavailable. Use Actions to make it available first.');
      }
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
      const cart = withOffersKept(handedBack, context.ticketRef.current.cart);
      if (!cart) setTicketError('Choose an eligible topping for this email special, or remove the offered item.');
      if (!cart || !offerCart(context, cart)) return false;
      setProductDetail(null);
      showReady();
      return true;
    },

    onConfirmEmailOfferFulfillment: specials.confirmOrderType,
  };
}
