import { describe, expect, test } from 'vitest';
import {
  buildDeliveryManifestText,
  buildRejectedItems,
  cdsNextStatus,
  distributeMenuBoardCategories,
  filterOrdersByPipe,
  formatElapsedTimer,
  menuBoardPageCount,
  needsDeliveryManifestStep,
  normalizeMenuBoardCategoryLayout,
  normalizePairingCode,
  normalizeWebsiteUrl,
  parseIdList,
  relativeSeen,
  resolveDeliveryAddress,
  stationName,
  summarizeMenuBoardRestrictedDays,
  validateEmail,
} from './index';

const open = (...days: string[]) => days.map((day) => ({ day, workingHoursModel: { offHours: false } }));

describe('menu board', () => {
  test('the page count is a whole number from 1 to 16', () => {
    expect([0, 2.5, '3', 1, 20].map(menuBoardPageCount)).toEqual([2, 2, 2, 1, 16]);
  });

  test.each([
    [[{ day: 'monday' }], null],
    [[{ day: 'monday', workingHoursModel: { offHours: true } }, ...open('monday')], 'No days'],
    [open('Friday', ' monday ', 'wednesday'), 'Mon, Wed, Fri'],
    [open('monday', 'tuesday', 'wednesday', 'thursday', 'friday'), 'Mon-Fri'],
    [open('sunday', 'saturday'), 'Sat-Sun'],
    [open('monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'), null],
  ])('restricted days %#', (days, summary) => expect(summarizeMenuBoardRestrictedDays(days)).toBe(summary));

  test('a stored layout is mended entry by entry, and follows the active categories', () => {
    const stored = [
      { categoryId: '1', page: 0, order: '7', promoteWhenAvailable: false },
      { categoryId: 2, page: 3 },
      { categoryId: 3, page: '2', order: -2 },
      { categoryId: 4, page: 17, order: 'x' },
      { categoryId: 99, page: 2 },
    ];
    const weekend = { workingDayModels: open('sunday') };
    const categories = [{ id: 1, ...weekend }, { id: 2, active: false }, { id: 3, ...weekend }, { id: 4 }];
    expect(JSON.parse(normalizeMenuBoardCategoryLayout(JSON.stringify(stored), categories))).toEqual([
      { categoryId: 1, page: 0, order: 7, promoteWhenAvailable: false },
      { categoryId: 3, page: 1, order: 1, promoteWhenAvailable: true },
      { categoryId: 4, page: 1, order: 2, promoteWhenAvailable: false },
    ]);
    expect(JSON.parse(normalizeMenuBoardCategoryLayout('{oops', categories))).toHaveLength(3);
  });

  test('categories are spread by weight; hidden and unlisted ones stay where they are', () => {
    const entries = [9, 9, 9, 9, 0, 9].map((page, id) => ({
      categoryId: id,
      page,
      order: 0,
      promoteWhenAvailable: false,
    }));
    const weights = new Map([3, 5, 3].map((weight, id) => [id, weight]));
    const spread = distributeMenuBoardCategories(entries, 2, weights, new Set([0, 1, 2, 3, 4]));
    expect(spread.map(({ page }) => page)).toEqual([2, 1, 2, 1, 0, 9]);
  });
});

test('a website is a web address and nothing else', () => {
  const typed = [' shop.test ', 'HTTP://Shop.Test/Menu', '  '];
  expect(typed.map(normalizeWebsiteUrl)).toEqual(['https://shop.test/', 'http://shop.test/Menu', '']);
  for (const other of ['javascript:alert(1)', 'ftp://shop.test', 'shop.test:8080'])
    expect(() => normalizeWebsiteUrl(other)).toThrow('Website URL must start with http:// or https://.');
});

test('a paired device: its code, its station and when it was seen', () => {
  expect(normalizePairingCode(' ab-c 12 3x ')).toBe('ABC123');
  const stations = [{ id: 4, stationName: 'Bar' }];
  expect(['4', 5, null].map((id) => stationName(stations, id))).toEqual(['Bar', 'Station 5', 'Station']);
  const ago = (seconds: number) => relativeSeen(1e9 - seconds * 1000, 1e9);
  expect([-5, 59.4, 59.6, 90, 3570].map(ago)).toEqual(['0s ago', '59s ago', '1m ago', '2m ago', '1h ago']);
  expect(relativeSeen(0)).toBe('Never seen');
});

test('id lists and addresses are read as typed', () => {
  expect(['[1,"2","x"]', '3, 4,,x', '7', ''].map(parseIdList)).toEqual([[1, 2], [3, 4, 0], [7], []]);
  expect([' ', 'ana@shop', ' ana@shop.test '].map((value) => validateEmail(value, 'Email'))).toEqual([
    'Email is required.',
    'Email must be a valid email address.',
    null,
  ]);
});

describe('order pipeline', () => {
  test.each([
    ['Pending', 'Delivery', 'Prepared'],
    [' Prepared ', 'deliveries', 'On The Way'],
    ['Prepared', 'Pickup', 'Delivered'],
    ['Delivered', 'Delivery', null],
  ])('after "%s" for %s comes %s', (status, type, next) => expect(cdsNextStatus(status, type)).toBe(next));

  test('only cannabis that leaves for delivery needs a manifest', () => {
    const order = { orderTypeModel: { type: 'Delivery' } };
    expect(needsDeliveryManifestStep('cannabis', order, 'Prepared')).toBe(true);
    expect(needsDeliveryManifestStep('cannabis', order, 'Pending')).toBe(false);
    expect(needsDeliveryManifestStep('restaurant', order, 'Prepared')).toBe(false);
  });

  test('the accepted pipe begins with what is pending, and holds each order once', () => {
    const orders = [
      { id: 1, status: 'Accepted' },
      { id: 2, status: 'Accepted' },
      { id: 2, status: 'Pending' },
      { id: 3, status: 'Prepared' },
    ];
    expect(filterOrdersByPipe(orders, 'Accepted')).toEqual([orders[1], orders[0]]);
    expect(formatElapsedTimer(1000, 1000 + 360_061_900)).toBe('100:01:01');
    expect(buildRejectedItems({ 4: true, 5: false, x: true })).toEqual([{ orderDetailsId: 4 }]);
  });

  test('the manifest lists what was chosen, for the address given at checkout', () => {
    const line = {
      quantity: 2,
      productName: 'Gummies',
      productMessage: ' Sealed ',
      orderDetailsVariantModels: [{ childVariantName: 'Small', defaultSelected: true }, { childVariantName: 'Lime' }],
      orderDetailsAddOnModelList: [{ addonName: 'Bag' }, {}],
    };
    const orderCheckoutDataList = [{ fieldName: 'Street Address', fieldValue: ' 1 Main St ' }];
    const order = { id: 7, deliveryAddress: ' ', orderCheckoutDataList, orderDetailsModelList: [line, {}] };
    const text = buildDeliveryManifestText({ order, driver: { id: 3 }, address: resolveDeliveryAddress(order) });
    expect(text).toContain('Order: #7\nType: Delivery\n');
    expect(text).toContain(
      'Driver: Driver #3\nAddress: 1 Main St\n\nItems\n-----\n2x Gummies\n  - Lime\n  + Bag\n  Note: Sealed\n1x Item\n\n',
    );
  });
});
