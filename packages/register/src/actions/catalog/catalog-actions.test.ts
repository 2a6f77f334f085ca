import { failure, heldReply, settle } from '@brivel/api/testing';
import { catalogRepository, catalogSyncService } from '@brivel/catalog';
import { connectivityStore } from '@brivel/core';
import { lineWith } from '@brivel/marketing/testing';
import type { ProductDetail } from '@brivel/records';
import { computeCartLineSubtotal, sumOf } from '@brivel/sale-rules';
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { menuProduct, openRegister, PRODUCTS } from '../../testing';

afterEach(() => void vi.restoreAllMocks());

async function withProduct(fields: object, setup?: Parameters<typeof openRegister>[0]) {
  const opened = await openRegister(setup);
  opened.core.setProducts((shown) => shown.map((product) => (product.id === 1 ? { ...product, ...fields } : product)));
  return opened;
}

describe('browsing', () => {
  test('shows the chosen category, and what a search finds', async () => {
    const { actions, state } = await openRegister();
    await actions.onCategorySelect(2);
    expect(state()).toMatchObject({ status: 'ready', products: [{ name: 'Tea' }] });
    await actions.onCategorySelect(1);
    await actions.onSearchChange('burr');
    expect(state()).toMatchObject({ message: 'Catalog search complete.', products: [{ name: 'Burrito' }] });
  });

  test('a search covers nothing, and its end leaves the cover of other work alone', async () => {
    const { actions, core, service, state } = await openRegister();
    const search = heldReply();
    service.script['GET product/25/0'] = search.reply;
    void actions.onSearchChange('burr');
    await settle();
    expect(state()).toMatchObject({ status: 'loading', reading: 'shelf' });

    core.showLoading();
    await search.release([]);
    expect(state()).toMatchObject({ status: 'loading', reading: null, products: [] });
  });

  test.each([
    ['shows what the device has at once, and covers nothing', true, 'shelf', ['Tea']],
    ['covers the register until the service has answered', false, 'store', ['Taco', 'Burrito']],
  ])('to a category on a slow line %s', async (_, initialProductsComplete, reading, shelf) => {
    const { actions, core, service, state } = await openRegister();
    service.script['GET product/25/0'] = heldReply().reply;
    const { snapshot } = state();
    core.setState({ snapshot: snapshot && { ...snapshot, initialProductsComplete } });
    void actions.onCategorySelect(2);
    await settle();
    expect(state()).toMatchObject({ status: 'loading', reading, products: shelf.map((name) => ({ name })) });
  });

  test('skips no page, neither after a failure nor when asked twice', async () => {
    const { actions, core, service, state, ticket } = await openRegister({
      script: { 'GET product/25/1': failure(400, 'No') },
    });
    await actions.onLoadMoreProducts();
    expect([state().error, ticket().pageIndex]).toEqual(['No', 0]);

    service.script['GET product/25/1'] = [menuProduct(9, 'Torta', 9, 1)];
    const asked = [actions.onLoadMoreProducts(), actions.onLoadMoreProducts()];
    // Nothing else tells that the next page is on its way.
    expect(core.isCovered()).toBe(true);
    await Promise.all(asked);
    expect(state().products.map(({ name }) => name)).toEqual(expect.arrayContaining(['Taco', 'Torta']));
    expect([state().status, ticket().pageIndex]).toEqual(['ready', 1]);
  });

  test('a next page that overtakes a search leaves nothing of the earlier shelf', async () => {
    const { actions, service, state } = await openRegister();
    const search = heldReply();
    service.script['GET product/25/0'] = search.reply;
    void actions.onSearchChange('burr');
    await settle();
    await actions.onLoadMoreProducts();
    await search.release([]);
    expect(state().products.map(({ name }) => name)).toEqual(['Burrito']);
  });

  test('an edit leaves every page on the shelf that the cashier has scrolled through', async () => {
    const menu = Array.from({ length: 60 }, (_, index) => menuProduct(index + 1, `Dish ${index + 1}`, 10, 1));
    const page = (size: number, index: number) => ({
      [`GET product/${size}/${index}`]: menu.slice(index * size, (index + 1) * size),
    });
    const { actions, state } = await openRegister({
      script: { ...page(25, 0), ...page(25, 1), ...page(25, 2), ...page(75, 0) },
    });
    await actions.onCategorySelect(1);
    await actions.onLoadMoreProducts();
    await actions.onLoadMoreProducts();
    await actions.onApplyProductAvailability(60, 'ALL_DAY');
    await settle();
    expect(state().products.map(({ id }) => id)).toEqual(menu.map(({ id }) => id));
  });
});

