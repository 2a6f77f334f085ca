import { beforeEach, expect, test } from 'vitest';
import { failure, inTurn, type Script, scriptedService } from '../../testing';
import { createOrdersDomain, resetOrdersLeanPathProbesForTests } from '.';

function setUp(script?: Script) {
  const service = scriptedService(script);
  return { ...service, orders: createOrdersDomain(service.client) };
}

beforeEach(resetOrdersLeanPathProbesForTests);

test('only a 404 is remembered as "no summary": for the process, and for that read alone', async () => {
  const summary = 'GET kds/orders/summary?storeId=1&routeId=2';
  const full = 'GET kds/orders?storeId=1&routeId=2';
  const feed = { storeId: 1, routeId: 2, states: '' };
  const first = setUp({ [summary]: inTurn(failure(500), ['lean'], failure(404)), [full]: ['full'] });

  await expect(first.orders.fetchKdsOrdersFeed(feed)).rejects.toMatchObject({ status: 500 });
  expect(await first.orders.fetchKdsOrdersFeed(feed)).toEqual(['lean']);
  expect(await first.orders.fetchKdsOrdersFeed(feed)).toEqual(['full']);
  expect(first.sent()).toEqual([summary, summary, summary, full]);

  const second = setUp();
  await second.orders.fetchKdsOrdersFeed(feed);
  await second.orders.fetchCdsOrdersForRoute({
    fromMillis: 3,
    toMillis: 4,
    routeName: 'Bar 1',
    status: 'NEW',
    storeId: 1,
  });
  expect(second.sent()).toEqual([full, 'GET order/3/4/Bar%201/NEW/summary?storeId=1']);
});

test('a range read falls back every time anew, and still tells that the list was cut', async () => {
  const { orders, requests } = setUp({
    'GET order/cashier/order-range/summary?from=2&to=3&storeId=1': failure(404),
    'GET order/cashier/order-range?from=2&to=3&storeId=1': Response.json([{ id: 9 }], {
      headers: { 'X-Result-Limit': '1' },
    }),
  });
  const read = () => orders.fetchCashierOrdersByRange({ storeId: 1, from: 2, to: 3 });

  expect(await read()).toEqual({ orders: [{ id: 9 }], truncated: true, limit: 1 });
  await read();
  expect(requests).toHaveLength(4);
});

test.each([
  [0, 4, true],
  [7, 1.5, true],
  [7, 4, false],
])('order %s for guest %s, read back: %s, is no phone order', async (orderId, customerId, confirmed) => {
  const { orders, sent } = setUp();
  const call = orders.designatePhonePaymentOrder(orderId, { customerId, phoneNumberReadBackConfirmed: confirmed });
  await expect(call).rejects.toThrow('A saved phone order and read-back confirmation are required.');
  expect(sent()).toEqual([]);
});

test.each([{ id: '41', totalAmount: 5 }, { totalAmount: '5.00' }])(
  '%j is order 41, whose id is a number',
  async (reply) => {
    const { orders } = setUp({ 'GET order/admin/41': reply });
    expect(await orders.getAdminOrder(41)).toEqual({ ...reply, id: 41 });
  },
);

test.each([undefined, { message: 'Session expired' }, { id: 42, paid: true }, { totalAmount: null }])(
  '%j is not taken for order 41',
  async (reply) => {
    const { orders } = setUp({ 'GET order/admin/41': reply });
    await expect(orders.getAdminOrder(41)).rejects.toThrow('The service did not send this order.');
  },
);

test("a manager's PIN goes out only with the discount that it approves", async () => {
  const { orders, requests } = setUp();
  await orders.applyDiscount(7, 3, 2.5, { managerId: 12, managerPin: '012345' });
  await orders.applyDiscount(7, 3, 2.5);

  expect(requests[0]?.headers).toMatchObject({
    'x-discount-approval-manager-id': '12',
    'x-discount-approval-manager-pin': '012345',
  });
  expect(Object.keys(requests[1]?.headers ?? {}).join()).not.toContain('approval');
});

test('what was not given is sent as an empty value or left out, as the service expects', async () => {
  const { orders, requests } = setUp();
  await orders.updateCheckoutData(7);
  await orders.reconcileSavedOrderTax();
  await orders.hideDeletedOrderFromReports(7);
  await orders.fetchSalesAudit({ auditType: '  ' });
  await orders.fetchSalesAudit({ storeId: 0, auditType: ' VOID ' });

  expect(requests.slice(0, 3).map(({ body }) => body)).toEqual([[], { storeId: null }, { reason: null }]);
  expect(requests.slice(3).map(({ path }) => path)).toEqual([
    'order/sales-audit',
    'order/sales-audit?storeId=0&auditType=VOID',
  ]);
});
