import { failure, heldReply, settle } from '@brivel/api/testing';
import { signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { expect, test, vi } from 'vitest';
import { createDailyInventory, type DailyInventory } from './daily-inventory';
import { GELATO, HOUR, INVENTORY, JAR, LIVE, openDispensary } from './testing/dispensary';

const context = { menuId: 1, capabilities: LIVE, tenantName: 'acme' };
const SCOPE = 'brivel:rld-pos-inventory:v2:["acme",3,1,"PRODUCTION",null,null,null,12]';
const POINTER = 'brivel:rld-pos-active:v2:["acme",3]';

const sellOne = (daily: DailyInventory) => daily.recordMobileRldSale(3, [GELATO], [{ productId: 1, quantity: 1 }]);
const left = async (daily: DailyInventory, id = 1) =>
  (await daily.applyMobileLocalRldStock(3, [{ id, quantity: 9 }]))[0]?.quantity;

test.each([
  ['two hours later it is read from the device', 2 * HOUR, false],
  ['three hours later it is fetched again', 3 * HOUR, true],
  ['with the clock set back it is fetched again', -2 * HOUR, true],
])('after a restart %s', async (_, later, due) => {
  const shop = await openDispensary();
  await createDailyInventory().fetchDailyMobileRldInventory(3, context);
  shop.pass(later);
  const restarted = createDailyInventory();
  expect(await restarted.shouldRefreshMobileRldInventory(3)).toBe(due);
  expect(await restarted.fetchDailyMobileRldInventory(3, context)).toEqual([JAR]);
  expect(shop.count(INVENTORY)).toBe(due ? 2 : 1);
});

test('a failed fetch answers with the stored list, unless there is none or the fetch was forced', async () => {
  const shop = await openDispensary({ [INVENTORY]: {} });
  const daily = createDailyInventory();
  const tag = { rldSyncStage: 'inventory-retrieval', requestMethod: 'GET', requestPath: INVENTORY.slice(4) };
  await expect(daily.fetchDailyMobileRldInventory(3, context)).rejects.toMatchObject({
    message: 'Inventory response is missing inventory.',
    ...tag,
  });
  await daily.cacheMobileRldInventory(3, context, [JAR], 0);
  shop.pass(50 * HOUR);
  shop.script[INVENTORY] = failure(422, 'Down');
  expect(await daily.fetchDailyMobileRldInventory(3, context)).toEqual([JAR]);
  await expect(daily.fetchDailyMobileRldInventory(3, context, { force: true })).rejects.toMatchObject(tag);
});

test('a list stored during a fetch outlives that fetch’s older reply', async () => {
  const held = heldReply();
  await openDispensary({ [INVENTORY]: held.reply });
  const daily = createDailyInventory();
  const fetching = daily.fetchDailyMobileRldInventory(3, context);
  await settle();
  await daily.cacheMobileRldInventory(3, context, [JAR], 0);
  await held.release({ inventory: [] });
  expect(await fetching).toEqual([JAR]);
  expect(await createDailyInventory().fetchDailyMobileRldInventory(3, context)).toEqual([JAR]);
});

test('a change of tenant fails the fetch, also with a stored list', async () => {
  const held = heldReply();
  const shop = await openDispensary({ [INVENTORY]: held.reply });
  const daily = createDailyInventory();
  await daily.cacheMobileRldInventory(3, context, [JAR], 0);
  shop.pass(4 * HOUR);
  const failed = daily.fetchDailyMobileRldInventory(3, context).catch((error: unknown) => error);
  await settle();
  await signInForTest({ tenant: 'other' });
  await held.release({ inventory: [] });
  expect(await failed).toEqual(new Error('Workspace changed while loading inventory.'));
});

test('a sale survives a restart, and ends with the first list whose retrieval began after it', async () => {
  const shop = await openDispensary();
  const daily = createDailyInventory();
  await sellOne(daily);
  expect(await left(daily)).toBe(9);
  expect(await daily.shouldRefreshMobileRldInventory(3)).toBe(false);

  await daily.activateMobileRldInventoryScope(3, context);
  const before = device.clock.now();
  shop.pass(1000);
  await sellOne(daily);
  await daily.cacheMobileRldInventory(3, context, [JAR], before);
  expect(await left(createDailyInventory())).toBe(4);

  shop.pass(1000);
  await daily.fetchDailyMobileRldInventory(3, context, { force: true });
  expect(await left(createDailyInventory())).toBe(9);
});

test('the older format’s local stock is carried over once, under the entry’s own', async () => {
  await openDispensary();
  const stock = (quantity: number) => ({ quantity, updatedAt: 1 });
  const older = { expiresAt: 1, inventory: [], localStock: { 1: stock(2), 2: stock(3) } };
  testDevice.stored.set('brivel:rld-daily:v1:acme:3', JSON.stringify(older));
  testDevice.stored.set(SCOPE, JSON.stringify({ expiresAt: 0, localStock: { 1: stock(4) } }));
  const daily = createDailyInventory();
  expect(await daily.shouldRefreshMobileRldInventory(3)).toBe(true);

  await daily.activateMobileRldInventoryScope(3, context);
  expect([await left(daily, 1), await left(daily, 2)]).toEqual([4, 3]);
  const restarted = createDailyInventory();
  await restarted.activateMobileRldInventoryScope(3, { ...context, menuId: 2 });
  expect(await left(restarted, 2)).toBe(9);
});

test('a preparation that finishes late doesn’t move the active pointer back', async () => {
  await openDispensary();
  const daily = createDailyInventory();
  await daily.activateMobileRldInventoryScope(3, context);
  let finishRead = (_: null) => {};
  vi.spyOn(device.storage, 'getItem').mockReturnValueOnce(new Promise((resolve) => (finishRead = resolve)));
  const late = daily.activateMobileRldInventoryScope(3, { ...context, menuId: 2 });
  await daily.activateMobileRldInventoryScope(3, context);
  finishRead(null);
  await late;
  expect(testDevice.stored.get(POINTER)).toBe(JSON.stringify(SCOPE));
});

test('with unreadable entries and a full disk the register goes on from memory', async () => {
  await openDispensary();
  testDevice.stored.set(SCOPE, '{"expiresAt":');
  vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('Disk full'));
  const daily = createDailyInventory();
  expect(await daily.fetchDailyMobileRldInventory(3, context)).toEqual([JAR]);
  await sellOne(daily);
  expect(await left(daily)).toBe(4);
});
