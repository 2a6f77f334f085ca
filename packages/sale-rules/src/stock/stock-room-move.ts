import { asList, asRecord, isPositiveId, parseJson, trimmedText } from '@brivel/core/values';
import type { StockRoomMove } from '@brivel/records';
import { isStockRoom } from './stock-rooms';

export const MAX_BULK_STOCK_ROOM_PRODUCTS = 100;

const LOWER_CASE_UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/;

/** The ids that the account has while nobody is really signed in. */
const NOBODY = ['0', '0:profile', '0:0'];

function readMove(
  value: unknown,
): { move: StockRoomMove; problem?: undefined } | { move?: undefined; problem: string } {
  const { storeId, menuId, requestKey, toRoom, items: listed } = asRecord(value);
  if (!isPositiveId(storeId) || !isPositiveId(menuId))
    return { problem: 'Choose this store and menu before moving stock.' };
  if (typeof requestKey !== 'string' || !LOWER_CASE_UUID.test(requestKey)) {
    return { problem: 'A saved request ID is required for this move.' };
  }
  if (!isStockRoom(toRoom)) return { problem: 'Choose Sales Floor, Back Stock, or Waste Stock.' };

  const entries = asList(listed);
  if (entries.length < 1 || entries.length > MAX_BULK_STOCK_ROOM_PRODUCTS) {
    return { problem: `Select 1–${MAX_BULK_STOCK_ROOM_PRODUCTS} products to move.` };
  }

  const items: StockRoomMove['items'] = [];
  for (const entry of entries) {
    const { productId, fromRoom } = asRecord(entry);
    if (!isPositiveId(productId) || items.some((item) => item.productId === productId)) {
      return { problem: 'Select each valid product only once.' };
    }
    if (!isStockRoom(fromRoom)) return { problem: 'Refresh the selected products to check their current stock areas.' };
    if (fromRoom === toRoom) return { problem: 'Choose a different destination for every selected product.' };
    items.push({ productId, fromRoom });
  }
  return { move: { storeId, menuId, toRoom, requestKey, items } };
}

/** The first thing wrong with the move, or null. No caller in the app. */
export function validateBulkStockRoomMove(move: unknown): string | null {
  return readMove(move).problem ?? null;
}

/** No caller in the app. */
export function parsePendingStockRoomMove(text: string | null | undefined): StockRoomMove | null {
  return readMove(parseJson(text)).move ?? null;
}

export interface StockRoomMoveOwner {
  apiBaseUrl?: string | null;
  tenant?: string | null;
  userId?: number | string | null;
  storeId?: number | null;
  menuId?: number | null;
}

/**
 * Where this person's pending move is kept; null when it can't be told apart from someone else's.
 * No caller in the app.
 */
export function stockRoomMoveStorageKey(owner: StockRoomMoveOwner): string | null {
  const { userId, storeId, menuId } = owner;
  const service = trimmedText(owner.apiBaseUrl).replace(/\/+$/, '');
  const tenant = trimmedText(owner.tenant);
  const user = trimmedText(userId);
  const knownUser = typeof userId === 'number' ? isPositiveId(userId) : user !== '' && !NOBODY.includes(user);
  if (!service || !tenant || !knownUser || !isPositiveId(storeId) || !isPositiveId(menuId)) return null;
  try {
    const parts = [service, tenant, user, storeId, menuId].map(encodeURIComponent);
    return `brivel_pending_stock_move_v1:${parts.join(':')}`;
  } catch {
    // A text with half a surrogate pair can't be encoded, so it names no owner.
    return null;
  }
}
