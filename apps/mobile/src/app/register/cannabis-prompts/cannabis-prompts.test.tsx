import { failure } from '@brivel/api/testing';
import { cartLine } from '@brivel/payments/testing';
import { expect, test } from 'vitest';
import { alerts, answer, openSale } from '../testing/open-sale';
import { registerView } from '../testing/views';

const CATEGORIES = 'cannabis-compliance/admin/stores/3/rld/type-categories';
const TOO_MUCH = 'Cannabis Grams total cannot exceed 56.7 grams. Current total: 60 grams';
const session = { ...registerView().session, businessType: 'cannabis' };

test.each([
  [['Flower'], 'from 1 RLD product type?', 'Yes', {}, ['RLD products organized']],
  [[], 'from the available RLD product types?', 'Yes', failure(403), ['Could not organize products']],
  [['Flower', 'Edible'], 'from 2 RLD product types?', 'No', {}, []],
])('categories for %j are offered once, when the register is ready', async (types, words, choice, reply, outcome) => {
  const { sale, service, change } = await openSale(
    { session, status: 'loading' },
    {
      [`GET ${CATEGORIES}?menuId=5`]: { promptEligible: true, distinctProductTypes: types },
      [`PUT ${CATEGORIES}`]: reply,
    },
  );
  expect(service.requests).toEqual([]);
  await change({ status: 'ready' });
  expect(alerts()).toEqual([expect.stringContaining(words)]);
  await answer(choice);
  await change({ status: 'loading' });
  await change({ status: 'ready' });
  expect(service.requests.slice(1)).toMatchObject([{ body: { menuId: 5, organizeByProductType: choice === 'Yes' } }]);
  expect(alerts().map((alert) => alert.split(':')[0])).toEqual(outcome);
  expect(sale.categoryPrompt.getState().organizing).toBe(false);
});

test('a refusal of too many grams stands alone, stays closed for its order, and returns for another', async () => {
  const { sale, actions, change } = await openSale({ ticketCart: [cartLine({ lineId: 'a', productId: 4 })] });
  const isShown = () => sale.gramLimit.getState().error !== null;
  sale.payment.openCashTender();
  await change({ error: TOO_MUCH, latestOrderId: 44 });
  expect([isShown(), sale.payment.isOpen()]).toEqual([true, false]);

  sale.gramLimit.close();
  await change({ message: 'Saved.' });
  expect([isShown(), sale.getState().pane]).toEqual([false, 'side']);

  await change({ latestOrderId: 45 });
  expect(() => sale.gramLimit.removeOrReplace(1, 99)).toThrow('cart line changed');
  expect(isShown()).toBe(true);
  sale.gramLimit.removeOrReplace(1, 4);
  expect([actions.onRemoveLine.mock.calls, isShown(), sale.getState().pane]).toEqual([[['a']], false, 'main']);
});
