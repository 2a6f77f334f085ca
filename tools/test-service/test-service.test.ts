import {
  bearerTokenOf,
  brivelApi,
  cashierApi,
  httpClient,
  onboardingRepository,
  probeApiReachability,
  sessionRepository,
  tenantRegistryApi,
} from '@brivel/api';
import { authStore, connectivityStore } from '@brivel/core';
import { chooseSingleStoreId, decideBootGate } from '@brivel/core/rules';
import { resetCoreState } from '@brivel/core/testing';
import { asRecord } from '@brivel/core/values';
import { testDevice } from '@brivel/device/testing';
import { hasRldProductionConnection } from '@brivel/sale-rules';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import {
  CASHIER_PIN,
  startTestService,
  TEST_CODE,
  TEST_PASSWORD,
  TEST_RLD_TOKEN,
  testAccount,
  type TestService,
} from '.';

const RELEASE = { version: '9.0.0', versionCode: 900, apkUrl: 'https://updates.test/9.apk' };
const ready = testAccount('ready');
let service: TestService;

beforeEach(async () => {
  resetCoreState();
  service = await startTestService({ androidRelease: RELEASE, words: null });
  testDevice.buildConfig.SERVICE_URL = service.url;
});
afterEach(() => service.close());

/** As the sign-in screen does it. */
async function signIn(username: string, prove = () => cashierApi.auth.loginWithPassword(username, TEST_PASSWORD)) {
  const tenant = (await cashierApi.resolveTenantForUsername(username, 'USA')) ?? '';
  await sessionRepository.saveTenantSlug(tenant);
  await authStore.setAuth(bearerTokenOf(await prove()), tenant);
  return sessionRepository.fetchProfile();
}

/** The step that the app would show next. */
async function nextStep(chosenStoreId: number | null = null) {
  const stores = await onboardingRepository.fetchStores();
  const selectedStoreId = chosenStoreId ?? chooseSingleStoreId(stores);
  const access = await onboardingRepository.fetchAccessStatus(selectedStoreId);
  const flags = await onboardingRepository.getCompletionFlags();
  expect(access.stale).toBe(false);
  return decideBootGate({
    loading: false,
    ownerSetupRequired: (await brivelApi.adminUserSetup.ownerSetupStatus()).required,
    access: access.status,
    profileOnboardingComplete: flags.profileComplete,
    setupWizardComplete: flags.setupComplete,
    policyAccepted: (await onboardingRepository.fetchLegalGate()).status?.accepted === true,
    stores,
    selectedStoreId,
    workspaceReady: false,
  });
}

const TICKET = { storeId: 1, totalAmount: 9.5, orderDetails: [{ productId: 1, quantity: 1, basePrice: 9.5 }] };
const orderCount = () => service.business(ready.tenant).demo().orders.length;

describe('signing in', () => {
  test('by password with a mobile number, and never with a wrong one', async () => {
    await expect(signIn(ready.email, () => cashierApi.auth.loginWithPassword(ready.email, 'x'))).rejects.toMatchObject({
      status: 401,
    });
    expect(await signIn(`1${ready.mobile}`)).toMatchObject({ id: 1, role: 'OWNER', storeId: 1 });
    expect(await cashierApi.resolveTenantForUsername('jo@nowhere.test', 'USA')).toBeNull();
  });

  test('by a code that has been asked for, once', async () => {
    const withCode = () => signIn(ready.email, () => cashierApi.auth.loginWithOtp(ready.email, TEST_CODE));
    await expect(withCode()).rejects.toMatchObject({ status: 401 });
    await cashierApi.auth.generateOtp(ready.email, ready.tenant);
    expect(await withCode()).toMatchObject({ id: 1 });
    await expect(withCode()).rejects.toMatchObject({ status: 401 });
  });

  test('by PIN as the one whose PIN it is', async () => {
    const profile = await signIn(ready.email, () => cashierApi.auth.loginWithPin(CASHIER_PIN));
    expect(profile).toMatchObject({ id: 2, role: 'CASHIER' });
  });

  test.each<[string, () => unknown]>([
    ['a log-out', () => sessionRepository.revokeSession()],
    ['its expiry', () => service.expireSessions()],
    ['a change of tenant', () => authStore.setState({ tenantSlug: testAccount('new').tenant })],
  ])('a token is refused after %s, which signs the app out', async (_, end) => {
    await signIn(ready.email);
    await end();
    await expect(brivelApi.workspace.fetchStores()).rejects.toMatchObject({ status: 401 });
    await vi.waitFor(() => expect(authStore.getState().isAuthenticated).toBe(false));
  });
});

