import { describe, expect, test, vi } from 'vitest';
import { failure, scriptedService, type Script } from '../../testing';
import { createCannabisOperationsDomain } from './back-of-house';
import {
  CANNABIS_CHECKOUT_PENDING_MESSAGE as PENDING,
  CANNABIS_CHECKOUT_READINESS_MESSAGE as NOT_READY,
  cannabisCheckoutStatusMessage,
} from './checkout-messages';
import { createCannabisComplianceDomain } from './compliance';
import { isConsumptionAreaOperational } from './consumption-area';
import { withRldSyncFailureContext } from './sync-failure';

function setUp(script?: Script) {
  const service = scriptedService(script);
  return { service, compliance: createCannabisComplianceDomain(service.client) };
}

test('an inventory id from the regulator cannot change the path', async () => {
  const { service, compliance } = setUp();
  const backOfHouse = createCannabisOperationsDomain(service.client);
  for (const id of ['', '.', '..']) {
    await expect(compliance.prepareRldInventoryForSale(7, id)).rejects.toThrow('cannot be used');
    await expect(backOfHouse.submit(7, id, {})).rejects.toThrow('cannot be used');
  }
  await compliance.prepareRldInventoryForSale(7, '../a b?');
  await backOfHouse.lookupInventory(7, ' 1A4 0& ');
  expect(service.sent()).toEqual([
    'POST cannabis-compliance/admin/stores/7/inventory/..%2Fa%20b%3F/prepare-sale',
    'GET cannabis-operations/stores/7/lookup/inventory?identifier=1A4%200%26&barcode=true',
  ]);
});

test('activation names its expectations only when it has one', async () => {
  const { service, compliance } = setUp();
  await compliance.activateProduction(7, true, null, null);
  await compliance.activateProduction(7, false, 0, null);
  expect(service.requests.map(({ body }) => body)).toEqual([
    { activateNow: true },
    { activateNow: false, expectedTransitionVersion: 0, expectedSnapshotId: null },
  ]);
});

test('searches leave out what filters nothing', async () => {
  const { service, compliance } = setUp();
  await compliance.orderLookup(7, {
    retailDispenseTicketId: ' ',
    orderNumber: ' A 1 ',
    dispenseInternalRequestId: null,
  });
  await compliance.onlineOrders(7, { state: 'ALL', search: '', kind: 'PICKUP', page: '2' });
  expect(service.sent()).toEqual([
    'GET cannabis-compliance/orders/lookup?storeId=7&orderNumber=A+1',
    'GET cannabis-compliance/online-orders?storeId=7&page=2&size=100&kind=PICKUP',
  ]);
});

describe('an inventory sync', () => {
  const SYNC = 'POST cannabis-compliance/admin/stores/7/rld/inventory-sync';
  const RETRIEVE = 'GET cannabis-compliance/inventory?storeId=7&roomType=retail';

  test('answers with the sync reply and the inventory read after it', async () => {
    const { compliance } = setUp({
      [SYNC]: { categoryId: 5, inventory: ['stale'] },
      [RETRIEVE]: { inventory: [{ inventoryId: 1 }] },
    });
    expect(await compliance.syncRldInventoryAndRetrieve(7, {})).toEqual({
      categoryId: 5,
      roomType: 'retail',
      inventory: [{ inventoryId: 1 }],
    });
  });

  test('an answer without a list is a failure, not a store without stock', async () => {
    const { compliance } = setUp({ [SYNC]: { categoryId: 5 }, [RETRIEVE]: {} });
    await expect(compliance.syncRldInventoryAndRetrieve(7, {})).rejects.toMatchObject({
      message: 'Inventory response is missing inventory.',
      rldSyncStage: 'inventory-retrieval',
    });
  });

  test.each([
    ['inventory-sync', SYNC],
    ['inventory-retrieval', RETRIEVE],
  ])('tags a failure of %s', async (rldSyncStage, request) => {
    const { service, compliance } = setUp({ [request]: failure(502) });
    const [requestMethod, requestPath] = request.split(' ');
    await expect(compliance.syncRldInventoryAndRetrieve(7, {})).rejects.toMatchObject({
      status: 502,
      rldSyncStage,
      requestMethod,
      requestPath,
    });
    expect(service.sent().at(-1)).toBe(request);
  });
});

