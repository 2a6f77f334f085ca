export {
  buildSnoozePayload,
  canMakeProductAvailable,
  getAvailabilityBadge,
  isAvailableAt,
  isCatalogInactive,
  isProductUnavailable,
  type AvailabilityBadge,
  type AvailabilityPreset,
  type ProductAvailability,
  type SnoozePreset,
} from './availability';
export { rldPackageProfileRepairInventoryId } from './package-repair';
export { validateQuickPriceInput, type QuickPriceResult } from './quick-price';
export {
  MAX_BULK_STOCK_ROOM_PRODUCTS,
  parsePendingStockRoomMove,
  stockRoomMoveStorageKey,
  validateBulkStockRoomMove,
  type StockRoomMoveOwner,
} from './stock-room-move';
export { isSalesStock, isStockRoom, productStockRoom, STOCK_ROOMS } from './stock-rooms';
export { authoritativeProductStockQuantity, productStockWarning, type StockedProduct } from './stock-quantity';
