import { Endpoint, sharedRequestCoordinator } from '@brivel/api';
import { failure, heldReply, settle } from '@brivel/api/testing';
import { catalogSyncService } from '@brivel/catalog';
import { connectivityStore, getActiveOfflineRuntimeScope, setActiveCashierSession } from '@brivel/core';
import { device } from '@brivel/device';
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

test('offline the saved menu is read once for all sales, and again after another was saved', async () => {
  const { snapshot } = await openPreparedRegister();
  connectivityStore.setNetworkConnected(false);
  const getItem = vi.spyOn(device.storage, 'getItem');
  const reads = () => getItem.mock.calls.filter(([key]) => key.endsWith('offline_bootstrap')).length;
  expect([await offlineBootstrap.isReady(), await offlineBootstrap.isReady(), reads()]).toEqual([true, true, 1]);
  await offlineBootstrap.save({ ...snapshot, categories: [] }, 'acme');
  expect([await missing(), reads()]).toEqual([['Categories'], 2]);
});

test('a catalog is fetched once for each content, and is not ready while a product is missing', async () => {
  const { service, snapshot } = await openPreparedRegister();
  const fetches = () => service.sent().filter((line) => line === detail(1)).length;
  await prepareOfflineCatalog(snapshot);
  await prepareOfflineCatalog({ ...grown, initialProductsComplete: false });
  expect(fetches()).toBe(0);

  await offlineBootstrap.save(grown, 'acme');
  await expect(prepareOfflineCatalog(grown)).rejects.toThrow('2 product option records could not be prepared.');
  expect(await missing()).toEqual(['Product options and checkout fields']);

  Object.assign(service.script, { [detail(2)]: { id: 2 }, [detail(3)]: { id: 3 } });
  await Promise.all([prepareOfflineCatalog(grown), prepareOfflineCatalog(grown)]);
  expect([fetches(), await missing()]).toEqual([2, []]);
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
  await openPreparedRegister();
  const changed = snapshotForTest({ productIds: [1, 1] });
  await offlineBootstrap.save(changed, 'acme');
  const connected = vi.spyOn(connectivityStore, 'isConnected');
  vi.spyOn(catalogSyncService, 'syncProductDetails').mockImplementationOnce(async () => {
    connected.mockReturnValue(false);
    return { synced: 1, failed: 0 };
  });
  await expect(prepareOfflineCatalog(changed)).rejects.toThrow('The connection was lost.');
  connected.mockRestore();
  expect(await missing()).toEqual(['Product options and checkout fields']);
});

test('details that a menu refresh removed are fetched again, though the catalog is the same', async () => {
  const { snapshot } = await openPreparedRegister();
  await catalogSyncService.invalidateProductDetails(3, 1);
  await prepareOfflineCatalog(snapshot);
  expect(await catalogSyncService.getCachedProductDetail(3, 1, 1)).toMatchObject({ id: 1 });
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
