import { sessionRepository, sharedRequestCoordinator } from '@brivel/api';
import { failure, heldReply, inTurn, settle, type Script } from '@brivel/api/testing';
import { catalogRepository, notifyCatalogUpdated } from '@brivel/catalog';
import { captureOfflineOwner, connectivityStore, pause } from '@brivel/core';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { setPendingGuestForPos, setPendingGuestUpdateForPos } from '@brivel/guests';
import { offlineBootstrap, offlineOrderQueue, offlinePaymentOf, prepareOfflineCatalog } from '@brivel/offline';
import { buildCashierCheckoutPayload } from '@brivel/payments';
import { adultGuest, cartLine, ticketWith } from '@brivel/payments/testing';
import type { RestaurantPosTicket } from '@brivel/records';
import { discoverMobileRldImports } from '@brivel/regulator';
import { POS_CATEGORY_NEEDS_PRICE, POS_VIRTUAL_CATEGORY_KEYPAD } from '@brivel/sale-rules';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { draftFieldsOf, loadRestaurantPosDraft, saveRestaurantPosDraft } from '../draft/stored-draft';
import type { RegisterCore } from '../register-core';
import { CATEGORIES, menuProduct, openRegister, prepareStore, PRODUCTS, startRegister } from '../testing';

vi.mock('@brivel/offline', { spy: true });
vi.mock('@brivel/regulator', { spy: true });

const NO_SYNC = { 'GET product/50/0': failure(400) };
const names = (products: readonly { name: string }[]) => products.map(({ name }) => name);
const saveDraft = (fields: Partial<RestaurantPosTicket>) =>
  saveRestaurantPosDraft('acme', 3, draftFieldsOf(ticketWith(fields)));
const notice = { tenantName: 'acme', storeId: 3, menuId: 7, categories: CATEGORIES, products: PRODUCTS };

beforeEach(() => {
  vi.resetAllMocks();
  vi.useFakeTimers({ now: Date.parse('2026-03-02T19:00:00Z') });
});

test('the first tab shows its own products, also when the reply lists another category first', async () => {
  const { state } = await openRegister({ script: { ...NO_SYNC, 'GET category/getAll/7': CATEGORIES.toReversed() } });
  expect(state()).toMatchObject({ status: 'ready', error: null, ticket: { activeCategoryId: 1 } });
  expect(names(state().products)).toEqual(['Taco', 'Burrito']);
});

test('a start without a connection opens the synchronised copy, and says so when there is none', async () => {
  await prepareStore();
  vi.spyOn(connectivityStore, 'isConnected').mockReturnValue(false);
  const first = await startRegister();
  expect(first.state()).toMatchObject({ status: 'error', error: expect.stringContaining('No offline data') });
  first.close();

  vi.mocked(connectivityStore.isConnected).mockRestore();
  (await openRegister({ script: { 'GET product-bundle/active/7': [{ id: 1 }] } })).close();
  vi.spyOn(connectivityStore, 'isConnected').mockReturnValue(false);
  const { state } = await startRegister();
  const message = 'Restaurant POS loaded from offline cache.';
  expect(state()).toMatchObject({ status: 'ready', message, packDeals: [{ id: 1 }] });
  expect(names(state().products)).toEqual(['Taco', 'Burrito']);

  // The first keystroke does not read the whole copy again.
  const reads = vi.spyOn(offlineBootstrap, 'load').mockClear();
  const found = await catalogRepository.getProducts({ menuId: 7, search: 'bur', pageIndex: 0, pageSize: 25 });
  expect([names(found), reads.mock.calls]).toEqual([['Burrito'], []]);
});

test.each([
  ['has none', true],
  ['loses it before the service has answered', false],
])("a start that %s sells from the copy at once, and by today's terms once online", async (_, isLostBefore) => {
  const { close, service } = await openRegister();
  close();
  sharedRequestCoordinator.invalidateAll();
  const answering = testDevice.fetch;
  testDevice.fetch = () => new Promise(() => {});
  if (isLostBefore) connectivityStore.setNetworkConnected(false);
  const { state, actions, ticket } = await startRegister();
  connectivityStore.setNetworkConnected(false);
  await settle();
  expect(state()).toMatchObject({ status: 'ready', message: 'Restaurant POS loaded from offline cache.' });

  actions.onAddCustomProduct(4);
  testDevice.fetch = answering;
  service.script['GET configuration/getByParameter/Tax'] = { value: '10' };
  connectivityStore.setNetworkConnected(true);
  await vi.advanceTimersByTimeAsync(31_000);
  expect([state().snapshot?.storeContext?.taxRate, ticket().cart]).toEqual([0.1, [expect.anything()]]);
});

