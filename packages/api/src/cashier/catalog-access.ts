import type { RegisterProductPageRequest } from '../domains/catalog/product-queries';
import { brivelApi } from '../facade';
import { Endpoint, type Id } from '../paths';

const { catalog, client } = brivelApi;

export const catalogAccess = {
  menu: {
    getCategories: async (menuId: Id, fresh = false) =>
      fresh
        ? client.get(Endpoint.CATEGORY_LIST(menuId), { domain: 'catalog', skipCache: true })
        : catalog.fetchCategories(menuId),
    getProductsByCategory: catalog.fetchProductsMobilePaged,
    getProducts: (query: RegisterProductPageRequest) =>
      catalog.fetchProductsMobilePaged({ ...query, categoryId: undefined }),
    getProductById: catalog.fetchProductById,
    getProductDetailForPos: catalog.fetchProductDetailForPos,
    getVariantGroups: catalog.fetchVariantGroupsForMenu,
    getAddOns: catalog.fetchAddOnsForMenu,
  },
  bundles: {
    getActiveByMenu: catalog.fetchActiveBundlesForMenu,
    getByMenu: catalog.fetchBundlesForMenu,
    getById: catalog.fetchBundleById,
    create: catalog.createBundle,
    update: catalog.updateBundle,
    delete: catalog.deleteBundle,
    validate: catalog.validateBundle,
    quote: catalog.quoteBundle,
  },
};
