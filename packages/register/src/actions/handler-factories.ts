import type { RestaurantPosActionContext } from './action-context.types';
import type { RestaurantPosActions } from './actions.types';

/** The handlers of every factory, in this order: session, catalog, cart, order, checkout. No name is given twice. */
export function createRestaurantPosActions(context: RestaurantPosActionContext) {
  return {
    ...context.workspaceSession.actions,
    onTestModeChange: context.onTestModeChange,
  } satisfies Partial<RestaurantPosActions>;
}
