import { isRecord, statedNumber } from '@brivel/core/values';
import type { PriceTier, ProductAddOn, ProductBundle, ProductVariantGroup } from '@brivel/records';
import type { ApiClient, ApiRequestOptions } from '../../client';
import { encoded, Endpoint, path, withQuery, type Id, type PathValue } from '../../paths';
import { mutation, NO_BODY, NO_CACHE, operations, serviceCalls, type RequestBody } from '../support';

export interface VariantFilter {
  readonly search?: string | null;
  /** Active or inactive ones; both when left out. */
  readonly status?: boolean | null;
}

export interface VariantPageRequest extends VariantFilter {
  readonly menuId: Id;
  readonly pageSize: number;
  readonly pageIndex: number;
}

export interface CatalogPageRequest extends VariantPageRequest {
  readonly status: boolean;
}

export interface VariantMappingOptions {
  readonly applyToExistingProducts?: boolean;
  readonly productIds?: readonly Id[];
}

/** One chosen option of a bundle. A bundle without slots has neither slot nor option. */
export interface BundleSelection {
  readonly slotId?: Id;
  readonly optionId?: Id;
  readonly productId: Id;
  readonly quantity: number;
}

/** `total` is dollars. A reply without one must not sell the bundle for nothing. */
function readBundleQuote(reply: unknown): { readonly total: number } {
  const total = isRecord(reply) ? statedNumber(reply.total) : null;
  if (total === null || total < 0) throw new Error('The service sent no price for this bundle.');
  return { total };
}

