import { brivelApi, menuBoardSettingsApi, type ProductReleaseStatus } from '@brivel/api';
import { device } from '@brivel/device';
import type { StockRoom } from '@brivel/records';
import type { WeightPriceStep } from '@brivel/sale-rules';
import { listedRecords } from '../product/product-facts';
import { editorReads } from './editor-reads';
import { changed, menuLists, repriced, sharedOptions, snoozed, switched } from './edit-effects';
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
  }, menuLists);
}

/**
 * Every change of a store's catalog, and the reads that editors need. A change takes the store and the menu first,
 * is refused offline, and shows in the device's copy when it answers.
 */
export const catalogEditRepository = {
  ...editorReads,

  createCategory: edit(catalog.createCategory, menuLists),
  updateCategory: edit(catalog.updateCategory, menuLists),
  deleteCategory: edit(catalog.deleteCategory, menuLists),
  updateCategorySequence: edit(catalog.updateCategorySequence, menuLists),
  toggleCategoryActive: edit(catalog.toggleCategoryActive, menuLists),

  createProduct,
  updateProduct,
  updateProductBasePrice,
  mapProductOrderTypes: edit(catalog.mapProductOrderTypes, (_, [productId]) => changed(productId)),
  updateProductActive: edit(catalog.updateProductActive, (_, [productId, active]) => switched([productId], active)),
  updateMultiProductActive: edit(
    (productIds: readonly number[], active: boolean) => catalog.updateMultiProductActive(active, productIds),
    (_, [productIds, active]) => switched(productIds, active),
  ),
  applyProductSnooze: edit(catalog.applyProductSnooze, (_, [productId]) => snoozed(productId)),
  clearProductSnooze: edit(catalog.clearProductSnooze, (_, [productId]) =>
    changed(productId, { snoozeActiveUntil: null }),
  ),
  updateProductCategory: edit(catalog.updateProductCategory, (_, [productId, id]) =>
    changed(productId, { categoryId: id, categoryModel: { id } }),
  ),
  updateProductSequence: edit(catalog.updateProductSequence, menuLists),
  updateProductReleaseStatus: storeEdit(
    (storeId, productId: number, status: ProductReleaseStatus) =>
      catalog.updateProductReleaseStatus(productId, status, storeId, device.randomUUID()),
    (_, [productId]) => changed(productId),
  ),
  deleteProduct: edit(catalog.deleteProduct, (_, [productId]) => switched([productId], false)),
  /** Replaces all of the product's tags, and answers with them as saved. */
  assignProductTags: storeEdit(
    async (storeId, productId: number, tagIds: readonly number[]) =>
      listedRecords(await catalog.assignProductTags(productId, tagIds, storeId, device.randomUUID())),
    (controlledTags, [productId]) => changed(productId, { controlledTags }),
  ),
  bulkModifyProductPrice: edit(catalog.bulkModifyProductPrice, repriced),
  bulkUpdateCannabisProducts: edit(catalog.bulkUpdateCannabisProducts, (_, [{ productIds }]) => ({ productIds })),
  /** Answers with the picture's address. */
  uploadProductPhoto: edit(menuBoardSettingsApi.uploadProductMedia, (imageLink, [productId]) =>
    changed(productId, { imageLink }),
  ),

  moveProductStockRoom: storeEdit(
    (storeId, productId: number, fromRoom: StockRoom, toRoom: StockRoom) =>
      catalog.moveProductStockRoom(productId, fromRoom, toRoom, storeId, device.randomUUID()),
    (_, [productId, , stockRoom]) => changed(productId, { stockRoom }),
  ),
  moveProductStockRoomsBulk,
  correctInventoryPotency: inventoryCorrection(cannabisCompliance.correctInventoryPotency),
  correctInventoryReportingHold: inventoryCorrection(cannabisCompliance.correctInventoryReportingHold),

  createAddOn: edit(catalog.createAddOn, sharedOptions),
  updateAddOn: edit(catalog.updateAddOn, sharedOptions),
  toggleAddOnActive: edit(catalog.toggleAddOnActive, sharedOptions),
  deleteAddOn: edit(catalog.deleteAddOn, sharedOptions),

  createVariant: edit(catalog.createVariant, sharedOptions),
  updateVariant: edit(catalog.updateVariant, sharedOptions),
  toggleVariantActive: edit(catalog.toggleVariantActive, sharedOptions),
  deleteVariant: edit(catalog.deleteVariant, sharedOptions),

  createVariantGroup: edit(catalog.createVariantGroup, sharedOptions),
  updateVariantGroupName: edit(catalog.updateVariantGroupName, sharedOptions),
  toggleVariantGroupActive: edit(catalog.toggleVariantGroupActive, sharedOptions),
  toggleVariantGroupMultiselect: edit(catalog.toggleVariantGroupMultiselect, sharedOptions),
  mapVariantsToGroup: edit(catalog.mapVariantsToGroup, sharedOptions),
  unmapVariantFromGroup: edit(catalog.unmapVariantFromGroup, sharedOptions),
  reorderVariantsInGroup: edit(
    (groupId: number, order: object, applyToAllProducts: boolean = false) =>
      catalog.reorderVariantsInGroup(groupId, order, { applyToAllProducts }),
    sharedOptions,
  ),
  deleteVariantGroup: edit(catalog.deleteVariantGroup, sharedOptions),

  createPriceTier: edit(catalog.createPriceTier, sharedOptions),
  deletePriceTier: edit(catalog.deletePriceTier, sharedOptions),
  togglePriceTierActive: edit(catalog.togglePriceTierActive, sharedOptions),
  updatePriceTierName: edit(catalog.updatePriceTierName, sharedOptions),
  updatePriceTierValue: edit(updatePriceTierValue, sharedOptions),

  createBundle: edit(catalog.createBundle, menuLists),
  updateBundle: edit(catalog.updateBundle, menuLists),
  deleteBundle: edit(catalog.deleteBundle, menuLists),
};
