import { Endpoint, sharedRequestCoordinator } from '@brivel/api';
import { failure, heldReply, settle } from '@brivel/api/testing';
import { catalogSyncService } from '@brivel/catalog';
import { getActiveOfflineRuntimeScope, setActiveCashierSession } from '@brivel/core';
import { expect, test, vi } from 'vitest';
import { offlineBootstrap, prepareOfflineCardPolicy, prepareOfflineCatalog } from '.';
import { openPreparedRegister, snapshotForTest } from '../testing';
import { preparedCardPolicy } from './card-policy';

const detail = (id: number) => `GET ${Endpoint.PRODUCT_POS_DETAIL(id)}`;
const missing = async () => (await offlineBootstrap.getReadiness()).missing;
const grown = snapshotForTest({ productIds: [1, 2, 3] });

test('readiness names what is missing', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const { snapshot } = await openPreparedRegister();
  expect(await offlineBootstrap.isReady()).toBe(true);
  vi.advanceTimersByTime(3_600_000);
  expect(await missing()).toEqual(['Unexpired offline operator authorization']);

  await offlineBootstrap.clear();
  const storeContext = snapshot.storeContext && { ...snapshot.storeContext, orderTypes: [], paymentCapabilities: [] };
  await offlineBootstrap.save({ ...snapshot, storeContext, categories: [], initialProductsComplete: false }, ' ACME ');
  await offlineBootstrap.save(snapshot, 'another-business');
  expect(await missing()).toEqual([
    'Categories',
    'Complete menu',
    'Product options and checkout fields',
    'Unexpired offline operator authorization',
    'Payment methods',
    'Order types',
  ]);

  await offlineBootstrap.save(snapshotForTest({ storeId: 4 }), 'acme');
  expect(await missing()).toEqual(['No bootstrap snapshot saved']);
});

test('a register that never prepared its whole menu is not ready', async () => {
  const { service } = await openPreparedRegister();
  await offlineBootstrap.clear();
  service.script[detail(2)] = { id: 2 };
  await expect(prepareOfflineCatalog(grown)).rejects.toThrow('1 product option records could not be prepared.');
  expect(await missing()).toEqual(['Product options and checkout fields']);
  service.script[detail(3)] = { id: 3 };
  service.requests.length = 0;
  await Promise.all([prepareOfflineCatalog(grown), prepareOfflineCatalog(grown)]);
  expect([service.sent().filter((sent) => sent.startsWith('GET product/')), await missing()]).toEqual([
    [detail(3)],
    [],
  ]);
});

test('a prepared register stays ready, whatever becomes of the next menu and its start data', async () => {
  const { service, snapshot } = await openPreparedRegister({ script: { [detail(2)]: { id: 2 } } });
  const savedIds = async () => (await offlineBootstrap.load())?.snapshot.initialProducts.map(({ id }) => id);

  // The first page of a register that has just opened, and a menu that nothing was read of yet.
  await offlineBootstrap.save({ ...snapshot, initialProducts: [], initialProductsComplete: false }, 'acme');
  await offlineBootstrap.save(grown, 'acme');
  expect([await savedIds(), await missing()]).toEqual([[1], []]);

  await expect(prepareOfflineCatalog(grown)).rejects.toThrow('1 product option records could not be prepared.');
  expect([await savedIds(), await missing()]).toEqual([[1, 2], []]);
  service.script[detail(3)] = { id: 3 };
  await prepareOfflineCatalog(grown);
  expect([await savedIds(), await missing()]).toEqual([[1, 2, 3], []]);
});

test('a change of cashier ends a preparation as such, and the next cashier’s call prepares afresh', async () => {
  const held = heldReply();
  const { service } = await openPreparedRegister({ script: { [detail(2)]: held.reply, [detail(3)]: { id: 3 } } });
  const ended = expect(prepareOfflineCatalog(grown)).rejects.toMatchObject({ name: 'AbortError' });
  await settle();
  setActiveCashierSession({ cashierId: 8 });
  const next = prepareOfflineCatalog(grown);
  service.script[detail(2)] = { id: 2 };
  await held.release({ id: 2 });
  await Promise.all([ended, next]);
  expect((await offlineBootstrap.load())?.snapshot.initialProducts).toHaveLength(3);
});

test('a slow preparation leaves a newer catalog in place', async () => {
  const held = heldReply();
  await openPreparedRegister({ script: { [detail(2)]: held.reply, [detail(3)]: { id: 3 } } });
  const slow = prepareOfflineCatalog(grown);
  await settle();
  await prepareOfflineCatalog(snapshotForTest({ productIds: [3] }));
  await held.release({ id: 2 });
  await slow;
  expect((await offlineBootstrap.load())?.snapshot.initialProducts).toMatchObject([{ id: 3 }]);
  expect(await missing()).toEqual([]);
});

test('a catalog whose checkout fields could not be fetched is not prepared', async () => {
  const { service } = await openPreparedRegister();
  await offlineBootstrap.clear();
  sharedRequestCoordinator.invalidateAll();
  Object.assign(service.script, {
    [detail(2)]: { id: 2 },
    [`GET ${Endpoint.CHECKOUT_FORM_BY_ORDER_TYPE(1)}`]: failure(403, 'No forms.'),
  });
  await expect(prepareOfflineCatalog(snapshotForTest({ productIds: [1, 2] }))).rejects.toThrow('No forms.');
  expect(await missing()).toEqual(['Product options and checkout fields']);
});

test('a refreshed menu is read again although it is the same, and serves meanwhile', async () => {
  const { service, snapshot } = await openPreparedRegister();
  const held = heldReply();
  service.script[detail(1)] = held.reply;
  const name = async () => (await catalogSyncService.getCachedProductDetail(3, 1, 1))?.name;
  await catalogSyncService.invalidateProductDetails(3, 1);
  const preparation = prepareOfflineCatalog(snapshot);
  await settle();
  expect([await missing(), await name()]).toEqual([[], undefined]);
  await held.release({ id: 1, name: 'Renamed' });
  await preparation;
  expect(await name()).toBe('Renamed');
});

test('a card policy that is refused or is another store’s leaves the last one, and never fails the catalog', async () => {
  const { service, snapshot } = await openPreparedRegister();
  const policy = `GET ${Endpoint.PAYMENT_FEE_OFFLINE_POLICY(3, 'USD')}`;
  sharedRequestCoordinator.invalidateAll();
  service.script[policy] = failure(403);
  await prepareOfflineCatalog(snapshot);
  service.script[policy] = { offlineEnabled: true, storeId: 4 };
  await expect(prepareOfflineCardPolicy(snapshot)).rejects.toThrow('not bound to this store');
  expect(await preparedCardPolicy(getActiveOfflineRuntimeScope())).toMatchObject({
    locationId: 'tml_1',
    policy: { policySnapshotId: 'p1' },
  });

  service.requests.length = 0;
  await prepareOfflineCardPolicy(snapshotForTest({ businessType: 'CANNABIS' }));
  expect(service.sent()).toEqual([]);
});