describe('account states', () => {
  test.each([
    ['new', 'ownerSetup'],
    ['half-set-up', 'onboarding'],
    ['two-stores', 'storeSelection'],
    ['till-to-count', 'workspaceSetup'],
    ['ready', 'workspaceSetup'],
  ] as const)('%s starts at %s', async (state, step) => {
    await signIn(testAccount(state, 'dispensary').email);
    expect(await nextStep()).toBe(step);
  });

  test('a new dispensary signs up, is approved and advances to its register as the app writes', async () => {
    const email = 'jo@approval.test';
    await brivelApi.auth.generateOtp(email, await brivelApi.auth.resolveTenant(email, 'USA'));
    const receipt = await brivelApi.auth.verifyTenantSignup({ email, otp: TEST_CODE, password: TEST_PASSWORD });
    expect(receipt.status).toBe('PENDING_APPROVAL');
    await expect(signIn(email)).rejects.toMatchObject({ status: 401 });
    service.decideSignup(email, 'READY');
    const { domainName } = await brivelApi.auth.tenantSignupStatus(receipt.statusToken ?? '');
    expect(await tenantRegistryApi.getStripeApprovalStatus(domainName ?? '')).toEqual({ status: 'approved' });

    await signIn(email);
    expect(await nextStep()).toBe('ownerSetup');
    const pin = '135790';
    await brivelApi.adminUserSetup.completeOwnerSetup({ firstName: 'Jo', lastName: 'Ray', pin, confirmPin: pin });
    expect(await nextStep()).toBe('onboarding');

    const saved = await brivelApi.onboarding.completeOnboarding({ businessType: 'cannabis', businessName: 'Green' });
    const storeId = Number(saved.storeId);
    expect(await brivelApi.workforce.identifyPin(storeId, pin)).toMatchObject({ id: 1, firstName: 'Jo' });
    const station = await brivelApi.workspaceSetup.ensureStationForStore(storeId);
    const drawer = await brivelApi.workspaceSetup.ensureDrawerForStore(storeId);
    await onboardingRepository.completeOnboardingProfile();
    expect(await nextStep()).toBe('setupWizard');

    const regulator = brivelApi.cannabisCompliance;
    expect(hasRldProductionConnection(await regulator.transitionStatus(storeId))).toBe(false);
    const connected = await regulator.setupProduction(storeId, { accountManagerToken: TEST_RLD_TOKEN });
    expect([hasRldProductionConnection(connected), connected?.promptRequired]).toEqual([true, true]);
    await expect(regulator.activateProduction(storeId, true, connected?.transitionVersion)).rejects.toThrow(
      'not ready',
    );
    await brivelApi.setupWizard.persistSetupWizard({ storeId, termsAccepted: true, taxRate: '7.5' });
    expect(await nextStep()).toBe('policy');

    const { bundle } = await onboardingRepository.fetchLegalGate();
    expect(bundle?.disclosures).toHaveLength(1);
    await onboardingRepository.acceptLegalPolicy(bundle?.bundleVersion ?? '', true);
    expect(await nextStep()).toBe('workspaceSetup');

    await sessionRepository.assignStationDrawer(station.id, drawer.id);
    expect(await sessionRepository.fetchStations(storeId)).toMatchObject([{ drawerName: 'Drawer 1' }]);
    expect(await brivelApi.bootstrap.loadBootstrap({ storeId })).toMatchObject({
      basicInfo: { restaurantName: 'Green', businessType: 'cannabis' },
      taxSetting: { value: '7.5' },
      exciseTaxSetting: { value: '12' },
    });
  });

  test('whoever signs up as a shop gets goods to sell over the counter, and no tables', async () => {
    await signIn(testAccount('new').email);
    await brivelApi.onboarding.completeOnboarding({ businessType: 'retail', businessName: 'Gifts' });
    const { tables, orderTypes, categories, products } = await brivelApi.bootstrap.loadBootstrap({ storeId: 1 });
    expect(tables).toEqual([]);
    expect(orderTypes).toMatchObject([{ kind: 'RETAIL' }, { kind: 'PHONE_PICKUP' }]);
    expect(categories).toMatchObject([{ name: 'Kitchen' }, { name: 'Home' }, { name: 'Clothing' }, {}]);
    expect(products).toMatchObject({ content: [{ name: 'Stoneware Mug' }, {}, {}, {}] });
    expect(await cashierApi.orders.createCashierCheckout(TICKET)).toMatchObject({ orderTypeModel: { kind: 'RETAIL' } });
  });

  test('the second store has its own register, and the demo answers for it', async () => {
    await signIn(testAccount('two-stores').email);
    expect(await nextStep(2)).toBe('workspaceSetup');
    expect(await sessionRepository.fetchStations(2)).toMatchObject([{ id: 2, drawerId: 2 }]);
    expect(await brivelApi.workforce.clockIn({ storeId: 2, userId: 2 })).toMatchObject({ storeId: 2, userId: 2 });
    expect(await brivelApi.workforce.status(2, 2)).toMatchObject({ activeSession: { status: 'ACTIVE' } });
  });

  test("one store's orders stay out of another's, and an unknown store is refused", async () => {
    const { email, tenant } = testAccount('two-stores');
    await signIn(email);
    const id = Number(asRecord(await cashierApi.orders.createCashierCheckout({ ...TICKET, storeId: 2 })).id);
    await brivelApi.posPolicy.fetchPosPolicy(1);
    expect(await cashierApi.orders.getAdminOrder(id)).toMatchObject({ id, storeId: 2 });
    expect(
      service
        .business(tenant)
        .demo(1)
        .orders.map((order) => order.id),
    ).not.toContain(id);

    const schedule = await brivelApi.client.post('workforce/payroll/email-schedules', { storeIds: [2] });
    expect(schedule).toMatchObject({ storeIds: [2] });
    await expect(brivelApi.posPolicy.fetchPosPolicy(9)).rejects.toThrow('None of the stores has the id 9.');
  });

  test('a till stays closed until it is counted', async () => {
    await signIn(testAccount('till-to-count').email);
    expect(await brivelApi.posPolicy.fetchPosPolicy(1)).toMatchObject({ security: { requireOpeningTillCount: true } });
    expect(await brivelApi.settings.fetchCashDrawer(1)).toMatchObject({ status: 'CLOSED' });
    await brivelApi.settings.openCashDrawer(1, { amount: 150, totalAmount: 150 });
    expect(await brivelApi.settings.fetchCashDrawer(1)).toMatchObject({ status: 'OPEN', currentBalance: 150 });
  });
});

