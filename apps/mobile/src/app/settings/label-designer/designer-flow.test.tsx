import { failure, scriptAppService } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { formatFoodPrepPreview, labelPrintService } from '@brivel/printing';
import { beforeEach, expect, test, vi } from 'vitest';
import { createDesignerFlow } from './designer-flow';
import { zplPreview } from './designer-state';

beforeEach(resetCoreState);

async function openDesigner() {
  await signInForTest();
  scriptAppService({
    'GET food-prep-labels/items': [
      { itemName: 'House Sauce', shelfLifeDays: 3 },
      { itemName: 'Rice', shelfLifeDays: 1 },
    ],
  });
  const flow = createDesignerFlow();
  await flow.load();
  return flow;
}

test('an item takes its saved shelf life when it is named, and keeps what is typed after that', async () => {
  const flow = await openDesigner();
  expect(flow.getState()).toMatchObject({ isLoading: false, error: null, itemDays: 3 });
  flow.edit({ itemName: '  rICE ' });
  expect(flow.getState().itemDays).toBe(1);
  flow.typeItemDays('400');
  flow.edit({ employeeName: 'Jo' });
  expect(flow.getState().itemDays).toBe(365);
});

test('a food label bears the time of its printing', async () => {
  const flow = await openDesigner();
  const print = vi.spyOn(labelPrintService, 'printRestaurantFoodPrepLabel').mockResolvedValue({ ok: true });
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 30, 9) });
  flow.edit({ mode: 'foodPrep' });
  await flow.printTest();
  const [printed] = print.mock.calls[0] ?? [];
  expect(printed && formatFoodPrepPreview(printed)).toMatch(/Prepared Date: 01\/30\/27[^]*Use By Date: 02\/02\/27/);
});

test('defaults that only stand in for unread settings are never saved over them', async () => {
  await signInForTest();
  const service = scriptAppService({
    'GET configuration/getByParameter/foodPrepDefaultShelfLifeDays': failure(403, 'Not now.'),
  });
  const flow = createDesignerFlow();
  await flow.load();
  expect(flow.getState()).toMatchObject({ isLoading: false, error: 'Not now.' });
  await flow.saveTenantDefaults();
  expect(flow.getState().error).toMatch(/Refresh before you save/);
  expect(service.requests.filter(({ method }) => method === 'PUT')).toEqual([]);
});

test('a refresh brings what another station has saved since, so that the next save keeps it', async () => {
  await signInForTest();
  const days = 'GET configuration/getByParameter/foodPrepDefaultShelfLifeDays';
  const { script } = scriptAppService({ [days]: { id: 4, value: '3' } });
  const flow = createDesignerFlow();
  await flow.load();
  script[days] = { id: 4, value: '5' };
  await flow.load();
  expect(flow.getState().shelfLifeDays).toBe(5);
});

test('a text that is too long is told in the preview, and a refused print in an alert', async () => {
  const flow = await openDesigner();
  flow.edit({ plainText: 'word '.repeat(2000), plainCopies: '75' });
  expect(zplPreview(flow.getState()).refusal).toMatch(/does not fit/);

  const print = vi.spyOn(labelPrintService, 'printPlainTextLabel').mockResolvedValue({ ok: false });
  await flow.printTest();
  expect(print).toHaveBeenCalledWith(expect.any(String), 50, '2x3', 'normal');
  expect(testDevice.dialogs).toMatchObject([{ title: 'Print failed', message: 'Label print failed.' }]);
});
