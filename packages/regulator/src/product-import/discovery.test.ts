/*
 * Drives discoveries from the call through the scripted server to the published review, and checks
 * how they share a run, rest, fail, give way and wait for an import. Tests take fresh imports from
 * `setUp`, may hold a reply back to act in the middle of a request, and judge by the review and
 * the number of requests. The last test checks the row rules alone.
 */
import { failure, heldReply, type Script, settle } from '@brivel/api/testing';
import { authStore } from '@brivel/core';
import { signInForTest } from '@brivel/core/testing';
import { toastMessage } from '@brivel/ui/messages';
import { expect, test, vi } from 'vitest';
import { mobileRldImportName, rldProductsAwaitingImport } from '.';
import { clearMobileDailyRldMemory, clearMobileRldCatalog } from '../live-catalog';
import { CAPABILITIES, HOUR, INVENTORY, JAR, openDispensary } from '../live-catalog/testing/dispensary';
import { createRldImports } from './rld-imports';
import { pendingRecord, pendingRows, selectionOf } from './testing/rows';

const SYNC = 'POST cannabis-compliance/admin/stores/3/rld/inventory-sync';
const SETUP = 'POST cannabis-compliance/admin/stores/3/rld/inventory-setup';
// The catalog shows product 1 already; product 2 shows once its record is in the inventory.
const FOUND = { categoryId: 4, pendingSetup: [pendingRecord(70), pendingRecord(71)] };

/**
 * The catalog's memory outlives a test and must be cleared, while rest times and the current menu
 * start anew with the imports made here. The test's own script is spread last and wins.
 */
async function setUp(script: Script = {}) {
  clearMobileRldCatalog();
  clearMobileDailyRldMemory();
  const service = await openDispensary({ [CAPABILITIES]: { activeProvider: 'DAV2I' }, [SYNC]: FOUND, ...script });
  const imports = createRldImports();
  const review = () => imports.mobileRldReviewStore.getState().review;
  const importAll = () => imports.startMobileRldImport(review()?.rows.map((row) => selectionOf(row)) ?? []);
  return { ...imports, service, review, importAll, discover: imports.discoverMobileRldImports };
}

test('new records open the workspace, callers share one discovery, and automatic ones rest for three hours', async () => {
  const warn = vi.spyOn(toastMessage, 'warningToastWith10Seconds');
  const { service, discover, review } = await setUp({ [SYNC]: { ...FOUND, deactivatedCount: 2 } });
  // The second caller joins the first one's run, so one sync, one inventory load and one warning
  // serve both.
  await Promise.all([discover(3, 1), discover(3, 1, false, true)]);
  expect(review()).toMatchObject({ open: true, categoryId: 4, rows: [{ inventoryId: 71 }] });
  expect([service.count(SYNC), service.count(INVENTORY), warn.mock.calls.length]).toEqual([1, 1, 1]);

  // One millisecond short of three hours the automatic call still rests. At exactly three hours it
  // runs, and the waiting call after it ignores the rest, which makes three syncs.
  service.pass(3 * HOUR - 1);
  await discover(3, 1);
  expect(service.count(SYNC)).toBe(1);
  service.pass(1);
  await discover(3, 1);
  await discover(3, 1, false, true);
  expect(service.count(SYNC)).toBe(3);
});

// Four calls make four syncs although the clock stands still, since a failed run leaves no success
// time.
test('a failure is reported, reaches only who waits or looks, and starts no rest', async () => {
  const { service, discover, review } = await setUp({ [SYNC]: failure(400, 'Regulator is down.') });
  await discover(3, 1);
  expect(review()).toBeNull();
  await expect(discover(3, 1, false, true)).rejects.toThrow('Regulator is down.');
  await discover(3, 1, true);
  expect(review()).toMatchObject({ open: true, loading: false, error: 'Regulator is down.' });
  await discover(3, 1);
  await settle();
  expect([service.count(SYNC), service.reports().length > 0]).toEqual([4, true]);
});

// The first store fails for its lower-case name, the second for its mode.
test.each([{ activeProvider: 'rld' }, { activeProvider: 'RLD', rldMode: 'DISABLED' }])(
  'a store with %j is not synced',
  async (capabilities) => {
    const { service, discover, review } = await setUp({ [CAPABILITIES]: capabilities });
    await discover(3, 1, true);
    expect([review()?.error, service.count(SYNC)]).toEqual(['Connect RLD before importing inventory.', 0]);
  },
);