describe('at the register', () => {
  beforeEach(() => signIn(ready.email));

  test('a cash sale is paid in full, and in this business only', async () => {
    const before = orderCount();
    const id = Number(asRecord(await cashierApi.orders.createCashierCheckout(TICKET)).id);
    await expect(cashierApi.orders.markCashPaid(id, { amount: 5 })).rejects.toThrow('does not cover the order balance');
    await cashierApi.orders.markCashPaid(id, { amount: 10, change: 0.5 });

    const paid = { paid: true, orderPaymentModelList: [{ amount: 9.5 }] };
    expect(await cashierApi.orders.getAdminOrder(id)).toMatchObject(paid);
    expect(service.business(testAccount('two-stores').tenant).demo().orders).toHaveLength(before);
  });

  test('a sale whose reply is lost is sent again and counts once', async () => {
    const before = orderCount();
    service.disturb({ kind: 'lost-reply', only: /^POST order/, times: 1 });
    await cashierApi.orders.createCashierCheckout(TICKET);
    expect(service.requests.slice(-2).map(({ status }) => status)).toEqual([undefined, 200]);
    expect(orderCount()).toBe(before + 1);
    expect(await brivelApi.orders.fetchKdsOrderSync(1, 'pos:other')).toEqual({ found: false });
  });

  test('a sale that meets silence waits, and goes through when the service is back', async () => {
    const before = orderCount();
    service.disturb({ kind: 'silent' });
    const sale = cashierApi.orders.createCashierCheckout(TICKET);
    expect(await probeApiReachability(service.url, { timeoutMs: 200 })).toBe(false);
    expect(orderCount()).toBe(before);

    service.recover();
    await sale;
    expect(orderCount()).toBe(before + 1);
    expect(await probeApiReachability(service.url)).toBe(true);
  });

  test('an unreachable service takes the register offline until it answers again', async () => {
    service.disturb({ kind: 'unreachable' });
    const stores = brivelApi.workspace.fetchStores();
    await vi.waitFor(() => expect(connectivityStore.isConnected()).toBe(false), 10_000);
    service.recover();
    expect(await stores).toHaveLength(1);
    expect(connectivityStore.isConnected()).toBe(true);
  });

  test('errors and delays meet only the requests that they name', async () => {
    service.disturb({ kind: 'error', status: 409, message: 'Not now.', only: /^GET table/, times: 1 });
    service.disturb({ kind: 'slow', delayMs: 60_000, only: /^GET store/ });
    const stores = brivelApi.workspace.fetchStores();
    await expect(brivelApi.workspace.fetchTables()).rejects.toMatchObject({ status: 409, message: 'Not now.' });
    expect(await brivelApi.workspace.fetchTables()).toHaveLength(3);
    expect(service.requests.find(({ path }) => path === 'store')).not.toHaveProperty('status');
    service.recover();
    expect(await stores).toHaveLength(1);
  });

  test.each([
    ['delete', 'store/1'],
    ['delete', 'station/1'],
    ['delete', 'cash-drawer/1'],
    ['put', 'user/2'],
    ['delete', 'user/2'],
  ] as const)('a write that it would not keep is refused: %s %s', async (method, path) => {
    await expect(httpClient[method](path)).rejects.toMatchObject({ status: 404 });
  });

  test('a denied permission stays denied', async () => {
    await httpClient.patch('staff-permissions/2/REPORTING_VIEW', { allowed: false });
    expect(await httpClient.get('staff-permissions/2')).toContainEqual({
      permission: 'REPORTING_VIEW',
      allowed: false,
    });
  });

  test('the time clock knows the staff by their own names, a new member too', async () => {
    const { workspace, workforce } = brivelApi;
    const nia = { storeId: 1, firstName: 'Nia', userRole: 'Shift Leader', password: 'secret' };
    await expect(workspace.createCashier({ ...nia, pin: CASHIER_PIN })).rejects.toThrow('already in use');
    await workspace.createCashier({ ...nia, pin: '112233' });
    const { id: userId } = await workforce.identifyPin(1, '112233');
    expect(await workforce.clockIn({ storeId: 1, userId })).toMatchObject({ status: 'ACTIVE' });
    expect(await workforce.fetchEmployees(1)).toMatchObject(
      ['Olivia', 'Carlos', 'Nia'].map((firstName) => ({ firstName })),
    );
  });

  test('a closeout counts the sales of that employee in that shift', async () => {
    const discounted = {
      ...TICKET,
      orderDetails: [{ productId: 1, quantity: 1, basePrice: 11, discountedPrice: 9.5 }],
    };
    async function sell(cashierId: number): Promise<void> {
      const id = Number(asRecord(await cashierApi.orders.createCashierCheckout({ ...discounted, cashierId })).id);
      await cashierApi.orders.markCashPaid(id, { amount: 10, change: 0.5 });
    }
    const carlos = { storeId: 1, userId: 2 };
    await brivelApi.workforce.clockIn(carlos);
    await sell(2);
    await sell(1);
    const sessionId = (await brivelApi.workforce.clockOut(carlos))?.id ?? 0;
    expect(await brivelApi.reports.fetchEmployeeCloseout({ storeId: 1, sessionId })).toMatchObject({
      employeeReceipt: { employeeName: 'Carlos Cashier' },
      salesSummary: { orderCount: 1, grossSales: 9.5, netSales: 9.5, amountCollected: 9.5 },
    });
  });

  test('offers the update, keeps failure reports and says what it does not know', async () => {
    expect(await httpClient.post('android-updates/check', { installedVersionCode: 1 })).toEqual({ release: RELEASE });
    await brivelApi.settings.reportPrinterFailure({ reason: 'RECEIPT_PRINT_FAILED' });
    expect(service.failureReports).toEqual([{ reason: 'RECEIPT_PRINT_FAILED' }]);
    await expect(httpClient.get('no/such/path')).rejects.toMatchObject({ status: 404 });
  });
});

