import { failure, scriptAppService } from '@brivel/api/testing';
import { connectivityStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import type { BootstrapSnapshot } from '@brivel/records';
import fc from 'fast-check';
import { expect, test, vi } from 'vitest';
import { catalogEditRepository as edits } from '../editing';
import { catalogRepository as catalog } from '../reading';
import { buildBootstrapSnapshot, mapProducts } from '../start-data';
import { catalogSyncService as keeper, changedProducts, onCatalogUpdated, onProductsEdited, savedStartData } from '.';

const IDS = [1, 2, 3];

/** A service whose replies take their time, and a register that follows the keeper as the real one does. */
async function openStore(delays: readonly number[]) {
  resetCoreState();
  await signInForTest();
  const products = IDS.map((id) => ({ id, name: `Dish ${id}`, basePrice: 10, active: true }));
  const copies = () => products.map((product) => ({ ...product }));
  const find = (id: number) => products.find((product) => product.id === id) ?? fail();
  const isRefused = { current: false };
  const service = scriptAppService({
    'GET category/getAll/8': [{ id: 6 }],
    'GET product/50/0?search=&menuId=8': copies,
    ...Object.fromEntries(
      IDS.flatMap((id) => [
        [`GET product/${id}`, () => ({ ...find(id) })],
        [`GET product/${id}/pos-detail`, () => (isRefused.current ? failure(403) : { ...find(id) })],
        [`PUT product/update/${id}`, ({ body }: { body: unknown }) => void Object.assign(find(id), body)],
        ...[true, false].map((active) => [
          `PATCH product/${id}/status/${active}`,
          () => void Object.assign(find(id), { active }),
        ]),
      ]),
    ),
  });
  const answer = testDevice.fetch;
  let sent = 0;
  testDevice.fetch = async (...request) => {
    const delay = delays[sent++ % delays.length] ?? 0;
    // Read now, and on its way for a while.
    const reply = answer(...request);
    await new Promise((resolve) => setTimeout(resolve, delay));
    return reply;
  };

  let snapshot: BootstrapSnapshot = {
    ...buildBootstrapSnapshot({
      selectedStore: { id: 3, menuId: 8 },
      paymentCapabilities: [],
      categories: [{ id: 6 }],
      products: copies(),
    }),
    initialProductsComplete: true,
  };
  const prepare = () => keeper.prepare(snapshot).catch(() => undefined);
  const stops = [
    onCatalogUpdated((event) => {
      snapshot = { ...snapshot, initialProducts: mapProducts(event.products) };
      void prepare();
    }),
    onProductsEdited(({ changes }) => {
      snapshot = { ...snapshot, initialProducts: [...changedProducts(snapshot.initialProducts, changes)] };
    }),
  ];
  return {
    service,
    find,
    isRefused,
    prepare,
    shown: () => snapshot.initialProducts,
    close: () => stops.forEach((stop) => stop()),
  };
}

const fail = (): never => {
  throw new Error('No such product.');
};

type Opened = Awaited<ReturnType<typeof openStore>>;

const STEPS = {
  price: (_: Opened, id: number, price: number) => edits.updateProductBasePrice(3, 8, id, price),
  off: (_: Opened, id: number) => edits.updateProductActive(3, 8, id, false),
  on: (_: Opened, id: number) => edits.updateProductActive(3, 8, id, true),
  pass: () => keeper.syncCatalog(3, 8),
  tap: (_: Opened, id: number) => catalog.getProductById(id, 8).catch(() => null),
  refuse: ({ isRefused }: Opened) => void (isRefused.current = !isRefused.current),
} satisfies Record<string, (opened: Opened, id: number, price: number) => unknown>;

test('however replies and edits cross, an edit stays on the shelf, and the register stays ready to sell it offline', async () => {
  const step = fc.tuple(
    fc.constantFrom(...Object.values(STEPS)),
    fc.constantFrom(...IDS),
    fc.integer({ min: 11, max: 20 }),
    fc.constantFrom(0, 0, 40, 400, 6000),
  );
  const holds = fc.asyncProperty(
    fc.array(step, { minLength: 3, maxLength: 14 }),
    fc.array(fc.constantFrom(0, 30, 300, 2000), { minLength: 1, maxLength: 6 }),
    async (steps, delays) => {
      vi.useFakeTimers();
      const opened = await openStore(delays);
      const { find, shown, prepare, isRefused } = opened;
      try {
        void prepare();
        await vi.advanceTimersByTimeAsync(60_000);
        expect((await savedStartData.loadWithReadiness())?.isPrepared).toBe(true);

        for (const [run, id, price, pause] of steps) {
          // A person waits for an edit, and for nothing else.
          let isWaiting = run !== STEPS.pass && run !== STEPS.tap;
          void Promise.resolve(run(opened, id, price)).finally(() => (isWaiting = false));
          while (isWaiting) await vi.advanceTimersByTimeAsync(10);
          await vi.advanceTimersByTimeAsync(pause);
          const saved = await savedStartData.loadWithReadiness();
          expect(saved?.isPrepared).toBe(true);
          for (const id of IDS) expect(await keeper.getCachedProductDetail(3, 8, id)).toMatchObject(find(id));
          for (const list of [shown(), saved?.snapshot.initialProducts ?? []]) {
            expect(list.map((product) => [product.id, product.price, product.active])).toEqual(
              IDS.map((each) => [each, find(each).basePrice, find(each).active]),
            );
          }
        }
        isRefused.current = false;
        await vi.advanceTimersByTimeAsync(60_000);
        connectivityStore.setNetworkConnected(false);
        for (const id of IDS) expect(await catalog.getProductById(id, 8)).toMatchObject(find(id));
      } finally {
        opened.close();
        vi.useRealTimers();
      }
    },
  );
  await fc.assert(holds, { numRuns: 60, endOnFailure: true });
}, 60_000);