describe('the product sheet', () => {
  test.each([
    [{ id: 99, stockRoom: 'BACK' }, 99, 'This product is out of stock.'],
    [{ snoozeActiveUntil: 5 }, 1, 'This product is unavailable. Use Actions to make it available first.'],
    [{}, 77, 'Selected product was not available in the current catalog page.'],
  ])('stays shut for %o', async (fields, id, error) => {
    const { actions, state } = await withProduct(fields);
    await actions.onSelectProduct(id);
    expect(state()).toMatchObject({ error, productDetail: null });
  });

  test("opens on the catalog's record when the detail can't be read, and stays shut once closed", async () => {
    const { actions, state } = await openRegister();
    await actions.onSelectProduct(1);
    expect(state()).toMatchObject({ error: null, productDetail: { record: { basePrice: 10, menuId: 7 } } });

    const opening = actions.onSelectProduct(2);
    actions.onCloseProductDetail();
    await opening;
    expect(state().productDetail).toBeNull();
  });

  test("has the device's sizes when the service can't say them", async () => {
    const { actions, state } = await openRegister();
    const productVariantGroups = [{ id: 1, productVariants: [{ id: 5, name: 'Large', price: 2 }] }];
    await catalogSyncService.setCachedProductDetail(3, 7, 1, { id: 1, basePrice: 10, productVariantGroups });
    await actions.onSelectProduct(1);
    expect(state().productDetail?.record).toMatchObject({ productVariantGroups, menuId: 7 });
  });

  test("opens on the catalog's record when nothing answers", async () => {
    const { actions, service, state } = await openRegister();
    service.script['GET product/1/pos-detail'] = heldReply().reply;
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    await Promise.all([actions.onSelectProduct(1), vi.advanceTimersByTimeAsync(20_000)]);
    expect(state()).toMatchObject({ productDetail: { loading: false, record: { basePrice: 10 } } });
  });

  const OFF = { id: 1, name: 'Taco', basePrice: 10, active: false };
  const HOUR = 3_600_000;

  test.each([
    ['was switched off', OFF],
    ['ran out for today', { ...OFF, active: true, snoozeActiveUntil: new Date(Date.now() + HOUR).toISOString() }],
  ])('closes over a dish that %s at another register, and the shelf is read anew', async (_, detail) => {
    const { actions, service, state } = await openRegister({ script: { 'GET product/1/pos-detail': detail } });
    service.script['GET product/25/0'] = PRODUCTS.slice(1, 2);
    await actions.onSelectProduct(1);
    await settle();
    expect(state()).toMatchObject({
      productDetail: null,
      error: 'This product is unavailable. Use Actions to make it available first.',
      products: [{ name: 'Burrito' }],
    });
  });

  test.each<[string, object]>([
    ["can't be reached", OFF],
    ['fails', failure(403)],
    ['says that the snooze is over', { ...OFF, active: true, snoozeActiveUntil: Date.now() - HOUR }],
    ["leaves that unsaid, and its options can't be read", { id: 1, name: 'Taco', basePrice: 10, addOnIds: [4] }],
  ])("sells what the device's older copy has as off when the service %s", async (name, detail) => {
    const { actions, state } = await openRegister({
      script: { 'GET product/1/pos-detail': detail, 'GET addOns/getAll/7': failure(403) },
    });
    await catalogSyncService.setCachedProductDetail(3, 7, 1, OFF);
    if (name === "can't be reached") connectivityStore.setNetworkConnected(false);
    await actions.onSelectProduct(1);
    expect(state()).toMatchObject({ error: null, productDetail: { loading: false, record: { id: 1 } } });
  });

  test('closes only over a cart that the ticket took', async () => {
    const { actions, core, state, ticket } = await openRegister({
      ticket: { latestOrderId: 8, rldCheckoutLockedOrderId: 8 },
    });
    await actions.onSelectProduct(1);
    expect(await actions.onProductDetailConfirmCart([lineWith()])).toBe(false);
    expect(state().error).toContain('Order #8 is still being checked');
    expect(state().productDetail).not.toBeNull();

    core.stampTicket({ rldCheckoutLockedOrderId: null });
    expect(await actions.onProductDetailConfirmCart([lineWith()])).toBe(true);
    expect([ticket().cart.length, state().productDetail, state().error]).toEqual([1, null, null]);
  });

  test("keeps an edited special at the offer's price", async () => {
    const offered = lineWith({ marketingOfferCode: 'A', unitPrice: 5, basePrice: 5 });
    const { actions, ticket } = await openRegister({ ticket: { cart: [offered] } });
    await actions.onProductDetailConfirmCart([lineWith({ lineNote: 'Crisp', quantity: 3 })]);
    expect(ticket().cart).toMatchObject([{ marketingOfferCode: 'A', unitPrice: 5, quantity: 1, lineNote: 'Crisp' }]);
  });
});

