export type StockRoom = 'SALES' | 'BACK_STOCK' | 'WASTE';

/** A move of up to 100 products. It stays on the device until answered, so that a retry sends the same key. */
export type StockRoomMove = {
  storeId: number;
  menuId: number;
  toRoom: StockRoom;
  /** A lower-case UUID. */
  requestKey: string;
  items: { productId: number; fromRoom: StockRoom }[];
};
