import { readRldInventorySync, type RldPendingSetupItem } from '@brivel/api';
import type { RldImportSelection } from '../import.types';

/** Record 70 belongs to product 1, record 71 to product 2, and so on. */
export const pendingRecord = (inventoryId: number, fields: object = {}) => ({
  inventoryId,
  productId: inventoryId - 69,
  setupStatus: 'PENDING_SETUP',
  productName: `Jar ${inventoryId}`,
  availableQuantity: 5,
  ...fields,
});

export const selectionOf = (source: RldPendingSetupItem, productName = source.productName): RldImportSelection => ({
  inventoryId: source.inventoryId,
  categoryId: 4,
  productName,
  acceptWithoutPrice: true,
  stockRoom: 'SALES',
  source,
});

export const pendingRows = (...pendingSetup: object[]): readonly RldPendingSetupItem[] =>
  readRldInventorySync({ roomType: 'retail', inventory: [], pendingSetup }).pendingSetup;
