import { isPositiveId, type UnknownRecord } from '@brivel/core/values';
import { createHostedOnlyScreen } from '../navigation/hosted-only-screen';

const MENU_LIST = '/outlet/menus';

function idOf(parameter: unknown): number | null {
  const id = Number(parameter);
  return isPositiveId(id) ? id : null;
}

/** A page of one menu; without a menu, the list to choose one from. */
function menuPage(params: UnknownRecord, page: string): string {
  const menuId = idOf(params.menuId);
  return menuId ? `/outlet/menu/${menuId}/${page}` : MENU_LIST;
}

function productPage(params: UnknownRecord): string {
  const categoryId = idOf(params.categoryId);
  if (!categoryId) return MENU_LIST;
  const productId = idOf(params.productId);
  return menuPage(params, `category/${categoryId}/product/${productId ? `${productId}/edit` : 'new'}`);
}

/** The first is where the stack opens. */
export const HOSTED_CATALOG_SCREENS = {
  CatalogHome: createHostedOnlyScreen(MENU_LIST, 'Catalog administration'),
  CatalogEditor: createHostedOnlyScreen((params) => menuPage(params, 'products'), 'Catalog administration'),
  CategoryEditor: createHostedOnlyScreen((params) => menuPage(params, 'categories/new'), 'Category editing'),
  ProductEditor: createHostedOnlyScreen(productPage, 'Product editing'),
};
