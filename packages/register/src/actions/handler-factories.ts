import { createRestaurantPosSessionActions } from './session/session-actions';
import type { RestaurantPosActionContext } from './action-context.types';
import type { RestaurantPosActions } from './actions.types';
import { createRestaurantPosCartActions } from './cart/cart-actions';
import { createRestaurantPosCatalogActions } from './catalog/catalog-actions';
import { createRestaurantPosCheckoutActions } from './checkout/checkout-actions';
import { createRestaurantPosOrderActions } from './order/order-actions';

/** The handlers of every factory, in this order: session, catalog, cart, order, checkout. No name is given twice. */
export function createRestaurantPosActions(context: RestaurantPosActionContext): RestaurantPosActions {
  return {
    ...context.workspaceSession.actions,
    onTestModeChange: context.onTestModeChange,
    ...createRestaurantPosSessionActions(context),
    ...createRestaurantPosCatalogActions(context),
    ...createRestaurantPosCartActions(context),
    ...createRestaurantPosOrderActions(context),
    ...createRestaurantPosCheckoutActions(context),
    onCannabisRoomTypeChange: context.onCannabisRoomTypeChange,
  };
}