test('a new device that loses its connection for a moment gets its store when that is back', async () => {
  await prepareStore();
  const answering = testDevice.fetch;
  testDevice.fetch = () => new Promise(() => {});
  const { state } = await startRegister();
  connectivityStore.setNetworkConnected(false);
  await settle();
  expect(state().error).toMatch(/^No offline data/);
  testDevice.fetch = answering;
  sharedRequestCoordinator.invalidateAll();
  connectivityStore.setNetworkConnected(true);
  await settle();
  expect(state()).toMatchObject({ status: 'ready', error: null, snapshot: expect.anything() });
});

test('a failed load is shown and reported, and the copy is not opened', async () => {
  (await openRegister()).close();
  const { state, service } = await openRegister({ script: { 'GET table': failure(403, 'No') } });
  expect(state()).toMatchObject({ status: 'error', error: 'table failed (HTTP 403): No', snapshot: null });
  expect(service.requests.map(({ body }) => body)).toContainEqual(
    expect.objectContaining({
      reason: 'WORKSPACE_BOOTSTRAP_FAILED',
      storeId: 3,
      context: expect.objectContaining({ stage: 'table', httpStatus: 403 }),
    }),
  );
});

test('after a failed load nothing is rung up that the store would drop, and a tap does not end the asking', async () => {
  const { actions, state, service, ticket } = await openRegister({ script: { 'GET table': failure(403, 'No') } });
  actions.onAddCustomProduct(4);
  expect([ticket().cart, state().error]).toEqual([[], 'Nothing can be rung up before the store is loaded.']);
  await actions.onServiceModeChange('pickup');
  expect(state().error).toBeNull();

  service.script['GET table'] = [];
  await vi.advanceTimersByTimeAsync(31_000);
  expect(names(state().products)).toEqual(['Taco', 'Burrito']);
});

test.each([
  ['begins again after a change of cashier', true, 2, 'Restaurant POS bootstrapped'],
  ['that fails by itself is reported', false, 1, 'Offline preparation incomplete: Cut off'],
])('an offline preparation %s', async (_, changesCashier, tries, message) => {
  const { state } = await openRegister({ script: NO_SYNC });
  const held = heldReply();
  const preparation = vi.mocked(prepareOfflineCatalog).mockClear().mockResolvedValue();
  preparation.mockImplementationOnce(() => held.reply().then(() => Promise.reject(new Error('Cut off'))));
  notifyCatalogUpdated(notice);
  await settle();
  if (changesCashier) await sessionRepository.setActingCashier({ id: 20 });
  await held.release();
  expect(preparation).toHaveBeenCalledTimes(tries);
  expect(state().message).toContain(message);
});

test('a load that a change of cashier has dropped starts again', async () => {
  const held = heldReply();
  const { state, service } = await openRegister({ script: { 'GET table': held.reply } });
  await sessionRepository.setActingCashier({ id: 20 });
  service.script['GET table'] = [];
  await held.release([]);
  expect(state()).toMatchObject({ status: 'ready', snapshot: { storeContext: { id: 3 } } });
});

test('a draft comes back with the form of its own order type, and without a device id', async () => {
  const field = (id: number, fieldName: string) => ({ id, fieldName, defaultValue: 'usual', active: true });
  await prepareStore({ script: { 'GET checkout-form/orderTypeId/2': [field(1, 'Name'), field(2, 'Car')] } });
  await saveDraft({
    selectedOrderTypeId: 2,
    checkoutFieldValues: { Name: 'Ana' },
    latestOrderId: -4,
    activeCategoryId: 2,
  });
  const { state, ticket } = await startRegister();
  expect(ticket()).toMatchObject({ clientOrderKey: 'pos:test', latestOrderId: null });
  expect(ticket().checkoutFieldValues).toEqual({ Name: 'Ana', Car: 'usual' });
  expect(names(state().products)).toEqual(['Tea']);
});