test('a last order adds what can be sold, and keeps what was rung up meanwhile', async () => {
  const { actions, state, ticket } = await openRegister();
  const details: ProductDetail[] = [
    { id: 1, name: 'Taco', basePrice: 10 },
    { id: 2, basePrice: 5, productCannabisModel: { rldInventoryId: 4 } },
    { id: 3, basePrice: 3, active: false },
    { id: 4, basePrice: 12, priceTierId: 5 },
    { id: 5, basePrice: 3, stockRoom: 'BACK' },
    { id: 6, basePrice: 3, productCannabisModel: { remainingQuantity: 1 } },
  ];
  vi.spyOn(catalogRepository, 'getProductById').mockImplementation(
    async (id) => details[id - 1] ?? Promise.reject(new Error('Gone')),
  );
  const adding = actions.onAddCustomerLastOrder(
    [null, 1, 2, 3, 4, 5, 6, 7].map((productId) => ({ productId, quantity: 1.5 })),
  );
  actions.onAddCustomProduct(4);
  await adding;
  expect(ticket().cart).toMatchObject([{ lineType: 'custom' }, { productId: 1, quantity: 2, unitPrice: 10 }]);
  expect(state().message).toBe(
    '1 last-order item added; 7 skipped. Open each RLD product card to confirm its setup before adding it.',
  );
});

test('a last order asks for its products at once, and goes by the order type that the ticket has when they come', async () => {
  const held = [heldReply(), heldReply()] as const;
  const { actions, ticket } = await openRegister({
    script: { 'GET product/4/pos-detail': held[0].reply, 'GET product/5/pos-detail': held[1].reply },
    ticket: { serviceMode: 'dine_in', selectedOrderTypeId: 1 },
  });
  const adding = actions.onAddCustomerLastOrder([4, 5].map((productId) => ({ productId, quantity: 1 })));
  await settle();
  await actions.onServiceModeChange('pickup');
  await held[1].release({ id: 5, name: 'Tea', basePrice: 3 });
  await held[0].release({ id: 4, name: 'Lunch plate', basePrice: 7, dineInOnly: true });
  await adding;
  expect(ticket().cart).toMatchObject([{ name: 'Tea' }]);
});

test('a dine-in dish joins no other order from a past order or a recommendation, and holds its order type', async () => {
  const { actions, state, ticket } = await openRegister({
    script: { 'GET product/4/pos-detail': { id: 4, name: 'Lunch plate', basePrice: 7, dineInOnly: true } },
    ticket: { serviceMode: 'pickup', selectedOrderTypeId: 2 },
  });
  const addLunch = () => actions.onAddCustomerLastOrder([{ productId: 4, quantity: 1 }]);
  await addLunch();
  expect(state().message).toBe('0 last-order items added; 1 skipped.');
  expect(await actions.onProductDetailConfirmCart([lineWith({ dineInOnly: true })])).toBe(false);

  await actions.onServiceModeChange('dine_in');
  await addLunch();
  await actions.onServiceModeChange('pickup');
  expect(ticket()).toMatchObject({ serviceMode: 'dine_in', cart: [{ name: 'Lunch plate' }] });
});

