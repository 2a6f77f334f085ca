import { brivelApi, cashierApi, sessionRepository } from '@brivel/api';
import { authStore, demoOfflineRuntimeScope, setActiveOfflineRuntimeScope } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { activateDemoRuntimeSession, installLocalDemo, startLocalMobileDemoSession } from '@brivel/demo';
import { testDevice } from '@brivel/device/testing';
import { startRegister, unlockRegister } from '@brivel/register/testing';
import { addProductToCart } from '@brivel/sale-rules';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type BusinessKind, startTestService, testAccount, type TestService } from '.';

const PATIENCE = { timeout: 10_000 };

// One for all: a request that is cut off with its service would take the next test's register offline.
let service: TestService;
beforeAll(async () => void (service = await startTestService()));
afterAll(() => service.close());
beforeEach(resetCoreState);

async function signIn(kind: BusinessKind) {
  const storeId = 1;
  testDevice.buildConfig.SERVICE_URL = service.url;
  const { tenant, email, password } = testAccount('ready', kind);
  await sessionRepository.saveTenantSlug(tenant);
  const token = (await cashierApi.auth.loginWithPassword(email, password)).token ?? '';
  await authStore.setAuth(token, tenant);
  const businessType = kind === 'dispensary' ? 'cannabis' : 'restaurant';
  authStore.setProfile({ id: 1, name: 'Olivia Owner', role: 'OWNER', storeId, businessType });
  await authStore.setStoreId(storeId);
  await sessionRepository.saveBearerToken(token);
  return service.business(tenant);
}

async function enterDemo(businessType: string): Promise<void> {
  installLocalDemo();
  const session = await startLocalMobileDemoSession(businessType);
  setActiveOfflineRuntimeScope(demoOfflineRuntimeScope(session.sessionId, session.issuedAt));
  activateDemoRuntimeSession(session);
}

async function loadedRegister() {
  const opened = await startRegister();
  await vi.waitFor(() => {
    expect(opened.state()).toMatchObject({ status: 'ready', error: null, snapshot: { initialProductsComplete: true } });
    expect(opened.session()).toMatchObject({ status: 'ready', error: null });
    expect(opened.core.security.getPolicy()).not.toBeNull();
  }, PATIENCE);
  unlockRegister();
  return opened;
}

test.each([
  ['a restaurant', () => signIn('restaurant')],
  ['a dispensary', () => signIn('dispensary')],
  ['the demo restaurant', () => enterDemo('restaurant')],
  ['the demo dispensary', () => enterDemo('cannabis')],
])('%s opens with products, staff and leave to take a payment', async (_, enter) => {
  await enter();
  const { core, session } = await loadedRegister();
  expect(core.getVisibleProducts()).not.toEqual([]);
  expect(session().cashiers).not.toEqual([]);
  expect(await core.services.ensureSaleAuthorization()).toBe(true);
});

test('a ticket that grows is one order in the kitchen, and is cleared once another station has paid it', async () => {
  const business = await signIn('restaurant');
  await brivelApi.settings.updateConfiguration({ parameter: 'sendToKDS', value: '1' });
  const { core, ticket } = await loadedRegister();
  const { clientOrderKey } = ticket();
  const orders = () => business.demo().orders.filter((order) => order.clientOrderKey === clientOrderKey);

  for (const product of core.getVisibleProducts().slice(0, 2)) {
    core.reactor.batch(() => core.changeTicket({ cart: addProductToCart(ticket().cart, product) }));
    await core.services.awaitCurrentAutosendMutation();
  }
  await vi.waitFor(() => expect(ticket().latestOrderId).not.toBeNull(), PATIENCE);
  await core.services.awaitCurrentAutosendMutation();
  expect(orders()).toMatchObject([{ id: ticket().latestOrderId }]);

  for (const order of orders()) order.paid = true;
  await vi.waitFor(() => expect(ticket().cart).toEqual([]), { timeout: 15_000 });
});
