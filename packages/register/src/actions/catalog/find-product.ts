/*
 * Looks a product up by id, first among the loaded products and then in the snapshot's initial
 * ones, giving undefined when neither has it.
 */
import type { PosProduct } from '@brivel/records';
import type { RestaurantPosActionContext } from '../action-context.types';

export const NOT_ON_PAGE = 'Selected product was not available in the current catalog page.';

export function findProduct(context: RestaurantPosActionContext, productId: number): PosProduct | undefined {
  const isIt = ({ id }: PosProduct) => id === productId;
  return context.products.find(isIt) ?? context.snapshotRef.current?.initialProducts.find(isIt);
}
