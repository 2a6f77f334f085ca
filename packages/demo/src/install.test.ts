/*
 * Installs the demo, starts a session and sends requests through `device.http`, as the app would.
 * The tables pin replies and status codes for single paths; the last test changes data and checks
 * that a new session brings the seed back.
 */
import { Endpoint } from '@brivel/api';
import { clearLocalDemoSession, startLocalDemoSession } from '@brivel/core';
import { device } from '@brivel/device';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { installLocalDemo } from './install';
import { OPEN_ORDER } from './testing/demo-business';

const send = (method: string, path: string) => device.http.fetch(`https://service.test/app/v2/${path}`, { method });

beforeEach(() => {
  installLocalDemo();
  startLocalDemoSession('restaurant');
});
afterEach(clearLocalDemoSession);

test.each([
  [Endpoint.PRODUCT_MOBILE_PAGED(20, 0), expect.objectContaining({ length: 5 })],
  [Endpoint.CHECKOUT_FORM_BY_ORDER_TYPE(1), []],
  [Endpoint.BUNDLE_ACTIVE_BY_MENU(1), []],
  [Endpoint.ADDON_LIST(1), []],
  [Endpoint.ADDON_GROUP_LIST(1), []],
  [Endpoint.ORDER_KDS_SYNC(1, 'pos:1'), { found: false }],
  [Endpoint.ORDER_TIP_OWNER_AUDIT(OPEN_ORDER), []],
  [Endpoint.PAYMENT_GATEWAY_STRIPE_RECOGNITION_PRECHECK(1, {}), { enabled: false, needEmail: false, needPhone: false }],
])("the app's own path %s is answered", async (path, expected) => {
  expect(await (await send('GET', path)).json()).toEqual(expected);
});

// `%E0` is an incomplete UTF-8 sequence, so decoding it fails; the caller must get a 400 and not
// an exception.
test.each([
  ['GET', 'store/square/1', 200],
  ['GET', 'scale/station/1', 200],
  ['GET', 'user/mobileNumber/%E0', 400],
  ['GET', 'cannabis-compliance/orders/lookup?ticket=1', 400],
  ['GET', 'user/1/verify-pin', 501],
  ['PUT', `cannabis-compliance/orders/${OPEN_ORDER}/status`, 501],
  ['POST', 'loyalty/redemptions/reserve', 501],
])('%s %s gets %d', async (method, path, status) => {
  expect((await send(method, path)).status).toBe(status);
});

test("a new session starts from the seed, in every backend's data", async () => {
  const counts = () =>
    Promise.all(
      ['table', 'order/paid/false', 'printer/store/1'].map(async (path) => {
        const rows: unknown = await (await send('GET', path)).json();
        // A reply that isn't a list gives `false`, which can't pass for an empty list's 0.
        return Array.isArray(rows) && rows.length;
      }),
    );
  // Removes one row from each of three lists. A backend that kept its data across sessions would
  // show in the second count.
  for (const path of ['table/1', `order/${OPEN_ORDER}`, 'printer/1']) await send('DELETE', path);
  expect(await counts()).toEqual([2, 0, 2]);
  startLocalDemoSession('restaurant');
  expect(await counts()).toEqual([3, 1, 3]);
});
