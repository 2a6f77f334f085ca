/*
 * Builds the relative paths for what a store sells: categories, products, bundles, menus,
 * variants, add-ons, price tiers and inventory. Values go into the path in the order of the
 * arguments, and many neighbouring arguments share the type Id or number, so the compiler won't
 * notice a swap. Several entries return the same string for different actions, and there the
 * caller's HTTP method makes the difference. Names are encoded because they are free text inside a
 * path.
 */
import { encoded, path, withQuery, type Id, type PathValue } from './escape';

/**
 * The two flags count only when true: false is the same as leaving them out. The store id is
 * different, since 0 is a value of its own.
 */
export interface PosCatalogQuery {
  readonly slimCategories?: boolean;
  readonly refresh?: boolean;
  readonly storeId?: Id | null;
}

export const CATALOG_PATHS = {
  // Categories
  CATEGORY_LIST: (menuId: Id) => path`category/getAll/${menuId}`,
  CATEGORY_CREATE: 'category/create',
  CATEGORY_UPDATE: (categoryId: Id) => path`category/update/${categoryId}`,
  // The bare id path, while the update above has a segment of its own before the id.
  CATEGORY_DELETE: (categoryId: Id) => path`category/${categoryId}`,
  CATEGORY_UPDATE_SEQUENCE: 'category/update/sequence',
  // The wanted state is the last segment, so nothing is flipped here: (5, false) gives
  // 'category/status/5/false'. False is written out, unlike the flags of PRODUCT_POS_CATALOG.
  CATEGORY_TOGGLE_ACTIVE: (categoryId: Id, active: boolean) => path`category/status/${categoryId}/${active}`,
  // One parameter carries the whole list, joined by commas that stay unescaped. The base is the
  // plural 'categories', where the path for one id has 'category'.
  CATEGORY_WORKING_DAYS: (categoryIds: readonly Id[]) => path`working-days/categories?ids=${categoryIds.join(',')}`,
  CATEGORY_WORKING_DAYS_ONE: (categoryId: Id) => path`working-days/category/${categoryId}`,
  CATEGORY_WORKING_HOUR_SAVE: 'working-hours/category',
  // Has the id as a segment, while the save path above is the same base without one.
  CATEGORY_WORKING_HOUR_DEFAULT: (categoryId: Id) => path`working-hours/category/${categoryId}`,

  // Products and recommendations
  PRODUCT_BY_ID: (productId: Id) => path`product/${productId}`,
  PRODUCT_SCAN_RESOLVE: 'product/scan/resolve',
  // Extends the PRODUCT_BY_ID path by one segment, so the two must not be mixed up when matching
  // by prefix.
  PRODUCT_POS_DETAIL: (productId: Id) => path`product/${productId}/pos-detail`,
  PRODUCT_WORKING_DAYS: (productId: Id) => path`working-days/product/${productId}`,
  PRODUCT_WORKING_HOUR_SAVE: 'working-hours/product',
  PRODUCT_WORKING_HOUR_DEFAULT: (productId: Id) => path`working-hours/product/${productId}`,
  // Asks by variant. The next entry asks by menu and has its fixed word at the end instead.
  PRODUCT_VARIANT_PRODUCTS: (variantId: Id) => path`product/variant/${variantId}/products`,
  PRODUCT_VARIANT_PRODUCTS_BY_MENU: (menuId: Id) => path`product/menu/${menuId}/variant-products`,
  // Only the menu is in this path. The other paged entries carry page size and index as segments,
  // so here the caller has to pass paging separately.
  PRODUCT_MENU_PAGED: (menuId: Id) => path`product/menu/${menuId}/paged`,
  PRODUCT_MENU_ALL: (menuId: Id) => path`product/menu/${menuId}`,
  // '|| null' turns a false flag into null, which withQuery leaves out. storeId goes in without
  // it, because '||' would lose a store id of 0. So (12, { refresh: true, storeId: 0 }) gives
  // 'product/menu/12/pos-catalog?refresh=true&storeId=0'. The register guard matches this path by
  // pattern, so a change to its segments has to be made there too.
  PRODUCT_POS_CATALOG: (menuId: Id, options?: PosCatalogQuery) =>
    withQuery(path`product/menu/${menuId}/pos-catalog`, {
      slimCategories: options?.slimCategories || null,
      refresh: options?.refresh || null,
      storeId: options?.storeId,
    }),
  PRODUCT_CREATE: 'product',
  PRODUCT_UPDATE: (productId: Id) => path`product/update/${productId}`,
  // The same string as PRODUCT_BY_ID, so the HTTP method alone tells reading from deleting.
  PRODUCT_DELETE: (productId: Id) => path`product/${productId}`,
  PRODUCT_UPDATE_SEQUENCE: (productId: Id, sequence: number) => path`product/${productId}/sequence/${sequence}`,
  // Product first, then category. Both are plain ids, and the reverse order would still be a
  // well-formed path.
  PRODUCT_CATEGORY_PATCH: (productId: Id, categoryId: Id) => path`product/category/${productId}/${categoryId}`,
  // Here the status follows the id, whereas categories, variants and add-ons have 'status' before
  // it.
  PRODUCT_STATUS_PATCH: (productId: Id, active: boolean) => path`product/${productId}/status/${active}`,
  // Takes a PathValue where the entry above takes an id and a flag, and has 'status' directly
  // after 'product'.
  PRODUCT_MULTI_STATUS_PATCH: (value: PathValue) => path`product/status/${value}`,
  PRODUCT_IDS_BY_MENU: (menuId: Id) => path`product/getAllIds/${menuId}`,
  // The source product comes before the target menu. (5, 2) gives 'menu/duplicate/product/5/2',
  // and a category of 9 adds '?categoryId=9'.
  PRODUCT_DUPLICATE_TO_MENU: (productId: Id, menuId: Id, categoryId?: Id | null) =>
    withQuery(path`menu/duplicate/product/${productId}/${menuId}`, { categoryId }),
  // Page size comes before page index: twenty to a page, index 0, is 'product/20/0'.
  PRODUCT_MOBILE_PAGED: (pageSize: number, pageIndex: number) => path`product/${pageSize}/${pageIndex}`,
  RECOMMENDATIONS_POS_FREQUENTLY_BOUGHT: (productId: Id) =>
    path`recommendations/pos/frequently-bought-together/${productId}`,
  RECOMMENDATIONS_POS_POPULAR: 'recommendations/pos/popular-products',

  // Bundles and menus
  BUNDLE_ACTIVE_BY_MENU: (menuId: Id) => path`product-bundle/active/${menuId}`,
  // The segment 'menu' tells this from BUNDLE_BY_ID, which has the same base followed directly by
  // a bundle's id.
  BUNDLE_BY_MENU: (menuId: Id) => path`product-bundle/menu/${menuId}`,
  BUNDLE_BY_ID: (bundleId: Id) => path`product-bundle/${bundleId}`,
  BUNDLE_CREATE: 'product-bundle/create',
  BUNDLE_UPDATE: (bundleId: Id) => path`product-bundle/update/${bundleId}`,
  BUNDLE_DELETE: (bundleId: Id) => path`product-bundle/${bundleId}`,
  BUNDLE_VALIDATE: (bundleId: Id) => path`product-bundle/${bundleId}/validate`,
  BUNDLE_QUOTE: (bundleId: Id) => path`product-bundle/${bundleId}/quote`,
  MENU_LIST: 'menu',
  MENU_BY_ID: (menuId: Id) => path`menu/${menuId}`,
  MENU_CREATE: 'menu',
  // The new name is itself a segment: (2, 'Brunch/Late') gives 'menu/2/Brunch%2FLate'.
  MENU_UPDATE_NAME: (menuId: Id, name: string) => path`menu/${menuId}/${encoded(name)}`,
  MENU_DELETE: (menuId: Id) => path`menu/${menuId}`,
  // Menu first, then store, as the segments stand.
  MENU_MAP_STORE: (menuId: Id, storeId: Id) => path`menu/mapStore/${menuId}/${storeId}`,
  MENU_REPORT: (menuId: Id) => path`menu/report/${menuId}`,

  // Variant groups and variants
  VARIANT_GROUP_LIST: (menuId: Id) => path`variant-group/getAll/${menuId}`,
  VARIANT_GROUP_CREATE: 'variant-group',
  VARIANT_GROUP_DELETE: (variantGroupId: Id) => path`variant-group/${variantGroupId}`,
  VARIANT_GROUP_MAP_VARIANTS: (variantGroupId: Id) => path`variant-group/map-variants/${variantGroupId}`,
  // Adds the variant to the path of VARIANT_GROUP_MAP_VARIANTS, so one call names one variant.
  // Reordering uses the same base with 'order' in that place.
  VARIANT_GROUP_UNMAP_VARIANT: (variantGroupId: Id, variantId: Id) =>
    path`variant-group/map-variants/${variantGroupId}/${variantId}`,
  VARIANT_GROUP_REORDER_VARIANTS: (variantGroupId: Id) => path`variant-group/map-variants/${variantGroupId}/order`,
  VARIANT_GROUP_USAGE: (variantGroupId: Id) => path`variant-group/${variantGroupId}/usage`,
  VARIANT_GROUP_TOGGLE_ACTIVE: (variantGroupId: Id, active: boolean) =>
    path`variant-group/status/${variantGroupId}/${active}`,
  VARIANT_GROUP_SNOOZE: (variantGroupId: Id) => path`variant-group/${variantGroupId}/snooze`,
  VARIANT_GROUP_TOGGLE_MULTISELECT: (variantGroupId: Id, multiSelect: boolean) =>
    path`variant-group/multi-select/${variantGroupId}/${multiSelect}`,
  VARIANT_GROUP_UPDATE_NAME: (variantGroupId: Id, name: string) =>
    path`variant-group/${variantGroupId}/${encoded(name)}`,
  // Menu, page size, page index: (2, 50, 0) gives 'variant-group/2/50/0'. The variant, add-on,
  // add-on group and inventory pages keep this order.
  VARIANT_GROUP_PAGED: (menuId: Id, pageSize: number, pageIndex: number) =>
    path`variant-group/${menuId}/${pageSize}/${pageIndex}`,
  VARIANT_CREATE: 'variant/create',
  VARIANT_LIST: (menuId: Id) => path`variant/getAllVariants/${menuId}`,
  VARIANT_UPDATE: (variantId: Id) => path`variant/update/${variantId}`,
  VARIANT_DELETE: (variantId: Id) => path`variant/${variantId}`,
  // Variants and add-ons have a 'rename' segment before the name. Groups, menus and price tiers
  // put the name directly after the id.
  VARIANT_RENAME: (variantId: Id, name: string) => path`variant/${variantId}/rename/${encoded(name)}`,
  VARIANT_TOGGLE_ACTIVE: (variantId: Id, active: boolean) => path`variant/status/${variantId}/${active}`,
  VARIANT_SNOOZE: (variantId: Id) => path`variant/${variantId}/snooze`,
  VARIANT_COUNT: (menuId: Id) => path`variant/count/${menuId}`,
  VARIANT_MAP_INVENTORY: (variantId: Id) => path`variant/map-with-inventory/${variantId}`,
  VARIANT_PAGED: (menuId: Id, pageSize: number, pageIndex: number) => path`variant/${menuId}/${pageSize}/${pageIndex}`,

  // Add-ons and add-on groups
  ADDON_LIST: (menuId: Id) => path`addOns/getAll/${menuId}`,
  ADDON_CREATE: 'addOns/create',
  ADDON_UPDATE: 'addOns/update',
  ADDON_DELETE: (addOnId: Id) => path`addOns/${addOnId}`,
  ADDON_RENAME: (addOnId: Id, name: string) => path`addOns/${addOnId}/rename/${encoded(name)}`,
  // The price is a segment and is not rounded here, so any rounding is up to the caller.
  ADDON_UPDATE_PRICE: (addOnId: Id, price: number) => path`addOns/price/${addOnId}/${price}`,
  ADDON_TOGGLE_ACTIVE: (addOnId: Id, active: boolean) => path`addOns/status/${addOnId}/${active}`,
  ADDON_SNOOZE: (addOnId: Id) => path`addOns/${addOnId}/snooze`,
  ADDON_MAP_INVENTORY: (addOnId: Id) => path`addOns/map-with-inventory/${addOnId}`,
  ADDON_PAGED: (menuId: Id, pageSize: number, pageIndex: number) => path`addOns/${menuId}/${pageSize}/${pageIndex}`,
  ADDON_GROUP_LIST: (menuId: Id) => path`addOn-group/getAll/${menuId}`,
  ADDON_GROUP_CREATE: 'addOn-group',
  ADDON_GROUP_DELETE: (addOnGroupId: Id) => path`addOn-group/${addOnGroupId}`,
  ADDON_GROUP_MAP_ADDONS: (addOnGroupId: Id) => path`addOn-group/map-addOns/${addOnGroupId}`,
  // The group's id comes before the add-on's, as with variants.
  ADDON_GROUP_UNMAP_ADDON: (addOnGroupId: Id, addOnId: Id) => path`addOn-group/map-addOns/${addOnGroupId}/${addOnId}`,
  ADDON_GROUP_TOGGLE_ACTIVE: (addOnGroupId: Id, active: boolean) => path`addOn-group/status/${addOnGroupId}/${active}`,
  ADDON_GROUP_TOGGLE_MULTISELECT: (addOnGroupId: Id, multiSelect: boolean) =>
    path`addOn-group/multi-select/${addOnGroupId}/${multiSelect}`,
  ADDON_GROUP_UPDATE_NAME: (addOnGroupId: Id, name: string) => path`addOn-group/${addOnGroupId}/${encoded(name)}`,
  ADDON_GROUP_PAGED: (menuId: Id, pageSize: number, pageIndex: number) =>
    path`addOn-group/${menuId}/${pageSize}/${pageIndex}`,

  // Price tiers, units and inventory
  PRICE_TIER_LIST: (menuId: Id) => path`price-tier/getAll/${menuId}`,
  PRICE_TIER_CREATE: 'price-tier/create',
  PRICE_TIER_DELETE: (priceTierId: Id) => path`price-tier/${priceTierId}`,
  PRICE_TIER_TOGGLE_ACTIVE: (priceTierId: Id, active: boolean) => path`price-tier/status/${priceTierId}/${active}`,
  // A name of '.' or '..' throws here instead of giving a path, because URL parsing would resolve
  // it away. The caller must be ready for that, as for the other names in this table.
  PRICE_TIER_UPDATE_NAME: (priceTierId: Id, name: string) => path`price-tier/${priceTierId}/${encoded(name)}`,
  // Each weight has a path of its own, so changing the prices of a whole tier takes one request
  // for each weight.
  PRICE_TIER_UPDATE_ONE_GRAM: (priceTierId: Id, price: number) => path`price-tier/one-gram/${priceTierId}/${price}`,
  PRICE_TIER_UPDATE_THREE_AND_HALF_GRAMS: (priceTierId: Id, price: number) =>
    path`price-tier/three-and-half-gram/${priceTierId}/${price}`,
  PRICE_TIER_UPDATE_SEVEN_GRAMS: (priceTierId: Id, price: number) =>
    path`price-tier/seven-gram/${priceTierId}/${price}`,
  PRICE_TIER_UPDATE_FOURTEEN_GRAMS: (priceTierId: Id, price: number) =>
    path`price-tier/fourteen-gram/${priceTierId}/${price}`,
  PRICE_TIER_UPDATE_TWENTY_EIGHT_GRAMS: (priceTierId: Id, price: number) =>
    path`price-tier/twenty-eight-gram/${priceTierId}/${price}`,
  UNIT_LIST: 'unit/getAll',
  INVENTORY_PAGED: (menuId: Id, pageSize: number, pageIndex: number) =>
    path`inventory/${menuId}/${pageSize}/${pageIndex}`,
  INVENTORY_CREATE: 'inventory/create',
  INVENTORY_UPDATE: 'inventory/update',
  INVENTORY_DELETE: (inventoryId: Id) => path`inventory/${inventoryId}`,
  INVENTORY_TOGGLE_ACTIVE: (inventoryId: Id, active: boolean) => path`inventory/status/${inventoryId}/${active}`,
  INVENTORY_UNIT_UPDATE: (inventoryId: Id) => path`inventory/unit/${inventoryId}`,
  // The three values become segments in the order given. They share one type, so a wrong order
  // shows up neither in the compiler nor in the shape of the path.
  INVENTORY_MAPPING_ADDON_UPDATE: (first: PathValue, second: PathValue, third: PathValue) =>
    path`inventory-mapping/addon/${first}/${second}/${third}`,
} as const;
