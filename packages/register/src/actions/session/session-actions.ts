import type { RestaurantPosActionContext } from '../action-context.types';
import type { RestaurantPosSessionActions } from '../actions.types';
import { createGuestActions } from './guest-actions';
import { createOrderTypeActions } from './order-type-actions';

/** The handlers for what a ticket is, rather than what is on it. */
export function createRestaurantPosSessionActions(context: RestaurantPosActionContext): RestaurantPosSessionActions {
  return {
    onRefresh: () => (context.networkOnline ? context.refresh({ syncRld: true }) : context.refreshOffline()),
    ...createOrderTypeActions(context),
    ...createGuestActions(context),
  };
}
