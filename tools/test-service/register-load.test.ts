import { brivelApi } from '@brivel/api';
import { resetCoreState } from '@brivel/core/testing';
import { addProductToCart } from '@brivel/sale-rules';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { startTestService, type TestService } from '.';
import { enterDemo, loadedRegister, PATIENCE, signIn } from './online-register';

// One for all: a request that is cut off with its service would take the next test's register offline.
let service: TestService;
beforeAll(async () => void (service = await startTestService()));
afterAll(() => service.close());
beforeEach(resetCoreState);

test.each([
  ['a restaurant', () => signIn(service, 'restaurant')],
  ['a dispensary', () => signIn(service, 'dispensary')],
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
  const business = await signIn(service, 'restaurant');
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
