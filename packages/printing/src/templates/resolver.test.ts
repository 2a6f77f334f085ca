import { expect, test, vi } from 'vitest';
import { LABEL_SNAPSHOT, sampleLogo, templateOf } from '../testing/sample-templates';
import { resolvePrintTemplateForScope } from './resolver';
import { PrintTemplateSessionCache } from './session-cache';

const logo = sampleLogo();
const TEMPLATE = templateOf({ ...LABEL_SNAPSHOT, logo: { assetId: logo.id, x: 0, y: 0, width: 16, height: 8 } }, [
  logo,
]);
const SCOPE = { tenant: 'shop', session: 'one', storeId: 1, stationId: 1, kind: 'LABEL' } as const;
const failing = (status: number) => Object.assign(new Error(`HTTP ${status}`), { status });

function start() {
  const cache = new PrintTemplateSessionCache();
  const printing = {
    listSetups: vi.fn(async () => [TEMPLATE.setup, { ...TEMPLATE.setup, stationId: 2 }]),
    resolve: vi.fn(async () => TEMPLATE),
    getAsset: vi.fn(async () => logo),
  };
  return { cache, printing, resolve: () => resolvePrintTemplateForScope(printing, SCOPE, cache) };
}

test('a session cache answers for a service that is down, but not for one that refuses or has moved on', async () => {
  const { printing, resolve } = start();
  expect([await resolve(), await resolve()]).toEqual([TEMPLATE, TEMPLATE]);
  expect(printing.getAsset).toHaveBeenCalledOnce();

  printing.resolve.mockRejectedValueOnce(failing(404)).mockRejectedValue(failing(503));
  await expect(resolve()).rejects.toThrow('HTTP 404');
  expect(await resolve()).toEqual(TEMPLATE);
  printing.listSetups.mockResolvedValue([{ ...TEMPLATE.setup, version: 2 }]);
  await expect(resolve()).rejects.toThrow('Verified printing assets are unavailable offline');
});

test('what was fetched for one sign-in is not kept for the next, and two setups are none', async () => {
  const { cache, printing, resolve } = start();
  const first = resolve();
  cache.bind('shop', 'two');
  await expect(first).rejects.toThrow('Printing session changed');
  expect(cache.get(TEMPLATE.setup.id)).toBeNull();

  printing.listSetups.mockResolvedValue([TEMPLATE.setup, TEMPLATE.setup]);
  await expect(resolve()).rejects.toThrow('Ambiguous printing setup');
});