test("a delivery's cash is still the driver's to collect after a restart and another tap on its order type", async () => {
  await prepareStore();
  await saveDraft({ selectedOrderTypeId: 3, checkoutFieldValues: { 'Payment Mode': 'CASH_ON_DELIVERY' } });
  const { actions, ticket } = await startRegister();
  const modes = [ticket().checkoutFieldValues['Payment Mode']];
  for (const orderTypeId of [3, 2]) {
    await actions.onOrderTypeSelect(orderTypeId);
    modes.push(ticket().checkoutFieldValues['Payment Mode']);
  }
  expect(modes).toEqual(['CASH_ON_DELIVERY', 'CASH_ON_DELIVERY', undefined]);
});

const paymentWas = (payment: 'taken' | 'unconfirmed') => () =>
  void vi.mocked(offlinePaymentOf).mockResolvedValueOnce(payment);

test.each<[string, () => unknown, number]>([
  ['whose payment was taken', paymentWas('taken'), 0],
  ['whose payment was unconfirmed', paymentWas('unconfirmed'), 1],
  // Changed and saved again it would be put back to what was saved first.
  ['that was saved offline', () => offlineOrderQueue.saveOrderOffline({ clientOrderKey: 'pos:test' }, 'save'), 0],
])('a draft %s when the app was killed', async (_, end, lines) => {
  await prepareStore();
  await saveDraft({});
  await end();
  const { ticket } = await startRegister();
  await vi.advanceTimersByTimeAsync(400);
  expect(ticket().cart).toHaveLength(lines);
  expect((await loadRestaurantPosDraft('acme', 3))?.cart.length ?? 0).toBe(lines);
});

test('a refresh keeps the last tap, and an imported draft is not overwritten by it', async () => {
  const { core, ticket } = await openRegister();
  core.changeTicket({ cart: [cartLine({ quantity: 2 })] });
  await core.services.refresh({ syncRld: true });
  expect(ticket().cart).toMatchObject([{ quantity: 2 }]);

  core.changeTicket({ cart: [cartLine({ quantity: 3 })] });
  await saveDraft({ clientOrderKey: 'hosted-1' });
  device.events.emit('brivel:imported-native-draft');
  await vi.advanceTimersByTimeAsync(1000);
  expect(ticket()).toMatchObject({ clientOrderKey: 'hosted-1', cart: [{ quantity: 1 }] });
});

test('a reload keeps guest, table, reward, the approved discount and the customer’s tip, and the notice of a reward that was lost', async () => {
  const { core, ticket } = await openRegister({ ticket: { selectedGuest: adultGuest() } });
  core.stampTicket({ selectedTableId: 5, latestOrderId: 44, checkoutStatus: 'completed' });
  await core.services.refresh({ syncRld: true });
  expect(ticket()).toMatchObject({ selectedGuest: { id: 9 }, selectedTableId: 5, latestOrderId: null });

  const granted = {
    loyaltyRedemption: { rewardId: 1, rewardName: 'Taco', pointsRequired: 10, discountAmount: 2 },
    discountAuthorizationToken: 'proof',
    customerTip: { amount: 5, percentBefore: 18 },
  };
  core.stampTicket({ cart: [cartLine()], ...granted });
  await core.services.refresh({ syncRld: true });
  expect(ticket()).toMatchObject({ cart: [{}], ...granted });

  const notice = core.changeTicket({ cart: [cartLine({ unitPrice: 5 })] }).checkoutError;
  await core.services.refresh({ syncRld: true });
  expect([notice, ticket().checkoutError]).toEqual(['Cart changed. Apply the reward again.', notice]);
});

test('a reload leaves a tab that the menu no longer has', async () => {
  const { core, state, actions, service } = await openRegister({ script: NO_SYNC });
  await actions.onCategorySelect(2);
  service.script['GET category/getAll/7'] = CATEGORIES.filter(({ id }) => id !== 2);
  await core.services.refresh({ syncRld: true });
  expect(state().ticket.activeCategoryId).toBe(1);
  expect(names(state().products)).toEqual(['Taco', 'Burrito']);
});

test('a reward that is taken during a reload stays', async () => {
  const loyaltyRedemption = { rewardId: 1, rewardName: 'Taco', pointsRequired: 10, discountAmount: 2 };
  const { core, ticket, service } = await openRegister({ ticket: { cart: [cartLine()], selectedOrderTypeId: 2 } });
  const held = heldReply();
  // The preparation for offline sales has read the forms already.
  sharedRequestCoordinator.invalidateAll();
  service.script['GET checkout-form/orderTypeId/2'] = held.reply;
  const reload = core.services.refresh({ syncRld: true });
  await settle();
  core.stampTicket({ loyaltyRedemption });
  await held.release([]);
  await reload;
  expect(ticket()).toMatchObject({ loyaltyRedemption });
});

