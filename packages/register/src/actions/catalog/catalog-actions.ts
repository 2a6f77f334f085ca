/*
 * Assembles the register's catalog actions around one shared context: three factories are spread
 * into a single object, and the other entries mostly hand the context on to standalone functions.
 */
import { createCustomKeypadLine } from '@brivel/sale-rules';
import type { RestaurantPosActionContext } from '../action-context.types';
import type { RestaurantPosCatalogActions } from '../actions.types';
import { writeCart } from '../cart-writes';
import { createAvailabilityActions } from './availability';
import { createBrowsingActions } from './browsing';
import { addLastOrder } from './last-order';
import { createProductSheetActions } from './product-sheet';
import { addWithQuickPrice } from './quick-price';

export function createRestaurantPosCatalogActions(context: RestaurantPosActionContext): RestaurantPosCatalogActions {
  return {
    ...createBrowsingActions(context),
    ...createProductSheetActions(context),
    ...createAvailabilityActions(context),
    findPackage: context.findPackage,
    onAddCustomerLastOrder: (lines) => addLastOrder(context, lines),
    onAddProductWithQuickPrice: (productId, price, save) => addWithQuickPrice(context, productId, price, save),
    onAddCustomProduct(amount) {
      // The cart is read from the ref at the moment of the call, so the keypad line goes after
      // whatever is there by then. Ready is shown only when writeCart reports success.
      if (writeCart(context, [...context.ticketRef.current.cart, createCustomKeypadLine(amount)])) context.showReady();
    },
  };
}
