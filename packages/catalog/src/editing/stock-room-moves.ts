import { brivelApi } from '@brivel/api';
import { asRecord } from '@brivel/core/values';
import type { ProductDetail, StockRoomMove } from '@brivel/records';
import { MAX_BULK_STOCK_ROOM_PRODUCTS } from '@brivel/sale-rules';
import { normalizeProducts } from './editor-lists';
import { mutate } from './mutate';

const KEEP_REQUEST = 'Keep the original request to check its result.';

function confirmedProducts(move: StockRoomMove, reply: unknown): ProductDetail[] {
  const unconfirmed = new Set(move.items.map((item) => item.productId));
  if (!Array.isArray(reply) || reply.length !== unconfirmed.size || reply.length > MAX_BULK_STOCK_ROOM_PRODUCTS) {
    throw new Error(`The transfer response is incomplete. ${KEEP_REQUEST}`);
  }
  for (const { id, stockRoom } of reply.map(asRecord)) {
    if (typeof id === 'number' && stockRoom === move.toRoom) unconfirmed.delete(id);
  }
  if (unconfirmed.size > 0) {
    throw new Error(`The transfer response does not confirm every selected product. ${KEEP_REQUEST}`);
  }
  return normalizeProducts(reply);
}

/** Succeeds only when the service shows every product in its new room. After a failure the move may yet be made. */
export function moveProductStockRoomsBulk(move: StockRoomMove, assertScope?: () => void): Promise<ProductDetail[]> {
  const send = async () => confirmedProducts(move, await brivelApi.catalog.moveProductStockRoomsBulk(move));
  const productIds = move.items.map((item) => item.productId);
  const moved = () => ({ productIds, change: { stockRoom: move.toRoom } });
  return mutate(move.storeId, move.menuId, send, moved, assertScope);
}