test("a reload that can't read the store's deals keeps those that price the open ticket", async () => {
  const deals = 'GET product-bundle/active/7';
  const { core, state, service } = await openRegister({ script: { [deals]: [{ id: 1, name: 'Three for 24' }] } });
  service.script[deals] = failure(400);
  await core.services.refresh({ syncRld: true });
  expect(state().packDeals).toMatchObject([{ id: 1 }]);
});

test('a reload keeps the open ticket where storage fails, with what was rung up while it waited', async () => {
  const { core, ticket, service } = await openRegister({ ticket: { cart: [cartLine()], selectedOrderTypeId: 2 } });
  const write = vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('Disk full'));
  const held = heldReply();
  // The preparation for offline sales has read the forms already.
  sharedRequestCoordinator.invalidateAll();
  service.script['GET checkout-form/orderTypeId/2'] = held.reply;
  const reload = core.services.refresh({ syncRld: true });
  await settle();
  core.changeTicket({ cart: [cartLine({ quantity: 2 })] });
  service.script['GET checkout-form/orderTypeId/2'] = [];
  await held.release([]);
  await reload;
  write.mockRestore();
  expect(ticket().cart).toMatchObject([{ quantity: 2 }]);
});

test.each<[string, (core: RegisterCore) => unknown]>([
  ['a payment', (core) => core.orderMutationInFlightRef.take()],
  ['the cash sheet, whose total the guest is counting out,', (core) => core.setChargeStep('tender')],
])('a load that %s has overtaken leaves its ticket alone', async (_, overtake) => {
  const { core, register, ticket, state } = await openRegister({ ticket: { cart: [cartLine()] } });
  const before = ticket();
  const reload = core.services.refresh({ syncRld: true });
  overtake(core);
  await reload;
  expect(register.getState().totalStands).toBe(true);
  expect(ticket()).toBe(before);
  expect(state()).toMatchObject({ status: 'ready', error: null });
});

test('a refresh on a slow line covers the register for 20 s at most, and does not uncover the payment that follows', async () => {
  const { core, actions, state, service, ticket } = await openRegister();
  for (const [read, reply] of Object.entries(service.script)) {
    if (!/^GET (table|category|product)/.test(read)) continue;
    service.script[read] = async (request) => {
      await pause(15_000);
      return typeof reply === 'function' ? reply(request) : reply;
    };
  }
  sharedRequestCoordinator.invalidateAll();
  void core.services.refresh({ syncRld: true });
  await vi.advanceTimersByTimeAsync(19_000);
  expect(core.isCovered()).toBe(true);
  await vi.advanceTimersByTimeAsync(2000);
  expect(state()).toMatchObject({ status: 'ready', message: 'The store is still loading.' });

  actions.onAddCustomProduct(4);
  expect(ticket().cart).toHaveLength(1);
  core.orderMutationInFlightRef.take();
  core.showLoading('Recording cash payment...');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(state()).toMatchObject({ status: 'loading', message: 'Recording cash payment...' });
});

test("a dispensary's refresh renews the menu and leaves the ticket", async () => {
  const discover = vi
    .mocked<(...given: never[]) => Promise<unknown>>(discoverMobileRldImports)
    .mockResolvedValue(undefined);
  const { core, state, ticket, service } = await openRegister({
    businessType: 'cannabis',
    script: { ...NO_SYNC, 'GET configuration/getByParameter/Excise%20Tax': { value: '0' } },
    ticket: { cart: [cartLine()] },
  });
  const before = ticket();
  const { storeContext } = state().snapshot ?? {};
  service.script['GET category/getAll/7'] = [CATEGORIES[0]];
  await core.services.refresh({ syncRld: true });
  expect(discover.mock.calls).toEqual([
    [3, 7],
    [3, 7, false, true],
  ]);
  expect(state()).toMatchObject({ status: 'ready', message: 'Menu refreshed from the current cannabis inventory.' });
  expect(state().snapshot?.categories).toHaveLength(1);
  expect(state().snapshot?.storeContext).toBe(storeContext);
  expect(ticket()).toBe(before);
});

