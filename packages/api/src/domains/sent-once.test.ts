import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { WAIT_MS } from '../client';
import { brivelApi as api } from '../facade';
import { failure, scriptAppService } from '../testing';

const COST: Parameters<typeof api.cannabisCompliance.savePurchaseCost>[2] = {
  batchKey: 'b',
  expectedRevisionId: null,
  expectedProductCostUpdatedAt: null,
  requestKey: 'k',
  details: {
    purchaseUnit: 'EACH',
    quantity: 1,
    unitsPerCase: null,
    priceBasis: 'TOTAL',
    amount: 5,
    fees: 0,
    discount: 0,
    sellableQuantity: null,
    noCharge: false,
    vendor: '',
    invoiceReference: '',
    purchasedOn: null,
    notes: '',
    currency: 'USD',
  },
};
const PIN_CHANGE = { storeId: 1, userId: 2, oldPin: '111111', pin: '222222', confirmPin: '222222', managerUserId: 1 };
const EMPLOYEE = { storeId: 1, firstName: 'Jo', userRole: 'Cashier', pin: '123456', password: 'p' };
const OWNER = { method: 'password', email: 'jo@acme.test', password: 'p' } as const;
const CONTACT = { emailId: 'jo@acme.test' };
const CODE = { stationId: 3, displayName: 'Bar', idempotencyKey: 'k' };
const CHECK_IN = { userModel: { id: 7 }, checkInTime: 0, tableNumber: null, checkOutTime: null };
const SCALE = {
  configured: true,
  storeId: 1,
  stationId: 3,
  host: '10.0.0.9',
  port: 9761,
  model: 'M',
  name: 'Scale',
  lockMode: true,
};

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  vi.useFakeTimers();
});
afterEach(() => vi.useRealTimers());

async function sendsOf(operation: () => Promise<unknown>): Promise<number> {
  const service = vi.fn(async () => failure(503));
  testDevice.fetch = service;
  await Promise.all([expect(operation()).rejects.toMatchObject({ status: 503 }), vi.runAllTimersAsync()]);
  return service.mock.calls.length;
}

test('an ordinary write is sent again after a 503', async () => {
  expect(await sendsOf(() => api.communications.enable(1))).toBeGreaterThan(1);
});

test.each<[string, () => Promise<unknown>]>([
  ["the regulator's setup", () => api.cannabisCompliance.setupProduction(1, { accountManagerToken: 'token' })],
  ['a purchase cost', () => api.cannabisCompliance.savePurchaseCost(1, 2, COST)],
  ['an operation on regulated stock', () => api.cannabisOperations.submit(2, 9, {})],
  ["a product's copy", () => api.catalog.duplicateProductToMenu(1, 2)],
  ["a kitchen ticket's claim", () => api.orders.claimKitchenPrintRequest(1, 2)],
  ['the retry of an offline sale', () => api.nativeOffline.retry('sale', 'device')],
  ['the change of a shared PIN', () => api.workforce.changeSharedPin({ ...PIN_CHANGE, managerPin: '333333' })],
  ['a print setup', () => api.printing.activate(1, { revisionId: 'r', testId: 't', expectedVersion: 1 })],
  ['a telephone account', () => api.communications.activateDirectAccount()],
  [
    "the owner's setup",
    () => api.adminUserSetup.completeOwnerSetup({ firstName: 'A', lastName: 'B', pin: '123456', confirmPin: '123456' }),
  ],
])('%s is sent once', async (_, operation) => expect(await sendsOf(operation)).toBe(1));

const DAY = { storeId: 1, from: 0, to: 1 };

test.each<[string, keyof typeof WAIT_MS, () => Promise<unknown>]>([
  ["a product's copy, which is a change", 'work', () => api.catalog.duplicateProductToMenu(1, 2)],
  ["a reader's payment, which is one too", 'work', () => api.payments.processStripeReaderPayment(1, 'r', 'pi')],
  ['what a dispensary may sell', 'work', () => api.cannabisCompliance.capabilities(1)],
  ['how it sells', 'work', () => api.settings.fetchCannabisSettingsForStore(1)],
  ['what the state holds of a sale', 'work', () => api.cannabisCompliance.status(9)],
  ['the same, for a person who looks at the order', 'staff', () => api.cannabisCompliance.statusWithAudit(9)],
  ["the state's whole inventory", 'regulator', () => api.cannabisCompliance.inventory(1)],
  ["a day's orders", 'work', () => api.orders.fetchCashierOrdersByRange(DAY)],
  ['its deleted ones', 'work', () => api.orders.fetchDeletedCashierOrders(DAY)],
  ['its audit', 'work', () => api.orders.fetchSalesAudit(DAY)],
])('%s: the time of "%s"', async (_, wait, operation) => {
  testDevice.fetch = (_address, init) =>
    new Promise((_resolve, reject) => init?.signal?.addEventListener('abort', () => reject(init.signal?.reason)));
  const outcome = vi.fn();
  void operation().catch(outcome);
  await vi.advanceTimersByTimeAsync(WAIT_MS[wait] - 1);
  expect(outcome).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(outcome).toHaveBeenCalledOnce();
});

test.each<[string, string, () => Promise<unknown>]>([
  // Its form lies over the lock card, so that nobody can open the register meanwhile.
  ['POST user/create/cashier', 'a new employee', () => api.workspace.createCashier(EMPLOYEE)],
  ['POST authenticate', 'the first sign-in to a new business', () => api.auth.authenticateSession(OWNER)],
  ['POST tenant/signup/status', 'its approval', () => api.auth.tenantSignupStatus('s1')],
  ['PATCH user/email/jo%40acme.test', 'a missing address', () => api.workspace.completeOwnContact(CONTACT)],
  ['PUT scale/station/3', "a register's scale", () => api.settings.saveScaleForStation(3, SCALE)],
  [
    'POST payment-providers/square/terminal/device-codes/3',
    "a reader's code",
    () => api.square.createDeviceCode(3, CODE),
  ],
  ['POST user/create', 'a new guest', () => api.guests.createGuestWebCompat({ firstName: 'Ana' })],
  ['PUT user/customer/7', "a guest's details", () => api.guests.updateGuest(7, { firstName: 'Ana' })],
  ['POST user/check-in', 'a check-in', () => api.settings.checkInGuest(CHECK_IN)],
  ['PUT configuration', 'a print setting', () => api.settings.updateConfiguration({ parameter: 'labelSize' })],
  ['POST customer-display/pairing/A1/reject', "a display's pairing", () => api.customerDisplay.rejectPairing('A1')],
  ['POST order/44/kitchen-print-request', 'a ticket for the kitchen', () => api.orders.requestKitchenPrint(44)],
  ['DELETE printing/setups/1/templates/2?expectedVersion=3', 'a template', () => api.printing.deleteTemplate(1, 2, 3)],
])('%s without an answer holds nobody up longer than staff wait for %s', async (request, _, operation) => {
  const { sent } = scriptAppService({ 'GET user/profile': { id: 1 }, [request]: () => new Promise(() => undefined) });
  const outcome = vi.fn();
  void operation().catch(outcome);
  await vi.advanceTimersByTimeAsync(WAIT_MS.staff);
  expect(outcome).toHaveBeenCalledOnce();
  expect(sent().filter((line) => line === request)).toHaveLength(1);
});