test.each([
  ['INDEFINITE', {}, ['DELETE product/1/snooze', 'PATCH product/1/status/false']],
  ['ALL_DAY', {}, ['POST product/1/snooze']],
  ['ALL_DAY', { catalogActive: false }, ['PATCH product/1/status/true', 'POST product/1/snooze']],
  [null, { active: false }, ['DELETE product/1/snooze', 'PATCH product/1/status/true']],
] as const)('availability %s of %o', async (preset, fields, edits) => {
  const { actions, register, service } = await withProduct(fields, {
    script: { 'DELETE product/1/snooze': failure(404) },
  });
  // One that can't be sold says so, which is over once it can.
  await actions.onSelectProduct(1);
  await (preset ? actions.onApplyProductAvailability(1, preset) : actions.onMakeProductAvailable(1));
  expect(service.sent().filter((request) => /^(?!GET)\w+ product\//.test(request))).toEqual(edits);
  expect(register.getState()).toMatchObject({ status: 'ready', error: null });
});

describe('the end of a snooze', () => {
  const snoozed = { snoozeActiveUntil: new Date(Date.now() + 3_600_000).toISOString() };
  const AVAILABLE = 'Product is available now.';

  test.each([
    ['switches no product on that is on', {}, { active: true }, [null, AVAILABLE, 0]],
    ['switches one on that another station switched off', {}, { active: false }, [null, AVAILABLE, 1]],
    ['is not told when it was refused', failure(403, 'Ask a manager.'), snoozed, ['Ask a manager.', null, 0]],
    ['is told when it had come already', failure(404, 'No snooze.'), { active: true }, [null, AVAILABLE, 0]],
  ])('%s', async (_, reply, now, outcome) => {
    const { actions, state, service } = await withProduct(snoozed, {
      script: { 'DELETE product/1/snooze': reply, 'GET product/1': { id: 1, name: 'Taco', ...now } },
    });
    await actions.onMakeProductAvailable(1);
    const switches = service.sent().filter((request) => request === 'PATCH product/1/status/true');
    expect([state().error, state().message, switches.length]).toEqual(outcome);
  });

  test('can only come with a connection', async () => {
    const { actions, state } = await withProduct(snoozed);
    connectivityStore.setNetworkConnected(false);
    await actions.onMakeProductAvailable(1);
    expect(state().error).toContain('Catalog edits require a connection.');
  });
});

describe('a quick price', () => {
  test.each([
    ['ADULT_USE', 7, 7],
    ['MEDICAL', 7, 7],
    ['ADULT_USE', 0, 0.01],
  ] as const)('in %s, %d sells cannabis at %d', async (cannabisSaleMode, entered, unitPrice) => {
    const { actions, ticket } = await withProduct(
      { adultUsePrice: 0, medicalPrice: 2, productCannabisModel: { uom: 'g' } },
      { ticket: { cannabisSaleMode } },
    );
    await actions.onAddProductWithQuickPrice(1, entered, false);
    expect(ticket().cart).toMatchObject([{ unitPrice }]);
  });

  test('holds when the quantity changes, also where weights have prices', async () => {
    const tier = { priceTierId: 5, priceTierModelList: [{ id: 5, oneGram: 10 }] };
    const script = { 'GET product/1/pos-detail': { ...menuProduct(1, 'Flower', 12, 1), ...tier } };
    const sold = { cannabisClassification: 'MERCHANDISE' };
    const { actions, ticket } = await withProduct(sold, { businessType: 'cannabis', script });
    await actions.onAddProductWithQuickPrice(1, 25, false);
    await actions.onIncreaseLine(ticket().cart[0]?.lineId ?? '');
    expect(ticket().cart).toMatchObject([{ quantity: 2, unitPrice: 25 }]);
  });

  test('is charged although the product is on the ticket at another price', async () => {
    const { actions, ticket } = await openRegister();
    for (const price of [12, 15, 12]) await actions.onAddProductWithQuickPrice(1, price, false);
    expect(sumOf(ticket().cart, computeCartLineSubtotal)).toBe(39);
  });

  test('is added only once it is saved', async () => {
    const save = heldReply();
    const script = { 'GET product/1': menuProduct(1, 'Taco', 10, 1), 'PUT product/update/1': save.reply };
    const { actions, core, state, ticket } = await openRegister({ script });
    const messages = new Set<string | null>();
    core.subscribe(() => messages.add(state().message));
    for (const [reply, cart] of [
      [failure(400), []],
      [{}, [{ unitPrice: 7 }]],
    ] as const) {
      const adding = actions.onAddProductWithQuickPrice(1, 7, true);
      await settle();
      await save.release(reply);
      await adding;
      expect(ticket().cart).toMatchObject(cart);
    }
    expect(messages).toContain('Product price updated and added.');
  });
});
