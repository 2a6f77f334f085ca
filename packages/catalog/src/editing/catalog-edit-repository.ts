import { brivelApi, menuBoardSettingsApi, type ProductReleaseStatus } from '@brivel/api';
import { device } from '@brivel/device';
import type { StockRoom } from '@brivel/records';
import type { WeightPriceStep } from '@brivel/sale-rules';
import { listedRecords } from '../product/product-facts';
import { editorReads } from './editor-reads';
import { edit, storeEdit } from './mutate';
import { createProduct, updateProduct, updateProductBasePrice } from './product-saves';
import { moveProductStockRoomsBulk } from './stock-room-moves';

const { catalog, cannabisCompliance } = brivelApi;

type TierWeight = WeightPriceStep['key'];

const TIER_PRICE_UPDATES = new Map<TierWeight, typeof catalog.updatePriceTierOneGram>([
  ['oneGram', catalog.updatePriceTierOneGram],
  ['threeAndHalfGrams', catalog.updatePriceTierThreeAndHalfGrams],
  ['sevenGrams', catalog.updatePriceTierSevenGrams],
  ['fourteenGrams', catalog.updatePriceTierFourteenGrams],
  ['twentyEightGrams', catalog.updatePriceTierTwentyEightGrams],
]);

function updatePriceTierValue(priceTierId: number, weight: TierWeight, price: number): Promise<unknown> {
  const update = TIER_PRICE_UPDATES.get(weight);
  if (!update) throw new Error('A price tier has no price for this weight.');
  return update(priceTierId, price);
}

function inventoryCorrection<Body>(correct: (storeId: number, inventoryId: number, body: Body) => Promise<unknown>) {
  return storeEdit((storeId, inventoryId: number, body: Body) => {
    if (!storeId) throw new Error('Select the product store before correcting its RLD inventory.');
    return correct(storeId, inventoryId, body);
  });
}

/**
 * Every change of a store's catalog, and the reads that editors need. A change takes the store and the menu first,
 * is refused offline, and answers once the device's copy has been read again.
 */
export const catalogEditRepository = {
  ...editorReads,

  createCategory: edit(catalog.createCategory),
  updateCategory: edit(catalog.updateCategory),
  deleteCategory: edit(catalog.deleteCategory),
  updateCategorySequence: edit(catalog.updateCategorySequence),
  toggleCategoryActive: edit(catalog.toggleCategoryActive),

  createProduct,
  updateProduct,
  updateProductBasePrice,
  mapProductOrderTypes: edit(catalog.mapProductOrderTypes),
  updateProductActive: edit(catalog.updateProductActive),
  updateMultiProductActive: edit((productIds: readonly number[], active: boolean) =>
    catalog.updateMultiProductActive(active, productIds),
  ),
  applyProductSnooze: edit(catalog.applyProductSnooze),
  clearProductSnooze: edit(catalog.clearProductSnooze),
  updateProductCategory: edit(catalog.updateProductCategory),
  updateProductSequence: edit(catalog.updateProductSequence),
  updateProductReleaseStatus: storeEdit((storeId, productId: number, status: ProductReleaseStatus) =>
    catalog.updateProductReleaseStatus(productId, status, storeId, device.randomUUID()),
  ),
  deleteProduct: edit(catalog.deleteProduct),
  /** Replaces all of the product's tags, and answers with them as saved. */
  assignProductTags: storeEdit(async (storeId, productId: number, tagIds: readonly number[]) =>
    listedRecords(await catalog.assignProductTags(productId, tagIds, storeId, device.randomUUID())),
  ),
  bulkModifyProductPrice: edit(catalog.bulkModifyProductPrice),
  bulkUpdateCannabisProducts: edit(catalog.bulkUpdateCannabisProducts),
  /** Answers with the picture's address. */
  uploadProductPhoto: edit(menuBoardSettingsApi.uploadProductMedia),

  moveProductStockRoom: storeEdit((storeId, productId: number, fromRoom: StockRoom, toRoom: StockRoom) =>
    catalog.moveProductStockRoom(productId, fromRoom, toRoom, storeId, device.randomUUID()),
  ),
  moveProductStockRoomsBulk,
  correctInventoryPotency: inventoryCorrection(cannabisCompliance.correctInventoryPotency),
  correctInventoryReportingHold: inventoryCorrection(cannabisCompliance.correctInventoryReportingHold),

  createAddOn: edit(catalog.createAddOn),
  updateAddOn: edit(catalog.updateAddOn),
  toggleAddOnActive: edit(catalog.toggleAddOnActive),
  deleteAddOn: edit(catalog.deleteAddOn),

  createVariant: edit(catalog.createVariant),
  updateVariant: edit(catalog.updateVariant),
  toggleVariantActive: edit(catalog.toggleVariantActive),
  deleteVariant: edit(catalog.deleteVariant),

  createVariantGroup: edit(catalog.createVariantGroup),
  updateVariantGroupName: edit(catalog.updateVariantGroupName),
  toggleVariantGroupActive: edit(catalog.toggleVariantGroupActive),
  toggleVariantGroupMultiselect: edit(catalog.toggleVariantGroupMultiselect),
  mapVariantsToGroup: edit(catalog.mapVariantsToGroup),
  unmapVariantFromGroup: edit(catalog.unmapVariantFromGroup),
  reorderVariantsInGroup: edit((groupId: number, order: object, applyToAllProducts: boolean = false) =>
    catalog.reorderVariantsInGroup(groupId, order, { applyToAllProducts }),
  ),
  deleteVariantGroup: edit(catalog.deleteVariantGroup),

  createPriceTier: edit(catalog.createPriceTier),
  deletePriceTier: edit(catalog.deletePriceTier),
  togglePriceTierActive: edit(catalog.togglePriceTierActive),
  updatePriceTierName: edit(catalog.updatePriceTierName),
  updatePriceTierValue: edit(updatePriceTierValue),

  createBundle: edit(catalog.createBundle),
  updateBundle: edit(catalog.updateBundle),
  deleteBundle: edit(catalog.deleteBundle),
};

export type CatalogEditRepository = typeof catalogEditRepository;
