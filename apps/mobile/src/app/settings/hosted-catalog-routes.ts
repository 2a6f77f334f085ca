import { positiveIdOf, type UnknownRecord } from '@brivel/core/values';
import { createHostedOnlyScreen } from '../common';

const MENU_LIST = '/outlet/menus';

/** A page of one menu; without a menu, the list to choose one from. */
function menuPage(params: UnknownRecord, page: string): string {
  const menuId = positiveIdOf(params.menuId);
  return menuId ? `/outlet/menu/${menuId}/${page}` : MENU_LIST;
}

function productPage(params: UnknownRecord): string {
  const categoryId = positiveIdOf(params.categoryId);
  if (!categoryId) return MENU_LIST;
  const productId = positiveIdOf(params.productId);
  return menuPage(params, `category/${categoryId}/product/${productId ? `${productId}/edit` : 'new'}`);
}

/** The first is where the stack opens. */
export const HOSTED_CATALOG_SCREENS = {
  CatalogHome: createHostedOnlyScreen(MENU_LIST, 'Catalog administration'),
  CatalogEditor: createHostedOnlyScreen((params) => menuPage(params, 'products'), 'Catalog administration'),
  CategoryEditor: createHostedOnlyScreen((params) => menuPage(params, 'categories/new'), 'Category editing'),
  ProductEditor: createHostedOnlyScreen(productPage, 'Product editing'),
};