test('the consumption area is read only when it is connected, and a failure becomes its error', async () => {
  const STATUS = 'GET cannabis-compliance/stores/7/transition-status';
  const STOCK = 'GET cannabis-compliance/inventory?storeId=7&roomType=consumption';
  const status = {
    setupStatus: 'ACTIVE',
    effectiveProvider: 'dav2i',
    licenseProfile: { declaredLicenseTypes: ['CONSUMPTION_AREA'] },
  };
  const { service, compliance } = setUp({
    [STATUS]: status,
    [STOCK]: { inventory: [{ availableQuantity: '2' }, { availableQuantity: 0 }, {}] },
  });
  expect(await compliance.consumptionAreaSnapshot(7)).toEqual({
    status,
    inventory: [{ availableQuantity: '2' }],
    error: null,
  });
  expect([isConsumptionAreaOperational(status), isConsumptionAreaOperational(status, 1)]).toEqual([false, true]);

  service.script[STOCK] = failure(503, 'State system is down.');
  expect(await compliance.consumptionAreaSnapshot(7)).toEqual({
    status,
    inventory: [],
    error: 'State system is down.',
  });
  service.script[STATUS] = { ...status, licenseProfile: null };
  expect(await compliance.consumptionAreaSnapshot(7)).toMatchObject({ inventory: [], error: null });
  service.script[STATUS] = failure(403, 'No access.');
  expect(await compliance.consumptionAreaSnapshot(7)).toEqual({ status: null, inventory: [], error: 'No access.' });
});

test("an order's audit adds the action log to its attempts, and does without it when it must", async () => {
  const STATUS = 'GET cannabis-compliance/orders/9/status';
  const ACTIONS = 'GET cannabis-compliance/orders/9/actions';
  const attempt = {
    id: 1,
    operation: 'dispense',
    status: 'complete',
    retailDispenseTicketId: 55,
    requestPayload: 'sent',
  };
  const status = { orderId: 9, status: 'VOIDED', attempts: [attempt] };
  const { service, compliance } = setUp({
    [STATUS]: status,
    [ACTIONS]: [{ id: 2 }, { id: 1, requestPayload: null, responsePayload: 'got' }],
  });
  expect((await compliance.statusWithAudit(9)).attempts).toEqual([{ ...attempt, responsePayload: 'got' }, { id: 2 }]);

  service.script[ACTIONS] = [null];
  expect(await compliance.statusWithAudit(9)).toEqual(status);
  service.script[ACTIONS] = failure(403);
  expect(await compliance.statusWithAudit(9)).toEqual(status);
  service.script[STATUS] = { ...status, attempts: [{ ...attempt, status: 'FAILED' }] };
  await compliance.statusWithAudit(9);
  expect(service.sent().at(-1)).toBe(STATUS);
});

test("an error that is tagged again loses the earlier stage's request", () => {
  const error = withRldSyncFailureContext(withRldSyncFailureContext('No.', 'read', 'GET', 'inventory'), 'save');
  expect(Object.entries(error)).toEqual([['rldSyncStage', 'save']]);
});

describe('checkout texts', () => {
  test.each([
    ['no address', {}, undefined, 'support'],
    ['an address', { SUPPORT_CONTACT_EMAIL: 'help@example.com' }, undefined, 'help@example.com'],
    ['a native address', { SUPPORT_CONTACT_EMAIL: 'help@example.com' }, 'shop@example.com', 'shop@example.com'],
  ])('a build with %s says whom to contact', async (_, settings, supportContactEmail, contact) => {
    // The text is fixed when its module loads.
    vi.resetModules();
    const { device } = await import('@brivel/device');
    vi.spyOn(device, 'buildConfig', 'get').mockReturnValue(settings);
    vi.spyOn(device, 'nativeModule').mockReturnValue({ supportContactEmail });
    const { CANNABIS_CHECKOUT_READINESS_MESSAGE } = await import('./checkout-messages');
    expect(CANNABIS_CHECKOUT_READINESS_MESSAGE).toContain(`If this continues, contact ${contact}.`);
  });

  test.each([
    ['SUBMITTING', 'anything', PENDING],
    ['FAILED', 'refused: rld_store_not_ready', NOT_READY],
    ['FAILED', '{"errorCode":"rld_outcome_unknown"}', PENDING],
    ['FAILED', 'RLD_STORE_NOT_READY: UNRESOLVED_PRODUCTION_ATTEMPTS', PENDING],
    ['FAILED', 'Card expired.', 'Card expired.'],
    ['FAILED', '', ''],
    ['FAILED', null, 'Checkout has not completed. Please review the order before trying again.'],
  ])('%s with %j', (status, errorText, expected) =>
    expect(cannabisCheckoutStatusMessage(status, errorText)).toBe(expected),
  );

  test.each([
    [{ code: 'RLD_STORE_NOT_READY' }, { message: NOT_READY, cause: { status: 409 } }],
    [{ data: { code: 'RLD_OUTCOME_UNKNOWN' } }, { message: PENDING, cause: { status: 409 } }],
    [
      { code: 'LIMIT', message: 'Over the limit.' },
      { message: 'Over the limit.', responseJson: { code: 'LIMIT' } },
    ],
  ])('a checkout refused with %j', async (body, expected) => {
    const { compliance } = setUp({
      'POST cannabis-compliance/orders/9/checkout': Response.json(body, { status: 409 }),
    });
    await expect(compliance.checkoutSavedOrder(9)).rejects.toMatchObject(expected);
  });
});
