/*
 * Pins down the exact strings that the path table and its escaping helpers give. The first table
 * covers optional parameters and characters with a meaning in a URL, the next test covers values
 * that must throw, and the last compares formQuery with the platform's own URLSearchParams.
 */
import { expect, test } from 'vitest';
import { Endpoint } from './endpoint';
import { encodedId, formQuery, path } from './escape';

/**
 * Spread into the report queries below, so each row shows only what it adds.
 */
const range = { storeId: 3, from: 10, to: 20 };

test.each([
  ['an id of 0 counts as given', Endpoint.WORKFORCE_CORRECTIONS(3, 0), 'workforce/corrections?storeId=3&employeeId=0'],
  ['a null id is left out', Endpoint.WORKFORCE_CORRECTIONS(3, null), 'workforce/corrections?storeId=3'],
  [
    'false counts as given',
    Endpoint.REPORTS_OWNER_DASHBOARD({ ...range, timezone: 'UTC', includeRetention: false }),
    'reports/owner-dashboard?storeId=3&from=10&to=20&timezone=UTC&includeRetention=false',
  ],
  [
    'an empty time zone is left out',
    Endpoint.REPORTS_TIP_AUDIT({ ...range, timezone: '' }),
    'reports/tip-audit?storeId=3&from=10&to=20',
  ],
  [
    'a catalog flag is never sent as false',
    Endpoint.PRODUCT_POS_CATALOG(12, { refresh: false, storeId: 0 }),
    'product/menu/12/pos-catalog?storeId=0',
  ],
  ['no parameter, no question mark', Endpoint.PRODUCT_POS_CATALOG(12), 'product/menu/12/pos-catalog'],
  ['a list keeps its commas', Endpoint.CATEGORY_WORKING_DAYS([4, 7]), 'working-days/categories?ids=4,7'],
  ['a name is one URI component', Endpoint.MENU_UPDATE_NAME(2, 'Lunch & Brunch'), 'menu/2/Lunch%20%26%20Brunch'],
  [
    'an ordinary gateway title is unchanged',
    Endpoint.ORDER_CARD_READER_CHECKOUT('Card & Tap', 'pi_1'),
    'order/kiosk/card-reader/Card & Tap/pi_1',
  ],
  [
    'a gateway title cannot leave its segment',
    Endpoint.ORDER_CARD_READER_CHECKOUT('a/b\\c?#3%', 'pi_1'),
    'order/kiosk/card-reader/a%2Fb%5Cc%3F%233%25/pi_1',
  ],
  [
    'a query value cannot add a parameter',
    Endpoint.REPORTS_TOTAL_SALES('1/2&x=#%', '..'),
    'reports/total-sales?from=1/2%26x=%23%25&to=..',
  ],
])('%s', (_, built, expected) => expect(built).toBe(expected));

test('a value that URL parsing would resolve to another path is refused', () => {
  for (const name of ['.', '..']) expect(() => Endpoint.PRICE_TIER_UPDATE_NAME(4, name)).toThrow('cannot be used');
  // URL parsing removes tabs and trailing spaces, so '.\t.' and '.. ' would both end up as '..'
  // and climb one level. Comparing with '..' alone would miss them.
  for (const id of ['..', '.\t.', '.. ']) expect(() => Endpoint.ORDER_DELETE(id)).toThrow('cannot be used');
  expect(() => path`inventory/${encodedId('')}`).toThrow('cannot be used');
  expect(Endpoint.PRICE_TIER_UPDATE_NAME(4, '...')).toBe('price-tier/4/...');
});

test('a query is serialised as the URL standard does it', () => {
  // Holds the characters on which this form differs from encodeURIComponent: a space becomes '+',
  // and !'()~ are escaped. The empty value must stay as 'empty='.
  const parameters = { text: "a b+c!'()~*-._/:,&=?#%@ñ", empty: '' };
  expect(formQuery(parameters)).toBe(new URLSearchParams(parameters).toString());
});
