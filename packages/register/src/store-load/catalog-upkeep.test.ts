import { failure, heldReply, settle } from '@brivel/api/testing';
import { notifyCatalogUpdated } from '@brivel/catalog';
import { connectivityStore } from '@brivel/core';
import { cartLine, ticketWith } from '@brivel/payments/testing';
import { activateMobileRldInventoryScope, mobileLocalRldStock } from '@brivel/regulator';
import { expect, test } from 'vitest';
import { recordCompletedSaleStock } from '../actions/checkout/completed-sale';
import { CATEGORIES, menuProduct, openRegister, PRODUCTS } from '../testing';

const namesOf = (products: readonly { name: string }[]) => products.map(({ name }) => name);

test('a saved price or "unavailable" covers the register only for its own request, and shows at once', async () => {
  const { actions, state, service } = await openRegister({ script: { 'GET product/1': PRODUCTS[0] } });
  const { reply } = heldReply();
  for (const read of ['product/25/0', 'product/50/0', 'product/1/pos-detail', 'product/2/pos-detail']) {
    service.script[`GET ${read}`] = reply;
  }
  await actions.onAddProductWithQuickPrice(1, 11, true);
  expect(state()).toMatchObject({ status: 'ready', message: 'Product price updated and added.' });
  await actions.onApplyProductAvailability(2, 'INDEFINITE');
  expect(state()).toMatchObject({ status: 'ready', error: null });
  const shown = [
    { id: 1, price: 11, active: true },
    { id: 2, active: false },
  ];
  expect([state().products, state().snapshot?.initialProducts.slice(0, 2)]).toMatchObject([shown, shown]);
});

test('when the connection goes while a category is opened, its saved products are there at once', async () => {
  const { actions, state, service } = await openRegister();
  const held = heldReply();
  service.script['GET product/25/0'] = held.reply;
  const opening = actions.onCategorySelect(2);
  await settle();
  connectivityStore.setNetworkConnected(false);
  await opening;
  expect([namesOf(state().products), state().status]).toEqual([['Tea'], 'ready']);

  service.script['GET product/25/0'] = failure(400);
  await actions.onCategorySelect(1);
  expect(namesOf(state().products)).toEqual(['Taco', 'Burrito']);
});

test('the last units of a product are gone from its shelf, whatever category was in view when they were sold', async () => {
  const jar = { ...menuProduct(1, 'Jar', 10, 1), productCannabisModel: { storeAvailableQuantity: 2 } };
  const { context, core, state } = await openRegister({ businessType: 'cannabis' });
  const products = [jar, menuProduct(3, 'Gummies', 5, 2)];
  core.stampTicket({ activeCategoryId: 2 });
  notifyCatalogUpdated({ tenantName: 'acme', storeId: 3, menuId: 7, categories: CATEGORIES, products });
  await activateMobileRldInventoryScope(3, { menuId: 7, capabilities: {} });
  const snapshot = state().snapshot;
  if (!snapshot) throw new Error('The store is not loaded.');

  const sold = [cartLine({ productId: 1, quantity: 2 })];
  recordCompletedSaleStock(context, { snapshot, ticket: ticketWith({ cart: sold }), orderId: 44 });
  await settle();
  expect(await mobileLocalRldStock(3)).toMatchObject({ 1: { quantity: 0 } });
  // A scan or a repeated order asks the register's own list.
  expect(context.validateCannabisCartChange(sold)).toBe(false);
});

test.each([
  ['hidden', 'restaurant', CATEGORIES.slice(0, 1)],
  ['sold out', 'cannabis', CATEGORIES],
])('a category that is %s while it is open gives way to the first one', async (_, businessType, categories) => {
  const { actions, state, ticket } = await openRegister({ businessType });
  await actions.onCategorySelect(2);
  notifyCatalogUpdated({ tenantName: 'acme', storeId: 3, menuId: 7, categories, products: PRODUCTS.slice(0, 2) });
  await settle();
  expect([ticket().activeCategoryId, namesOf(state().products)]).toEqual([1, ['Taco', 'Burrito']]);
});

test('a category whose last product is sold while it is open gives way to the first one', async () => {
  const jar = { ...menuProduct(3, 'Jar', 10, 2), productCannabisModel: { storeAvailableQuantity: 2 } };
  const { actions, context, state, ticket } = await openRegister({ businessType: 'cannabis' });
  const products = [...PRODUCTS.slice(0, 2), jar];
  await actions.onCategorySelect(2);
  notifyCatalogUpdated({ tenantName: 'acme', storeId: 3, menuId: 7, categories: CATEGORIES, products });
  const { snapshot } = state();
  if (!snapshot) throw new Error('The store is not loaded.');
  const sold = ticketWith({ cart: [cartLine({ productId: 3, quantity: 2 })] });
  recordCompletedSaleStock(context, { snapshot, ticket: sold, orderId: 44 });
  await settle();
  expect([ticket().activeCategoryId, namesOf(state().products)]).toEqual([1, ['Taco', 'Burrito']]);
});