export function createCatalogModifierDomain(client: ApiClient, defaults: ApiRequestOptions) {
  const api = serviceCalls(client, defaults);

  return operations({
    // Variant groups
    fetchVariantGroupsForMenu: (menuId: Id) => api.get<ProductVariantGroup[]>(Endpoint.VARIANT_GROUP_LIST(menuId)),
    fetchVariantGroupsPaged: (request: CatalogPageRequest) => api.get(pagePath(Endpoint.VARIANT_GROUP_PAGED, request)),
    fetchVariantGroupUsage: (groupId: Id) => api.get(Endpoint.VARIANT_GROUP_USAGE(groupId), NO_CACHE),
    createVariantGroup: (group: RequestBody) =>
      api.post(Endpoint.VARIANT_GROUP_CREATE, group, mutation('createVariantGroup')),
    deleteVariantGroup: (groupId: Id) =>
      api.delete(Endpoint.VARIANT_GROUP_DELETE(groupId), mutation('deleteVariantGroup')),
    mapVariantsToGroup: (groupId: Id, mapping: RequestBody, options?: VariantMappingOptions) =>
      api.post(
        withQuery(Endpoint.VARIANT_GROUP_MAP_VARIANTS(groupId), {
          applyToExistingProducts: options?.applyToExistingProducts,
          productIds: options?.productIds?.join(',') || null,
        }),
        mapping,
        mutation('updateVariantGroup'),
      ),
    unmapVariantFromGroup: (groupId: Id, variantId: Id) =>
      api.delete(Endpoint.VARIANT_GROUP_UNMAP_VARIANT(groupId, variantId), mutation('updateVariantGroup')),
    reorderVariantsInGroup: (groupId: Id, order: RequestBody, options?: { readonly applyToAllProducts?: boolean }) =>
      api.patch(
        withQuery(Endpoint.VARIANT_GROUP_REORDER_VARIANTS(groupId), {
          applyToAllProducts: options?.applyToAllProducts || null,
        }),
        order,
        mutation('updateVariantGroup'),
      ),
    toggleVariantGroupActive: (groupId: Id, active: boolean) =>
      api.patch(Endpoint.VARIANT_GROUP_TOGGLE_ACTIVE(groupId, active), NO_BODY, mutation('updateVariantGroup')),
    applyVariantGroupSnooze: (groupId: Id, snooze: RequestBody) =>
      api.post(Endpoint.VARIANT_GROUP_SNOOZE(groupId), snooze, mutation('updateVariantGroup')),
    clearVariantGroupSnooze: (groupId: Id) =>
      api.delete(Endpoint.VARIANT_GROUP_SNOOZE(groupId), mutation('updateVariantGroup')),
    toggleVariantGroupMultiselect: (groupId: Id, multiSelect: boolean) =>
      api.patch(
        Endpoint.VARIANT_GROUP_TOGGLE_MULTISELECT(groupId, multiSelect),
        NO_BODY,
        mutation('updateVariantGroup'),
      ),
    updateVariantGroupName: (groupId: Id, name: string) =>
      api.patch(Endpoint.VARIANT_GROUP_UPDATE_NAME(groupId, name), NO_BODY, mutation('updateVariantGroup')),

    // Variants
    fetchVariantsForMenu: (menuId: Id) => api.get(Endpoint.VARIANT_LIST(menuId)),
    fetchVariantsPaged: ({ menuId, pageSize, pageIndex, search, status }: VariantPageRequest) =>
      api.get(withQuery(Endpoint.VARIANT_PAGED(menuId, pageSize, pageIndex), { search: search?.trim() ?? '', status })),
    fetchVariantCount: (menuId: Id, { search, status }: VariantFilter = {}) =>
      api.get(withQuery(Endpoint.VARIANT_COUNT(menuId), { search: search?.trim() || null, status })),
    createVariant: (variant: RequestBody) => api.post(Endpoint.VARIANT_CREATE, variant, mutation('createVariant')),
    updateVariant: (variantId: Id, variant: RequestBody) =>
      api.put(Endpoint.VARIANT_UPDATE(variantId), variant, mutation('updateVariant')),
    updateVariantName: (variantId: Id, name: string) =>
      api.patch(Endpoint.VARIANT_RENAME(variantId, name), NO_BODY, mutation('updateVariant')),
    deleteVariant: (variantId: Id) => api.delete(Endpoint.VARIANT_DELETE(variantId), mutation('deleteVariant')),
    toggleVariantActive: (variantId: Id, active: boolean) =>
      api.patch(Endpoint.VARIANT_TOGGLE_ACTIVE(variantId, active), NO_BODY, mutation('updateVariant')),
    applyVariantSnooze: (variantId: Id, snooze: RequestBody) =>
      api.post(Endpoint.VARIANT_SNOOZE(variantId), snooze, mutation('updateVariant')),
    clearVariantSnooze: (variantId: Id) => api.delete(Endpoint.VARIANT_SNOOZE(variantId), mutation('updateVariant')),
    mapVariantWithInventory: (variantId: Id, mapping: RequestBody) =>
      api.post(Endpoint.VARIANT_MAP_INVENTORY(variantId), mapping, mutation('updateVariant')),

    // Add-ons
    fetchAddOnsForMenu: (menuId: Id) => api.get<ProductAddOn[]>(Endpoint.ADDON_LIST(menuId)),
    fetchAddOnsPaged: (request: CatalogPageRequest) => api.get(pagePath(Endpoint.ADDON_PAGED, request)),
    createAddOn: (addOn: RequestBody) => api.post(Endpoint.ADDON_CREATE, addOn, mutation('createAddOn')),
    updateAddOn: (addOn: RequestBody) => api.put(Endpoint.ADDON_UPDATE, addOn, mutation('updateAddOn')),
    updateAddOnName: (addOnId: Id, name: string) =>
      api.patch(Endpoint.ADDON_RENAME(addOnId, name), NO_BODY, mutation('updateAddOn')),
    updateAddOnPrice: (addOnId: Id, price: number) =>
      api.patch(Endpoint.ADDON_UPDATE_PRICE(addOnId, price), NO_BODY, mutation('updateAddOn')),
    deleteAddOn: (addOnId: Id) => api.delete(Endpoint.ADDON_DELETE(addOnId), mutation('deleteAddOn')),
    toggleAddOnActive: (addOnId: Id, active: boolean) =>
      api.patch(Endpoint.ADDON_TOGGLE_ACTIVE(addOnId, active), NO_BODY, mutation('updateAddOn')),
    applyAddOnSnooze: (addOnId: Id, snooze: RequestBody) =>
      api.post(Endpoint.ADDON_SNOOZE(addOnId), snooze, mutation('updateAddOn')),
    clearAddOnSnooze: (addOnId: Id) => api.delete(Endpoint.ADDON_SNOOZE(addOnId), mutation('updateAddOn')),
    mapAddOnWithInventory: (addOnId: Id, mapping: RequestBody) =>
      api.post(Endpoint.ADDON_MAP_INVENTORY(addOnId), mapping, mutation('updateAddOn')),

    // Add-on groups
    fetchAddOnGroupsForMenu: (menuId: Id) => api.get(Endpoint.ADDON_GROUP_LIST(menuId)),
    fetchAddOnGroupsPaged: (request: CatalogPageRequest) => api.get(pagePath(Endpoint.ADDON_GROUP_PAGED, request)),
    createAddOnGroup: (group: RequestBody) =>
      api.post(Endpoint.ADDON_GROUP_CREATE, group, mutation('createAddOnGroup')),
    deleteAddOnGroup: (groupId: Id) => api.delete(Endpoint.ADDON_GROUP_DELETE(groupId), mutation('deleteAddOnGroup')),
    mapAddOnsToGroup: (groupId: Id, mapping: RequestBody) =>
      api.post(Endpoint.ADDON_GROUP_MAP_ADDONS(groupId), mapping, mutation('updateAddOnGroup')),
    unmapAddOnFromGroup: (groupId: Id, addOnId: Id) =>
      api.delete(Endpoint.ADDON_GROUP_UNMAP_ADDON(groupId, addOnId), mutation('updateAddOnGroup')),
    toggleAddOnGroupActive: (groupId: Id, active: boolean) =>
      api.patch(Endpoint.ADDON_GROUP_TOGGLE_ACTIVE(groupId, active), NO_BODY, mutation('updateAddOnGroup')),
    toggleAddOnGroupMultiselect: (groupId: Id, multiSelect: boolean) =>
      api.patch(Endpoint.ADDON_GROUP_TOGGLE_MULTISELECT(groupId, multiSelect), NO_BODY, mutation('updateAddOnGroup')),
    updateAddOnGroupName: (groupId: Id, name: string) =>
      api.patch(Endpoint.ADDON_GROUP_UPDATE_NAME(groupId, name), NO_BODY, mutation('updateAddOnGroup')),

    // Price tiers
    fetchPriceTiersForMenu: (menuId: Id) => api.get<PriceTier[]>(Endpoint.PRICE_TIER_LIST(menuId)),
    createPriceTier: (tier: RequestBody) => api.post(Endpoint.PRICE_TIER_CREATE, tier, mutation('createPriceTier')),
    deletePriceTier: (priceTierId: Id) =>
      api.delete(Endpoint.PRICE_TIER_DELETE(priceTierId), mutation('deletePriceTier')),
    togglePriceTierActive: (priceTierId: Id, active: boolean) =>
      api.patch(Endpoint.PRICE_TIER_TOGGLE_ACTIVE(priceTierId, active), NO_BODY, mutation('updatePriceTier')),
    updatePriceTierName: (priceTierId: Id, name: string) =>
      api.patch(Endpoint.PRICE_TIER_UPDATE_NAME(priceTierId, name), NO_BODY, mutation('updatePriceTier')),
    updatePriceTierOneGram: (priceTierId: Id, price: number) =>
      api.patch(Endpoint.PRICE_TIER_UPDATE_ONE_GRAM(priceTierId, price), NO_BODY, mutation('updatePriceTier')),
    updatePriceTierThreeAndHalfGrams: (priceTierId: Id, price: number) =>
      api.patch(
        Endpoint.PRICE_TIER_UPDATE_THREE_AND_HALF_GRAMS(priceTierId, price),
        NO_BODY,
        mutation('updatePriceTier'),
      ),
    updatePriceTierSevenGrams: (priceTierId: Id, price: number) =>
      api.patch(Endpoint.PRICE_TIER_UPDATE_SEVEN_GRAMS(priceTierId, price), NO_BODY, mutation('updatePriceTier')),
    updatePriceTierFourteenGrams: (priceTierId: Id, price: number) =>
      api.patch(Endpoint.PRICE_TIER_UPDATE_FOURTEEN_GRAMS(priceTierId, price), NO_BODY, mutation('updatePriceTier')),
    updatePriceTierTwentyEightGrams: (priceTierId: Id, price: number) =>
      api.patch(
        Endpoint.PRICE_TIER_UPDATE_TWENTY_EIGHT_GRAMS(priceTierId, price),
        NO_BODY,
        mutation('updatePriceTier'),
      ),

    // Inventory items
    fetchInventoryPaged: (request: CatalogPageRequest) => api.get(pagePath(Endpoint.INVENTORY_PAGED, request)),
    createInventory: (item: RequestBody) => api.post(Endpoint.INVENTORY_CREATE, item, mutation('createInventory')),
    updateInventory: (item: RequestBody) => api.put(Endpoint.INVENTORY_UPDATE, item, mutation('updateInventory')),
    deleteInventory: (itemId: Id) => api.delete(Endpoint.INVENTORY_DELETE(itemId), mutation('deleteInventory')),
    toggleInventoryActive: (itemId: Id, active: boolean) =>
      api.patch(Endpoint.INVENTORY_TOGGLE_ACTIVE(itemId, active), NO_BODY, mutation('updateInventory')),
    updateInventoryUnit: (itemId: Id, unit: RequestBody) =>
      api.put(Endpoint.INVENTORY_UNIT_UPDATE(itemId), unit, mutation('updateInventory')),
    updateAddOnInventoryMeasurement: (first: PathValue, second: PathValue, third: PathValue) =>
      api.patch(Endpoint.INVENTORY_MAPPING_ADDON_UPDATE(first, second, third), NO_BODY, mutation('updateInventory')),

    // Bundles
    fetchActiveBundlesForMenu: (menuId: Id, storeId?: Id | null) =>
      api.get<ProductBundle[]>(withQuery(Endpoint.BUNDLE_ACTIVE_BY_MENU(menuId), { storeId })),
    fetchBundlesForMenu: (menuId: Id) => api.get<ProductBundle[]>(Endpoint.BUNDLE_BY_MENU(menuId)),
    fetchBundleById: (bundleId: Id) => api.get<ProductBundle>(Endpoint.BUNDLE_BY_ID(bundleId)),
    createBundle: (bundle: RequestBody) => api.post(Endpoint.BUNDLE_CREATE, bundle, mutation('createBundle')),
    updateBundle: (bundleId: Id, bundle: RequestBody) =>
      api.put(Endpoint.BUNDLE_UPDATE(bundleId), bundle, mutation('updateBundle')),
    deleteBundle: (bundleId: Id) => api.delete(Endpoint.BUNDLE_DELETE(bundleId), mutation('deleteBundle')),
    validateBundle: (bundleId: Id, selections: readonly BundleSelection[]) =>
      api.post(Endpoint.BUNDLE_VALIDATE(bundleId), { selections }),
    quoteBundle: async (bundleId: Id, selections: readonly BundleSelection[]) =>
      readBundleQuote(await api.post(Endpoint.BUNDLE_QUOTE(bundleId), { selections })),
  });
}

function pagePath(
  endpoint: (menuId: Id, pageSize: number, pageIndex: number) => string,
  { menuId, pageSize, pageIndex, search, status }: CatalogPageRequest,
): string {
  return endpoint(menuId, pageSize, pageIndex) + path`?search=${encoded(search ?? '')}&status=${status}`;
}