test('a workspace closed during the discovery stays closed', async () => {
  const sync = heldReply();
  const { discover, review, setMobileRldReviewOpen } = await setUp({ [SYNC]: sync.reply });
  const ended = discover(3, 1, true);
  await settle();
  expect(review()).toMatchObject({ open: true, loading: true });
  // Closing while the reply is held back must win over the new rows, which would otherwise open
  // the workspace. They are still published.
  setMobileRldReviewOpen(false);
  await sync.release(FOUND);
  await ended;
  expect(review()).toMatchObject({ open: false, loading: false, rows: [{ inventoryId: 71 }] });
});

// Both held calls wait, yet neither rejects, because a run that is no longer wanted ends quietly.
test('a discovery that outlives its sign-in or its menu publishes and reports nothing', async () => {
  const sync = heldReply();
  const { service, discover, review, getMobileRldImportScope } = await setUp({ [SYNC]: sync.reply });
  const scope = getMobileRldImportScope();
  const ofSignIn = discover(3, 1, false, true);
  await settle();
  await authStore.clearAuth();
  await signInForTest();
  expect(getMobileRldImportScope()).not.toBe(scope);
  await sync.release(FOUND);
  await ofSignIn;

  const ofMenu = discover(3, 1, true, true);
  await settle();
  // Asking for another menu empties the review at once, and the late reply for store 3 must not
  // bring it back.
  await discover(4, 2);
  await sync.release(FOUND);
  await ofMenu;
  expect([review(), service.reports()]).toEqual([null, []]);
});

test('an import holds discoveries back, and succeeds only once its products show in the catalog', async () => {
  const setup = heldReply();
  const { service, discover, review, importAll, mobileRldProductImporter } = await setUp({ [SETUP]: setup.reply });
  await discover(3, 1);
  expect([importAll(), review()?.open]).toEqual([true, false]);
  // Without `wait` this returns at once, while the next call stays pending until the import is
  // idle.
  await discover(3, 1, true);
  const waiting = discover(3, 1, false, true);
  await settle();
  expect(service.count(SYNC)).toBe(1);
  expect(service.requests.at(-1)?.body).toEqual({
    menuId: 1,
    inventoryId: 71,
    categoryId: 4,
    productName: 'Jar 71',
    active: true,
    acceptWithoutPrice: true,
    stockRoom: 'SALES',
  });

  // The second sync is the import's own refresh, the third the discovery that waited. Record 71 is
  // not in the catalog yet, but the importer owns it, so no row is offered again.
  await setup.release({});
  await waiting;
  expect(mobileRldProductImporter.getSnapshot()?.message).toMatch(/still missing from Sales Floor: Jar 71\./);
  expect([service.count(SYNC), review()?.rows]).toEqual([3, []]);

  // Now product 2 can show. The retry finds record 71 set up and only refreshes, so the setup
  // count stays at 1.
  service.script[INVENTORY] = { inventory: [JAR, { ...JAR, inventoryId: 71 }] };
  mobileRldProductImporter.retry();
  await mobileRldProductImporter.whenIdle();
  expect([mobileRldProductImporter.getSnapshot()?.phase, service.count(SETUP)]).toEqual(['complete', 1]);
});

// Record 70 drops out because product 1 is in the set, and 72 because it is READY. Record 73 is
// READY too, but has no product id and so still awaits. Without a set only 73 and 74 remain.
test('which records await an import, and under what name', () => {
  const rows = pendingRows(
    pendingRecord(70),
    pendingRecord(71, { productName: 'bulk', strainName: 'blue dream' }),
    pendingRecord(72, { setupStatus: 'READY' }),
    pendingRecord(73, { setupStatus: 'READY', productId: null, productName: ' ', strainName: ' Haze ' }),
    pendingRecord(74, { productId: 0, productName: null }),
  );
  expect(rldProductsAwaitingImport(rows, new Set([1])).map(mobileRldImportName)).toEqual([
    'Blue Dream Bulk Flower',
    'Haze',
    'RLD product 74',
  ]);
  expect(rldProductsAwaitingImport(rows)).toHaveLength(2);
});
