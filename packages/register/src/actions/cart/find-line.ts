import type { CartLineItem } from '@brivel/records';
import type { RestaurantPosActionContext } from '../action-context.types';

export function findLine({ ticketRef }: RestaurantPosActionContext, lineId: string): CartLineItem | undefined {
  return ticketRef.current.cart.find((line) => line.lineId === lineId);
}

export const EDIT_BUNDLE = 'Edit the bundle parent to change this item.';

export const isItemOf = (bundle: CartLineItem, { lineType, bundleGroupId }: CartLineItem): boolean =>
  bundle.lineType === 'bundle_parent' && lineType === 'bundle_child' && bundleGroupId === bundle.bundleGroupId;

/** Its price is a part of the bundle's, which holds only for the items that were chosen together. */
export const isInBundle = ({ ticketRef }: RestaurantPosActionContext, line: CartLineItem): boolean =>
  ticketRef.current.cart.some((other) => isItemOf(other, line));