test('an order’s automatic kitchen ticket is handed out once, and only its holder may close the claim', async () => {
  await signIn(ready.email);
  const { reserveKitchenAutoPrint: reserve, completeKitchenAutoPrint: complete } = cashierApi.orderManagement;
  const orderId = Number(service.business(ready.tenant).demo().orders[0]?.id);
  const { firstAutoPrint, claimToken } = await reserve(orderId);
  expect(firstAutoPrint).toBe(true);

  const outcome = { status: 'FAILED', failureMessage: 'No paper' } as const;
  await expect(complete(orderId, { ...outcome, claimToken: 'guessed' })).rejects.toThrow('not the claim');
  await complete(orderId, { ...outcome, claimToken: claimToken ?? '' });
  expect(service.business(ready.tenant).kitchenClaims.get(orderId)).toMatchObject(outcome);
  expect(await reserve(orderId)).toEqual({ firstAutoPrint: false, claimToken: null });
  await expect(reserve(987_654)).rejects.toThrow('not found');
});

test('the state holds one ticket for a sale, and none once its payment has failed', async () => {
  const { tenant, email } = testAccount('ready', 'dispensary');
  await signIn(email);
  const regulator = service.business(tenant).regulator.of();
  regulator.givesTickets = true;
  const { checkoutSavedOrder: dispense, compensatePaymentFailure } = brivelApi.cannabisCompliance;
  const orderId = Number(asRecord(await httpClient.post('order', TICKET)).id);

  expect(await dispense(orderId)).toEqual(await dispense(orderId));
  expect(await compensatePaymentFailure(orderId)).toMatchObject({ status: 'VOIDED' });
  await dispense(orderId);
  expect(regulator.tickets).toMatchObject([
    { orderId, units: 1, status: 'VOIDED' },
    { orderId, units: 1, status: 'COMPLETE' },
  ]);
});

test('a coupon is found by its code, however that is typed, and stays with the order that it was taken off', async () => {
  await signIn(ready.email);
  const coupon = { id: 4, couponCode: 'Two Off', discountType: 'fixed', couponValue: 2 };
  service.business(ready.tenant).coupons.push(coupon);
  expect(await cashierApi.coupons.getByCode(1, 'two off')).toEqual(coupon);
  expect(await cashierApi.coupons.getByStoreAndClientType(1)).toEqual([coupon]);
  await expect(cashierApi.coupons.getByCode(1, 'OTHER')).rejects.toThrow('unknown');

  const id = Number(asRecord(await cashierApi.orders.createCashierCheckout(TICKET)).id);
  await cashierApi.orderManagement.applyDiscount(id, coupon.id, 2);
  // The register saves the order again before it is paid, and the receipt still asks for the coupon.
  await cashierApi.orders.createCashierCheckout({ ...TICKET, id, totalAmount: 7.5 });
  expect(await cashierApi.orders.getAdminOrder(id)).toMatchObject({ totalAmount: 7.5, couponModel: coupon });
});
