import { settle } from '@brivel/api/testing';
import { catalogEditRepository, catalogRepository } from '@brivel/catalog';
import { cartLine } from '@brivel/payments/testing';
import type { ProductDetail } from '@brivel/records';
import { expect, onTestFinished, test, vi } from 'vitest';
import { stagedRegister } from '../testing/staged-register';
import { registerView } from '../testing/views';
import { createBundleSetupFlow } from './bundle-setup-flow';

const PRODUCTS: ProductDetail[] = [
  { id: 1, name: 'Priced', basePrice: 5, productCannabisModel: {} },
  { id: 2, name: 'Second', basePrice: 0 },
  { id: 3, name: 'Third', basePrice: 0 },
];
const picksOf = (...ids: number[]) => ids.map((productId) => ({ productId, quantity: 1 }));
const cartOf = (productId: number, lineId = `line ${productId}`) => [cartLine({ productId, lineId })];

function open(businessType = 'restaurant') {
  const { session, bundleConfigureModal: closed } = registerView();
  const register = stagedRegister({
    session: { ...session, businessType },
    bundleConfigureModal: { ...closed, visible: true, products: PRODUCTS },
  });
  const load = vi
    .spyOn(catalogRepository, 'getProductById')
    .mockImplementation(async (id) => PRODUCTS[id - 1] ?? { id });
  const flow = createBundleSetupFlow(register, (product, _, hasStrainTag) => !product.basePrice || !hasStrainTag);
  onTestFinished(flow.start());
  const addDeal = register.actions.onConfirmAutomaticBundleSelections;
  return { flow, load, addDeal, closeDeal: () => register.setState({ bundleConfigureModal: closed }) };
}

test('a deal that needs no setup is added at once, and once only', async () => {
  const { flow, addDeal } = open();
  await Promise.all([flow.check(picksOf(1), 1), flow.check(picksOf(1), 1)]);
  expect([addDeal.mock.calls, flow.getState().step]).toEqual([[[picksOf(1), 1]], null]);
});

test('a refused deal stays at its last step, and is tried again with one line for each product', async () => {
  const { flow, addDeal } = open();
  await flow.check(picksOf(1, 2, 3), 3);
  await flow.completeStep(cartOf(2));
  flow.closeStep(0);
  await settle();
  expect(flow.getState().step).toMatchObject({ index: 1, total: 2, product: { name: 'Third' } });

  addDeal.mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  await flow.completeStep(cartOf(3, 'refused'));
  flow.closeStep(1);
  expect(flow.getState()).toMatchObject({ step: { index: 1 }, error: expect.stringContaining('could not be added') });
  await flow.completeStep(cartOf(3));
  expect(addDeal.mock.lastCall?.[2]?.map(({ lineId }) => lineId)).toEqual(['line 2', 'line 3']);
  expect(flow.getState()).toMatchObject({ step: null, error: null });
});

test('Cancel ends the run also when the step before never closed itself', async () => {
  const { flow } = open();
  await flow.check(picksOf(2, 3), 2);
  await flow.completeStep(cartOf(2));
  flow.closeStep(1);
  await settle();
  expect(flow.getState().step).toBeNull();
});

test('each failure is told, and none outlasts the deal', async () => {
  const { flow, load, closeDeal } = open();
  await flow.check(picksOf(9), 1);
  expect(flow.getState().error).toBe('A selected bundle product is no longer available.');

  load.mockRejectedValueOnce(new Error('No connection.'));
  await flow.check(picksOf(2), 1);
  await settle();
  expect(flow.getState()).toMatchObject({ step: null, error: 'No connection.' });

  await flow.check(picksOf(2), 1);
  await settle();
  await flow.completeStep([cartLine({ productId: 2, quantity: 2 })]);
  expect(flow.getState().error).toBe('Could not configure Second.');
  closeDeal();
  expect(flow.getState()).toMatchObject({ step: null, error: null });
});

test('a dispensary asks the service for the tags of a product that lists none', async () => {
  vi.spyOn(catalogEditRepository, 'fetchProductTags').mockResolvedValue([]);
  const { flow } = open('cannabis');
  await flow.check(picksOf(1), 1);
  expect(flow.getState().step).toMatchObject({ pick: { productId: 1 }, hasStrainTag: false });
});

test("after a dispensary's refused deal, the first Cancel ends the run", async () => {
  const { flow, addDeal } = open('cannabis');
  await flow.check(picksOf(2), 1);
  addDeal.mockResolvedValueOnce(false);
  await flow.completeStep(cartOf(2));
  flow.closeStep(0);
  expect(flow.getState().step).toBeNull();
});
