// No caller in the app.
import { trimmedText } from '@brivel/core/values';

/** The ids that play a role in the menu of a tenant that has menu rules of its own. */
export interface TenantMenuPlanConfig {
  /** In lower case. */
  tenantNames: readonly string[];
  /** The one store whose menu the rules shape. */
  storeId: number;
  /** Their note offers pineapple. */
  pineappleProductIds: readonly number[];
  hiddenRegisterProductIds: readonly number[];
  plateCategoryIds: readonly number[];
  /** The plate category whose products count as packages. */
  packageCategoryId: number;
  /** By product id, the number of tacos. */
  tacoPackageProductIds: Readonly<Record<number, number>>;
  /** Besides plates and packages, the products that show their menu note as an upgrade. */
  notedProductIds: readonly number[];
  aguaFrescaAddOnProductId: number;
  aguaFrescaComboProductIds: readonly number[];
  /** In this category the featured product is listed first. */
  featuredCategoryId: number;
  featuredProductId: number;
}

const VIDUDUZU_VELMAR: TenantMenuPlanConfig = {
  tenantNames: ['ravevurevovedo', 'ravevurevovedo_brivel'],
  storeId: 1,
  pineappleProductIds: [100069, 100070],
  hiddenRegisterProductIds: [100069, 100070, 100071, 100072],
  plateCategoryIds: [1280, 1288],
  packageCategoryId: 1288,
  tacoPackageProductIds: { 100088: 8, 100089: 16 },
  notedProductIds: [100053, 100054, 100055, 100056, 100057, 1470],
  aguaFrescaAddOnProductId: 1470,
  aguaFrescaComboProductIds: [18981, 99971],
  featuredCategoryId: 1283,
  featuredProductId: 59354,
};

const TENANT_MENUS = [VIDUDUZU_VELMAR];

export function tenantMenuOf(
  tenantName: string | null | undefined,
  storeId: number | null | undefined,
): TenantMenuPlanConfig | undefined {
  const name = trimmedText(tenantName).toLowerCase();
  return TENANT_MENUS.find((menu) => menu.tenantNames.includes(name) && menu.storeId === storeId);
}

export function tacoPackageCapacity(productId: number): number | undefined {
  return TENANT_MENUS.map((menu) => menu.tacoPackageProductIds[productId]).find((tacos) => tacos !== undefined);
}

/** The products as the register lists them in a category. Always a new list. */
export function velmarPosCatalogProducts<Product extends { id: number }>(
  products: readonly Product[],
  tenantName: string | null | undefined,
  storeId: number | null | undefined,
  categoryId: number | null | undefined,
): Product[] {
  const menu = tenantMenuOf(tenantName, storeId);
  if (!menu) return [...products];
  const listed = products.filter(({ id }) => !menu.hiddenRegisterProductIds.includes(id));
  if (categoryId !== menu.featuredCategoryId) return listed;
  const rank = ({ id }: Product) => (id === menu.featuredProductId ? 0 : 1);
  return listed.sort((a, b) => rank(a) - rank(b));
}