describe("a dispensary's refresh of taxes and deals", () => {
  const TAX = 'GET configuration/getByParameter/Tax';
  const EXCISE = 'GET configuration/getByParameter/Excise%20Tax';
  const DEALS = 'GET product-bundle/active/7';
  const MENU_REFRESHED = 'Menu refreshed from the current cannabis inventory.';
  const BEFORE = { taxRate: 0.08, exciseTaxRate: 0.12, taxIncluded: false, deals: [1] };
  const CORRECTED = { taxRate: 0.09, exciseTaxRate: 0.15, taxIncluded: false, deals: [2] };

  /** All are corrected at the service, a moment after the register has read them. */
  async function openDispensary() {
    vi.mocked<(...given: never[]) => Promise<unknown>>(discoverMobileRldImports).mockResolvedValue(undefined);
    const opened = await openRegister({
      businessType: 'cannabis',
      script: { ...NO_SYNC, [EXCISE]: { value: '12' }, [DEALS]: [{ id: 1 }] },
      ticket: { cart: [cartLine()] },
    });
    const corrected = { [TAX]: { value: '9' }, [EXCISE]: { value: '15' }, [DEALS]: [{ id: 2 }] };
    Object.assign(opened.service.script, corrected, { 'GET category/getAll/7': [CATEGORIES[0]] });
    function terms() {
      const { snapshot, packDeals } = opened.state();
      const { taxRate, exciseTaxRate, taxIncluded } = snapshot?.storeContext ?? {};
      return { taxRate, exciseTaxRate, taxIncluded, deals: packDeals.map(({ id }) => id) };
    }
    return { ...opened, terms };
  }

  test.each<[string, Script, object, object]>([
    ['brings them', {}, CORRECTED, { error: null, message: MENU_REFRESHED }],
    [
      'to prices that now include them takes the excise off',
      { 'GET cannabis-settings/getAll/3': [{ name: 'taxIncluded', value: 'true' }] },
      { ...CORRECTED, taxIncluded: true, exciseTaxRate: undefined },
      { error: null, message: MENU_REFRESHED },
    ],
    [
      'whose taxes are refused says so',
      { [EXCISE]: failure(403, 'No') },
      { ...BEFORE, deals: [2] },
      {
        error:
          'The menu is refreshed, but the taxes could not be read and stay as they were: tax-setting failed (HTTP 403): No',
      },
    ],
    [
      'whose deals are refused keeps the earlier ones',
      { [DEALS]: failure(403) },
      { ...CORRECTED, deals: [1] },
      { error: null, message: MENU_REFRESHED },
    ],
  ])('%s', async (_, script, terms, shown) => {
    const opened = await openDispensary();
    expect(opened.terms()).toEqual(BEFORE);
    Object.assign(opened.service.script, script);
    await opened.core.services.refresh({ syncRld: true });
    expect(opened.terms()).toEqual(terms);
    expect(opened.state()).toMatchObject({ status: 'ready', ...shown, snapshot: { categories: [{ id: 1 }] } });
  });

  test.each<[string, (core: RegisterCore) => unknown]>([
    ['is counted out in cash', (core) => core.setChargeStep('tender')],
    ['is being paid', (core) => core.orderMutationInFlightRef.take()],
    ['the state holds', (core) => core.stampTicket({ latestOrderId: 44, rldCheckoutLockedOrderId: 44 })],
  ])('that comes while a total %s leaves it alone', async (_, begin) => {
    const { core, state, service, ticket, terms } = await openDispensary();
    const held = heldReply();
    service.script[EXCISE] = held.reply;
    const refresh = core.services.refresh({ syncRld: true });
    await settle();
    begin(core);
    const before = ticket();
    await held.release({ value: '15' });
    await refresh;
    expect([terms(), ticket()]).toEqual([BEFORE, before]);
    expect(state()).toMatchObject({ status: 'ready', error: null });
    expect(state().message).not.toBe(MENU_REFRESHED);
  });

  test('keeps what is rung up and edited meanwhile', async () => {
    const { core, state, service, ticket, terms } = await openDispensary();
    const held = heldReply();
    service.script[EXCISE] = held.reply;
    const refresh = core.services.refresh({ syncRld: true });
    await settle();
    core.changeTicket({ cart: [cartLine({ quantity: 3 })] });
    core.changeProducts((products) => products.map((product) => ({ ...product, price: 4 })));
    await held.release({ value: '15' });
    await refresh;
    expect([terms(), ticket().cart]).toMatchObject([CORRECTED, [{ quantity: 3 }]]);
    expect(state().snapshot?.initialProducts[0]).toMatchObject({ price: 4 });
  });

  test.each<[string, (core: RegisterCore) => unknown]>([
    ['cashier', () => sessionRepository.setActingCashier({ id: 20 })],
    [
      'store',
      ({ snapshotRef: { current }, setState }) =>
        setState({ snapshot: { ...current!, storeContext: { ...current!.storeContext!, id: 4, taxRate: 0.05 } } }),
    ],
  ])('is dropped with a change of %s, and the load that follows brings them', async (_, change) => {
    const { core, state, service, terms } = await openDispensary();
    const held = heldReply();
    service.script[EXCISE] = held.reply;
    const refresh = core.services.refresh({ syncRld: true });
    await settle();
    await change(core);
    const taxesAtNextStore = new Set<number>();
    core.subscribe(() => {
      const store = state().snapshot?.storeContext;
      if (store?.id === 4) taxesAtNextStore.add(store.taxRate);
    });
    service.script[EXCISE] = { value: '15' };
    await held.release({ value: '15' });
    await refresh;
    expect([terms(), state().error]).toEqual([CORRECTED, null]);
    expect(taxesAtNextStore).not.toContain(CORRECTED.taxRate);
  });
});

