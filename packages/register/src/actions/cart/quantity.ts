import {
  catalogRepository,
  loadProductPriceTierForRecord,
  repriceCannabisLineForQuantity,
  type LineQuantityChange,
} from '@brivel/catalog';
import { removeCartLine, updateCartLineQuantity } from '@brivel/sale-rules';
import { isCannabisStore, menuIdOf } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import { writeCart } from '../cart-writes';
import { whileReading } from '../while-loading';
import { EDIT_BUNDLE, findLine, isInBundle, isItemOf } from './find-line';

type TierSource = Pick<LineQuantityChange, 'product' | 'priceTier'>;

async function loadTierSource(productId: number, menuId: number | null): Promise<TierSource> {
  const product = await catalogRepository.getProductById(productId, menuId);
  const { id, tier } = await loadProductPriceTierForRecord(product, menuId);
  if (id !== null && !tier) {
    throw new Error('The assigned cannabis price tier could not be loaded. Open the item and try again.');
  }
  return { product, priceTier: tier };
}

/** With a tier source, the line also gets the price of its new weight. */
function step(context: RestaurantPosActionContext, lineId: string, change: number, source?: TierSource): void {
  const { cart: before, cannabisSaleMode: mode } = context.ticketRef.current;
  const cart = updateCartLineQuantity(before, lineId, change).map((line) =>
    source && line.lineId === lineId
      ? repriceCannabisLineForQuantity({ ...source, line, quantity: line.quantity, mode })
      : line,
  );
  // Less is never refused, or a cart that is over a limit could not be brought under it.
  if (change > 0 && !context.validateCannabisCartChange(cart)) return;
  if (writeCart(context, cart)) context.showReady();
}

/** A bundle's items go with it. */
export function removeLine(context: RestaurantPosActionContext, lineId: string): void {
  const line = findLine(context, lineId);
  if (!line) return;
  if (isInBundle(context, line)) return context.setMessage(EDIT_BUNDLE);
  const cart = removeCartLine(context.ticketRef.current.cart, lineId).filter((other) => !isItemOf(line, other));
  if (writeCart(context, cart)) context.showReady();
}

export async function changeQuantity(context: RestaurantPosActionContext, lineId: string, change: 1 | -1) {
  const line = findLine(context, lineId);
  if (!line) return;
  if (line.marketingOfferCode && !line.marketingOfferQuantityEach) {
    return context.setTicketError(
      change > 0 ? 'Personal offers cover one unit.' : 'Remove the offered line to cancel selection.',
    );
  }
  if (line.quantity + change <= 0) return removeLine(context, lineId);
  if (isInBundle(context, line)) return context.setMessage(EDIT_BUNDLE);
  // The children are what is sold: a parent of 2 would show two bundles and charge for one.
  if (line.lineType === 'bundle_parent' && change > 0) {
    return context.setMessage('Add the bundle again to sell another one.');
  }

  const snapshot = context.snapshotRef.current;
  const mayHaveTier = (line.priceTier || isCannabisStore(snapshot)) && line.productId > 0;
  if (!mayHaveTier) return step(context, lineId, change);
  if (line.priceTierId !== undefined) return step(context, lineId, change, {});
  await whileReading(context, async () => {
    const source = await loadTierSource(line.productId, menuIdOf(snapshot));
    if (findLine(context, lineId)) step(context, lineId, change, source);
  });
}
