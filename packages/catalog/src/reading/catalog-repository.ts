import { getCategories, getProducts } from './catalog-pages';
import { getActiveProductBundles, getBundleProducts, getProductBundleById } from './deal-reads';
import { getProductById } from './product-detail';

/** The one place where the register reads its catalog: from the device, the regulator's inventory or the service. */
export const catalogRepository = {
  getCategories,
  getProducts,
  getProductById,
  getActiveProductBundles,
  getProductBundleById,
  getBundleProducts,
};