test("midnight in the store's zone reloads once: not during a payment, and again after a failure", async () => {
  vi.setSystemTime(Date.parse('2026-03-03T06:58:30Z'));
  const { core, state, service } = await openRegister();
  const loads = () => service.sent().filter((sent) => sent === 'GET table').length;
  service.script['GET table'] = inTurn(failure(400), []);
  sharedRequestCoordinator.invalidateAll();
  const release = core.orderMutationInFlightRef.take();
  await vi.advanceTimersByTimeAsync(180_000);
  expect(loads()).toBe(1);

  release?.();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(state().status).toBe('error');
  await vi.advanceTimersByTimeAsync(1_200_000);
  expect([loads(), state().status]).toEqual([3, 'ready']);
});

test('a new catalog keeps every shown page, and one of another menu or business changes nothing', async () => {
  const { state } = await openRegister({ ticket: { pageIndex: 1, pageSize: 2 } });
  const products = [1, 2, 3, 4, 5].map((id) => menuProduct(id, `Dish ${id}`, 5, 1));
  const before = state().snapshot;
  notifyCatalogUpdated({ ...notice, products, menuId: 8 });
  notifyCatalogUpdated({ ...notice, products, tenantName: 'other' });
  expect(state().snapshot).toBe(before);

  notifyCatalogUpdated({ ...notice, products });
  expect(state().products.map(({ id }) => id)).toEqual([1, 2, 3, 4]);
});

test('a dispensary leaves "Needs price" once the last product has one', async () => {
  const { core, state } = await openRegister({ businessType: 'cannabis' });
  notifyCatalogUpdated({ ...notice, products: [menuProduct(9, 'Unpriced', 0, 1)] });
  core.stampTicket({ activeCategoryId: POS_CATEGORY_NEEDS_PRICE });
  await settle();
  expect(state().ticket.activeCategoryId).toBe(POS_CATEGORY_NEEDS_PRICE);

  notifyCatalogUpdated(notice);
  await settle();
  expect(state().ticket.activeCategoryId).toBeNull();
  expect(state().products).toHaveLength(3);
});

test('the newest page wins, whichever answer comes first', async () => {
  const { core, state, service } = await openRegister({ script: NO_SYNC });
  const { loadProductsForTicket } = core.services;
  const held = heldReply();
  service.script['GET product/25/0?search=&menuId=7&categoryId=2&client=cashier'] = held.reply;
  void loadProductsForTicket(core.changeTicket({ activeCategoryId: 2 }));
  await settle();
  await loadProductsForTicket(core.changeTicket({ activeCategoryId: 1, searchQuery: 'ta' }));
  await held.release([PRODUCTS[2]]);
  expect(names(state().products)).toEqual(['Taco']);

  await loadProductsForTicket(core.changeTicket({ searchQuery: '' }), true);
  expect(names(state().products)).toEqual(['Taco', 'Burrito']);
  await loadProductsForTicket(core.changeTicket({ activeCategoryId: POS_VIRTUAL_CATEGORY_KEYPAD }));
  expect(state().products).toEqual([]);
});

