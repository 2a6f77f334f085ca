import { cashierApi } from '@brivel/api';
import { catalogSyncService } from '@brivel/catalog';
import { setActiveCashierSession } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { offlineBootstrap, prepareOfflineOperator } from '@brivel/offline';
import { grantForTest } from '@brivel/offline/testing';
import { createRestaurantPos } from '@brivel/register';
import { menuProduct, prepareStore, unlockRegister } from '@brivel/register/testing';
import { mock } from 'node:test';
import type { BenchRow } from './measure';

const PRODUCTS = 10_000;
const PAGE_SIZE = 50;
const REQUEST_MS = 150;
const CHANGE_EVERY_MS = 20_000;
const HOUR_MS = 3_600_000;
const STEP_MS = 50;

const CATALOG_READ = /^GET (product|category|variant-group|addOns|price-tier|checkout-form)\//;
const PASS_PAGE = /^GET product\/50\//;

/** Moves the clock on, and lets everything that has become due run to its next wait. */
async function pass(milliseconds: number): Promise<void> {
  for (let left = milliseconds; left > 0; left -= STEP_MS) {
    mock.timers.tick(STEP_MS);
    await new Promise((resolve) => setImmediate(resolve));
  }
}

function largeMenu() {
  const products = Array.from({ length: PRODUCTS }, (_, index) => ({
    ...menuProduct(index + 1, `Dish ${index + 1}`, 10, 1 + (index % 2)),
    quantity: 500,
    productVariantGroups: [],
    variantMappings: [{ measurements: [{ variantId: 5 }] }],
  }));
  const page = (index: number) => products.slice(index * PAGE_SIZE, (index + 1) * PAGE_SIZE);
  const pages = Array.from({ length: PRODUCTS / PAGE_SIZE + 1 }, (_, index) => [
    `GET product/${PAGE_SIZE}/${index}`,
    () => page(index),
  ]);
  const details = products.map((product) => [`GET product/${product.id}/pos-detail`, () => product]);
  return { products, script: Object.fromEntries([...pages, ...details]) };
}

/** A busy hour of a large store, on a clock of its own. */
export async function rows(): Promise<BenchRow[]> {
  const menu = largeMenu();
  const service = await prepareStore({
    script: {
      ...menu.script,
      'GET variant-group/getAll/7': [{ id: 1, productVariants: [{ id: 5, variantName: 'Large', variantPrice: 4 }] }],
      'POST native-offline-grants': grantForTest({ expiresAt: Date.now() + 24 * HOUR_MS }),
    },
  });
  setActiveCashierSession({ cashierId: 12, stationId: 4, drawerId: 6 });
  unlockRegister();
  await prepareOfflineOperator('123456', { id: 12, firstName: 'Jo', lastName: 'Owner', role: 'OWNER' });

  const answer = testDevice.fetch;
  mock.timers.enable({ apis: ['setTimeout', 'setInterval', 'Date'], now: Date.now() });
  testDevice.fetch = async (...request) => {
    await new Promise((resolve) => setTimeout(resolve, REQUEST_MS));
    return answer(...request);
  };
  const register = createRestaurantPos({
    loginWithTypedPassword: cashierApi.auth.loginWithPassword,
    changeAccount: async () => undefined,
    signOutBlocker: async () => null,
  });
  const close = register.start();
  try {
    let preparation = 0;
    while (!(await offlineBootstrap.isReady())) {
      if (preparation > HOUR_MS) throw new Error((await offlineBootstrap.getReadiness()).missing.join(', '));
      await pass(1000);
      preparation += 1000;
    }

    service.requests.length = 0;
    let unready = 0;
    for (let time = 0; time < HOUR_MS; time += 1000) {
      if (time % CHANGE_EVERY_MS === 0) {
        const changes = time / CHANGE_EVERY_MS;
        const product = menu.products[(changes * 7919) % PRODUCTS];
        if (product && changes % 2 === 0) product.quantity -= 1;
        else if (product) product.basePrice += 1;
      }
      await pass(1000);
      if (!(await offlineBootstrap.isReady())) unready += 1;
    }
    const reads = service.sent().filter((sent) => CATALOG_READ.test(sent) && !PASS_PAGE.test(sent));
    return [
      { name: 'Ready 10,000 products for selling offline, once', value: preparation / 1000, unit: 's' },
      { name: 'Their busy hour: time in which the register was not ready', value: unready, unit: 's', aim: 0 },
      { name: 'Their busy hour: catalog reads besides the pages', value: reads.length, unit: '', aim: 200 },
    ];
  } finally {
    close();
    catalogSyncService.stopAutoSync();
    mock.timers.reset();
    testDevice.reset();
  }
}
