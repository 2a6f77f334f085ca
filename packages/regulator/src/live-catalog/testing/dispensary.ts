/*
 * Sets up a signed-in cannabis store whose server replies are scripted, so that tests can run the
 * app's own client. The request strings are both the keys of the script and what `count` compares
 * with the requests sent. A test opens the store, calls the code under test, then moves the clock
 * or reads counts and reports.
 */
import { scriptAppService, type Script } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { onTestFinished, vi } from 'vitest';

export const CAPABILITIES = 'GET cannabis-compliance/stores/3/capabilities';
export const INVENTORY = 'GET cannabis-compliance/inventory?storeId=3&roomType=retail';
export const CATALOG = 'GET product/menu/1/pos-catalog?slimCategories=true&storeId=3';
export const REFRESHED_CATALOG = 'GET product/menu/1/pos-catalog?slimCategories=true&refresh=true&storeId=3';
export const REPORT = 'POST printer/failure-report';

export const HOUR = 3_600_000;
/**
 * The spaces and lower case fail the exact name check for imports, so the discovery tests script
 * another provider.
 */
export const LIVE = { activeProvider: ' dav2i ', rldMode: 'PRODUCTION', rldLocationId: 12 };
export const JAR = { inventoryId: 70, availableQuantity: 5 };
export const GELATO = { id: 1, productCannabisModel: { rldInventoryId: 70, rldAvailableQuantity: 5 } };
export const UNLISTED = { id: 2, productCannabisModel: { rldInventoryId: 71 } };
export const LIGHTER = { id: 3 };
export const MENU = { products: [GELATO, UNLISTED, LIGHTER], categories: [{ id: 4 }] };

/** A live store 3 of the tenant "acme" behind the app's own client, under a clock that the test moves. */
export async function openDispensary(script: Script = {}) {
  // Far from 0, so that a missing success time, read as 0, lies 100 hours back and does not count
  // as recent.
  let now = 100 * HOUR;
  const clock = vi.spyOn(device.clock, 'now').mockImplementation(() => now);
  onTestFinished(() => clock.mockRestore());
  resetCoreState();
  await signInForTest({ businessType: 'cannabis' });
  const service = scriptAppService({
    [CAPABILITIES]: LIVE,
    [INVENTORY]: { inventory: [JAR] },
    [CATALOG]: MENU,
    [REFRESHED_CATALOG]: MENU,
    ...script,
  });
  return {
    ...service,
    count: (request: string) => service.sent().filter((sent) => sent === request).length,
    reports: () => service.requests.filter(({ path }) => REPORT.endsWith(path)).map(({ body }) => body),
    pass: (ms: number) => void (now += ms),
  };
}