test('a guest from the guest screens is taken when the register is shown again', async () => {
  const { register, ticket, state } = await openRegister({ options: { isFocused: false } });
  setPendingGuestForPos(adultGuest({ customerType: ' Medical ' }), captureOfflineOwner());
  await settle();
  expect(ticket().selectedGuest).toBeNull();
  register.setOptions({ isFocused: true });
  await settle();
  expect(ticket()).toMatchObject({ selectedGuest: { id: 9 }, cannabisSaleMode: 'MEDICAL', anonymousGuest: false });
  expect(state().message).toBe('Guest attached to the ticket from guest details.');
});

test.each([
  [
    'edited profile',
    setPendingGuestUpdateForPos,
    9,
    'Customer profile refreshed on this ticket. Apply the reward again.',
  ],
  ['own guest', setPendingGuestForPos, 9, 'Guest attached to the ticket from guest details. Apply the reward again.'],
  ['next guest', setPendingGuestForPos, 8, 'Guest attached to the ticket from guest details.'],
])('the reward that goes with the %s is named if it can be had again', async (_, handOff, id, message) => {
  const loyaltyRedemption = { rewardId: 1, rewardName: 'Two off', pointsRequired: 10, discountAmount: 2 };
  const { register, ticket, state } = await openRegister({
    options: { isFocused: false },
    ticket: { selectedGuest: adultGuest(), loyaltyRedemption },
  });
  handOff({ ...adultGuest(), id, displayName: 'Anna Ruiz' }, captureOfflineOwner());
  register.setOptions({ isFocused: true });
  await settle();
  expect(ticket()).toMatchObject({ selectedGuest: { displayName: 'Anna Ruiz' }, loyaltyRedemption: null });
  expect(state().message).toBe(message);
});

describe('while the service stays silent about', () => {
  const TAX = 'GET configuration/getByParameter/Tax';
  const ORDER_TYPES = [{ id: 1, orderTypeName: 'Takeout' }];

  test.each<[string, unknown, boolean]>([
    ['GET table', [{ id: 5 }], true],
    ['GET account-settings', { restaurantName: 'Mesa Cafe' }, false],
    [TAX, { value: '8' }, false],
    ['GET store/3/orderTypes/cashier', ORDER_TYPES, false],
  ])('%s, the shelf shows, and the answer is had later', async (call, answer, sells) => {
    let isSilent = true;
    const reply = () => (isSilent ? Promise.reject(new TypeError('Network request failed')) : answer);
    const opening = openRegister({ script: { ...NO_SYNC, [call]: reply }, ticket: { cart: [cartLine()] } });
    await vi.advanceTimersByTimeAsync(8000);
    const { state, register, ticket } = await opening;
    expect(names(state().products)).toEqual(['Taco', 'Burrito']);
    expect(state()).toMatchObject({ status: 'ready', error: expect.stringContaining('Network request failed') });
    expect(register.getState().saveTicketReady).toBe(sells);
    const order = () => state().snapshot && buildCashierCheckoutPayload(state().snapshot!, ticket());
    if (sells) expect(order()).toMatchObject({ tax: 0.8 });
    else expect(order).toThrow('still being read');
    // Without a connection it would sell without them for good.
    expect(await offlineBootstrap.load()).toBeNull();

    isSilent = false;
    await vi.advanceTimersByTimeAsync(31_000);
    expect(state()).toMatchObject({ status: 'ready', error: null, ticket: { cart: [{}] } });
    expect(order()).toMatchObject({ tax: 0.8 });
    expect(await offlineBootstrap.load()).toMatchObject({
      snapshot: { storeContext: { taxRate: 0.08, tables: [{}] } },
    });
  });

  test('the tax, a device that has been here before sells with the one that it knows', async () => {
    const { service, close } = await openRegister();
    close();
    sharedRequestCoordinator.invalidateAll();
    service.script[TAX] = () => Promise.reject(new TypeError('Network request failed'));
    const starting = startRegister();
    await vi.advanceTimersByTimeAsync(8000);
    const { state } = await starting;
    expect(state().snapshot).toMatchObject({ unread: 'changes', storeContext: { taxRate: 0.08 } });
  });
});
