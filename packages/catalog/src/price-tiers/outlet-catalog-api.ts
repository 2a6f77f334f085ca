import { brivelApi } from '@brivel/api';

const { catalog } = brivelApi;

/** The service's catalog operations under short names. */
export const outletCatalogApi = {
  menus: {
    list: catalog.fetchMenuList,
    byId: catalog.fetchMenuById,
    report: catalog.fetchMenuReport,
    create: (name: string) => catalog.createMenu({ name }),
    rename: catalog.updateMenuName,
    delete: catalog.deleteMenu,
  },
  categories: {
    list: catalog.fetchCategories,
    create: catalog.createCategory,
    update: catalog.updateCategory,
    toggle: catalog.toggleCategoryActive,
    delete: catalog.deleteCategory,
  },
  products: {
    list: catalog.fetchAllProductsForMenu,
    paged: catalog.fetchProductsMobilePaged,
    byId: catalog.fetchProductById,
    create: catalog.createProduct,
    update: catalog.updateProduct,
    toggle: catalog.updateProductActive,
    delete: catalog.deleteProduct,
    duplicate: catalog.duplicateProductToMenu,
  },
  addons: {
    list: catalog.fetchAddOnsForMenu,
    paged: catalog.fetchAddOnsPaged,
    create: catalog.createAddOn,
    update: catalog.updateAddOn,
    toggle: catalog.toggleAddOnActive,
    delete: catalog.deleteAddOn,
  },
  variants: {
    paged: catalog.fetchVariantsPaged,
    create: catalog.createVariant,
    update: catalog.updateVariant,
    toggle: catalog.toggleVariantActive,
    delete: catalog.deleteVariant,
  },
  variantGroups: {
    list: catalog.fetchVariantGroupsForMenu,
    paged: catalog.fetchVariantGroupsPaged,
    create: catalog.createVariantGroup,
    rename: catalog.updateVariantGroupName,
    toggle: catalog.toggleVariantGroupActive,
    toggleMultiselect: catalog.toggleVariantGroupMultiselect,
    delete: catalog.deleteVariantGroup,
  },
  priceTiers: {
    list: catalog.fetchPriceTiersForMenu,
    create: catalog.createPriceTier,
  },
  inventory: {
    paged: catalog.fetchInventoryPaged,
    create: catalog.createInventory,
    update: catalog.updateInventory,
    toggle: catalog.toggleInventoryActive,
    delete: catalog.deleteInventory,
    updateUnit: catalog.updateInventoryUnit,
  },
  units: { list: catalog.fetchUnits },
};
