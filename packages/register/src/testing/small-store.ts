/*
 * Answers a register's requests in tests with one small, fixed store. `smallStore` builds the
 * script, in which an entry is either a ready answer or, like `productPage`, a function of the
 * request sent; `prepareStore` lays a test's own entries over it. Ids tie the answers together:
 * store 3 names menu 7, and the categories are asked for under that number.
 */
import { failure, type Script, type SentRequest } from '@brivel/api/testing';
import { DEFAULT_POS_POLICY } from '../sale-security/pos-policy';

export const CATEGORIES = [
  { id: 1, name: 'Mains', sequence: 1, active: true },
  { id: 2, name: 'Drinks', sequence: 2, active: true },
];

/** A product as the service lists it. */
export function menuProduct(id: number, name: string, basePrice: number, categoryId: number) {
  // An unknown category id leaves `categoryModel` undefined, and such a product is then found only
  // by a query without a category.
  return { id, name, basePrice, active: true, categoryModel: CATEGORIES.find((each) => each.id === categoryId) };
}

export const PRODUCTS = [
  menuProduct(1, 'Taco', 10, 1),
  menuProduct(2, 'Burrito', 12.5, 1),
  menuProduct(3, 'Tea', 3, 2),
];

const ORDER_TYPES = [
  { id: 1, type: 'Dine In', kind: 'DINE_IN', active: true },
  { id: 2, type: 'To Go', kind: 'TO_GO', active: true },
  { id: 3, type: 'Delivery', kind: 'DELIVERY', active: true },
];

export function productPage({ path }: SentRequest) {
  const query = new URLSearchParams(path.split('?')[1]);
  // A missing category gives `Number(null)`, which is 0 and switches that filter off; a missing
  // search matches every name. With `categoryId=1&search=BUR` only Burrito is left.
  const categoryId = Number(query.get('categoryId'));
  const search = (query.get('search') ?? '').toLowerCase();
  return PRODUCTS.filter(
    ({ name, categoryModel }) =>
      (!categoryId || categoryModel?.id === categoryId) && name.toLowerCase().includes(search),
  );
}

/**
 * Store 3 with menu 7 and 8 % tax, table 5 ("12"), order types 1 to 3, cash (1) and a card reader (2). Jo (12) is
 * signed in; Sam (20) is a cashier. Station 4 has drawer 6, station 5 is a handheld. The kitchen display is off.
 */
export function smallStore(businessType: string): Script {
  const staff = [
    { id: 12, firstName: 'Jo', lastName: 'Owner', userRole: { userRole: 'OWNER' } },
    { id: 20, employeeName: 'Sam', userRole: { userRole: 'CASHIER' } },
  ];
  // Keys hold no query: `GET product/25/0?categoryId=2` has no entry of its own, so `prepareStore`
  // falls back to the key without it. Both product paths get the same list, filtered but not cut
  // into pages.
  return {
    'GET user/profile': { id: 12, firstName: 'Jo', lastName: 'Owner', role: 'OWNER', storeId: 3 },
    'GET user/cashier': staff,
    'GET user/employee': staff,
    'GET station/store/3': [
      { id: 4, stationName: 'Front', drawerId: 6, drawerName: 'Till' },
      { id: 5, stationName: 'Patio', stationType: 'MOBILE' },
    ],
    'GET cash-drawer/store/3': [
      { id: 6, name: 'Till', status: 'OPEN' },
      { id: 8, name: 'Spare', status: 'LOCKED' },
    ],
    'GET account-settings': { restaurantName: 'Mesa Cafe', businessType },
    'GET store': [{ id: 3, storeName: 'Mesa Cafe', menuId: 7 }],
    'GET table': [{ id: 5, tableNumber: 12 }],
    'GET store/3/orderTypes': ORDER_TYPES,
    'GET store/3/orderTypes/cashier': ORDER_TYPES,
    'GET configuration/getByParameter/Tax': { value: '8' },
    'GET configuration/getByParameter/Excise%20Tax': failure(404),
    'GET configuration/getByParameter/sendToKDS': { value: '0' },
    'GET payment-gateway/client/3/cashier': [
      { id: 1, title: 'Cash', active: true },
      { id: 2, title: 'Card Reader', active: true },
    ],
    'GET cannabis-settings/getAll/3': [],
    'GET category/getAll/7': CATEGORIES,
    'GET product/25/0': productPage,
    'GET product/50/0': productPage,
    'GET pos/policy': DEFAULT_POS_POLICY,
  };
}
