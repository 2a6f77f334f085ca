import type { CartLineItem } from '@brivel/records';
import type { RestaurantPosActionContext } from '../action-context.types';

export function findLine({ ticketRef }: RestaurantPosActionContext, lineId: string): CartLineItem | undefined {
  return ticketRef.current.cart.find((line) => line.lineId === lineId);
}
