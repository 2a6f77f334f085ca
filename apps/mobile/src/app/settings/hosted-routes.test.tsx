import { expect, test } from 'vitest';
import { HOSTED_CATALOG_SCREENS } from './hosted-catalog-routes';
import { HOSTED_SETTINGS_SCREENS } from './hosted-settings-routes';

const { MenuBoard } = HOSTED_SETTINGS_SCREENS;
const { CatalogEditor, CategoryEditor, ProductEditor } = HOSTED_CATALOG_SCREENS;

test.each([
  ['/pair/menuboard?code=a%20b%26', MenuBoard, { code: 'a b&' }],
  ['/settings/menuboard', MenuBoard, undefined],
  ['/outlet/menu/2/products', CatalogEditor, { menuId: '2' }],
  ['/outlet/menus', CategoryEditor, { menuId: '../2' }],
  ['/outlet/menu/2/category/3/product/4/edit', ProductEditor, { menuId: 2, categoryId: 3, productId: 4 }],
  ['/outlet/menu/2/category/3/product/new', ProductEditor, { menuId: 2, categoryId: 3, productId: 0 }],
  ['/outlet/menus', ProductEditor, { menuId: 2, categoryId: 0 }],
])('parameters lead to %s', (address, page, params) => expect(page.hashRoute(params)).toBe(address));
