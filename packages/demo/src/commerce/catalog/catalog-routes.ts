/*
 * Maps the catalog paths of the demo backend to handlers that read or edit the state carried by
 * the request. Menu, register catalog and scan answers are built here, while paging and product
 * edits are left to their own modules. Areas the demo has no data for answer with an empty list,
 * so screens that ask for them still get a reply. Several handlers hand out the state's own arrays
 * and products rather than copies.
 */
import { textOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import { emptyList, route, type Route, type RouteRequest } from '../../routes';
import { demoStoreName, demoTenantName, findProduct } from '../state';
import { cannabisQuantities, productTags, updateProduct } from './product-edits';
import { productPage, registerPage } from './product-pages';
import { DEMO_PRODUCT_TAGS } from './product-tags';

/** The parts of a catalog of which the demo menu has none. */
const EMPTY_AREAS = [
  'working-days',
  'working-hours',
  'bundle',
  'variant',
  'variant-group',
  'add-on',
  'addon',
  'addOn',
  'addOns',
  'addOn-group',
  'unit',
  'price-tier',
  'product-tags',
  'product-tag',
  'recommendations',
];

/**
 * A product counts as active unless its flag is exactly false, so one without the flag is included
 * in the active count, as it is on the register's page.
 */
function menu({ state: { businessType, categories, products } }: RouteRequest) {
  return {
    id: 1,
    name: demoStoreName(businessType),
    tenantName: demoTenantName(businessType),
    active: true,
    categoryModels: categories,
    productModels: products,
    productsCount: products.length,
    productsCountActive: products.filter((product) => product.active !== false).length,
    productVariantGroupModels: [],
    productAddOnGroupModels: [],
  };
}

/**
 * Holds the whole catalog in one answer, inactive products included, stamped with the device
 * clock.
 */
function registerCatalog({ state: { categories, products } }: RouteRequest) {
  return {
    menuId: 1,
    generatedAt: device.clock.now(),
    productCount: products.length,
    categories,
    products,
    bundles: [],
    pricingPolicy: { displayMode: 'CASH_ONLY', showCardPrices: false, defaultCardSurchargeBps: 0 },
  };
}

/**
 * A code matches either the product's id or the barcode in its cannabis record, so "3" and
 * "DEMO-RLD-3" find the same product. The id is compared as text because the code has been turned
 * into text. Both kinds of match report the same match type, and an unknown code is an ordinary
 * answer, not an error.
 */
function resolveScan({ state, body }: RouteRequest) {
  const code = textOf(body.code);
  const product = state.products.find(
    ({ id, productCannabisModel }) => String(id) === code || productCannabisModel?.barcodeId === code,
  );
  return product
    ? { status: 'MATCH', matchType: 'INTERNAL_ID', product, products: [] }
    : { status: 'UNKNOWN', matchType: null, product: null, products: [] };
}

/** There is one menu, whatever number a path gives it. */
export const catalogRoutes: readonly Route[] = [
  route('GET', 'menu', (request) => [menu(request)]),
  route('GET', 'menu/{n}', menu),
  route('GET', 'product-tags', ({ state }) => (state.businessType === 'cannabis' ? DEMO_PRODUCT_TAGS : [])),
  route('ANY', 'product-tags/products/{n}', productTags),
  route('GET', 'category/getAll/*', ({ state }) => state.categories),

  route('GET', 'product/menu/{n}/pos-catalog', registerCatalog),
  route('GET', 'product/menu/{n}/paged', productPage),
  route('GET', 'product/{n}/{n}', registerPage),
  route('GET', 'product/menu/{n}', ({ state }) => state.products),
  route('GET', 'product/menu/{n}/variant-products', () => ({})),
  route('GET', 'product/getAllIds/*', ({ state }) => state.products.map(({ id, name }) => ({ id, name }))),
  route('GET', 'product/{n}/pos-modifiers', ({ state }, id) => {
    // The flag goes on a copy, so the stored product never carries it. An unknown id gives null
    // instead of throwing, unlike the update routes.
    const product = findProduct(state, id);
    return product ? { ...product, modifierGraphIncluded: true } : null;
  }),
  route('GET', 'product/{n}(/pos-detail)?', ({ state }, id) => findProduct(state, id) ?? null),
  route('PUT', 'product/update/{n}', updateProduct),
  route('ANY', 'product/{n}/cannabis-quantities/history', emptyList),
  route('ANY', 'product/{n}/cannabis-quantities', cannabisQuantities),
  route('POST', 'product/scan/resolve', resolveScan),

  route('GET', 'product-bundle/active/{n}', emptyList),
  route('GET', `(${EMPTY_AREAS.join('|')})/*`, emptyList),
  route('GET', '*(workingDays|working-days)*', emptyList),
];
