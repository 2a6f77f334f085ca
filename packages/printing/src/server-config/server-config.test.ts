import { failure, heldReply, inTurn, scriptAppService } from '@brivel/api/testing';
import { connectivityStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { DEFAULT_KITCHEN_PRINT_COLOR_CONFIG as COLORS, mergeReceiptLayoutV1 } from '@brivel/receipts';
import { beforeEach, expect, test, vi } from 'vitest';
import * as config from '.';

const read = (parameter: string) => `GET configuration/getByParameter/${parameter}`;

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test('typed numbers and lists', () => {
  const days = [' 12 ', 12.9, -3, 400, '', '3 days', Infinity].map((value) => config.parseShelfLifeDays(value));
  expect(days).toEqual([12, 12, 0, 365, 0, 7, 7]);
  expect([0, 51, 2.7, 'x'].map((value) => config.parseCopies(value))).toEqual([1, 50, 2, 1]);
  expect(config.parseIdList(['3', 3.7, -1, 'x', 0.5, 4, '4'])).toEqual([3, 4]);
  expect([config.toggleId([1, 2, 1], 1), config.toggleId([2], 1)]).toEqual([[2], [2, 1]]);
});

test('a field that can’t be read gets its default, and the others stay', async () => {
  const stored = { plain: { labelSize: '2.25 x 4', labelTextSize: 'Large' }, foodPrep: { labelSize: '2.5 x 4' } };
  scriptAppService({
    [read('foodPrepDefaultShelfLifeDays')]: failure(404),
    [read('foodPrepLabelSettingsV1')]: { id: 4, value: JSON.stringify(stored) },
    'GET food-prep-labels/items': [{ itemName: 'house sauce', shelfLifeDays: 2 }],
  });
  const defaults = await config.fetchFoodPrepDefaults();
  expect(defaults).toMatchObject({ shelfLifeRow: null, shelfLifeDays: 7, labelSettingsRow: { id: 4 } });
  expect(defaults.labelSettings).toEqual({
    plain: { labelSize: '2.25 x 4', labelTextSize: 'normal' },
    foodPrep: { labelSize: '2x3', labelTextSize: 'large' },
  });
  expect(config.exactFoodPrepItemMatch(defaults.itemDefaults, ' House   Sauce')?.shelfLifeDays).toBe(2);
});

test('a setting that nobody answers holds a print for seconds, and has the value last read, also after a restart', async () => {
  const held = heldReply();
  const { script } = scriptAppService({ [read('cardPrice')]: { value: 'first' }, [read('tips')]: held.reply });
  await config.getConfigurationByParameter('cardPrice');
  resetCoreState();
  await signInForTest({ token: 'next' });
  script[read('cardPrice')] = held.reply;

  vi.useFakeTimers();
  async function timed(parameter: string) {
    const start = Date.now();
    const reading = config.getConfigurationByParameter(parameter).then((row) => [row?.value, Date.now() - start]);
    await vi.advanceTimersByTimeAsync(20_000);
    return reading;
  }
  expect(await timed('cardPrice')).toEqual(['first', 3000]);
  expect(await timed('tips')).toEqual([undefined, 20_000]);
  connectivityStore.setNetworkConnected(false);
  expect(await timed('cardPrice')).toEqual(['first', 0]);
});

test('a late answer is there for the next print', async () => {
  const held = heldReply();
  scriptAppService({ [read('cardPrice')]: inTurn({ value: 'first' }) });
  await config.getConfigurationByParameter('cardPrice');
  scriptAppService({ [read('cardPrice')]: held.reply });
  vi.useFakeTimers();
  const print = config.getConfigurationByParameter('cardPrice');
  await vi.advanceTimersByTimeAsync(3000);
  expect((await print)?.value).toBe('first');
  await held.release({ value: 'second' });
  connectivityStore.setNetworkConnected(false);
  expect((await config.getConfigurationByParameter('cardPrice'))?.value).toBe('second');
});

test('no business’s setting is kept as another’s, though it signs in while the copy is read', async () => {
  const service = scriptAppService({ [read('cardPrice')]: { value: 'bistro' } });
  const copy = heldReply();
  vi.spyOn(device.storage, 'getItem').mockImplementationOnce(() => copy.reply().then(() => null));
  const reading = config.getConfigurationByParameter('cardPrice');
  await signInForTest({ tenant: 'bistro' });
  await copy.release();
  expect([await reading, service.sent()]).toEqual([null, []]);
});

test('a save updates the row that stands, and says when it fails', async () => {
  const row = { id: 4, storeId: 3, note: 'kept', parameter: 'kitchenPrintColorConfig' };
  const service = scriptAppService({ [read('kitchenPrintColorConfig')]: row, [read('ReceiptLayoutV1')]: failure(404) });
  await config.saveKitchenPrintColorConfig({ enabled: true });
  await config.saveReceiptLayoutConfig(mergeReceiptLayoutV1());
  await config.saveKitchenExclusionsConfig('{"excludedProductIds":["2"],"preserveDualPurposeCopies":"true"}');
  await config.saveTenantFoodPrepShelfLifeDays({ ...row, parameter: '', value: '' }, '400');
  await config.saveFoodPrepItemDefault(' Rice ', '2.5');
  expect(service.requests.filter(({ method }) => method === 'PUT').map(({ body }) => body)).toEqual([
    { ...row, value: JSON.stringify({ ...COLORS, enabled: true }) },
    { parameter: 'ReceiptLayoutV1', value: '{"version":1}' },
    { parameter: 'kitchenPrinterExclusions', value: '{"version":1,"excludedCategoryIds":[],"excludedProductIds":[2]}' },
    { id: 4, storeId: 3, parameter: 'foodPrepDefaultShelfLifeDays', value: '365' },
    { itemName: 'Rice', shelfLifeDays: 2 },
  ]);

  service.script[read('kitchenPrintColorConfig')] = failure(403, 'Not now.');
  await expect(config.saveKitchenPrintColorConfig({ enabled: false })).rejects.toThrow('Not now.');
  service.script['PUT configuration'] = failure(403, 'Managers only.');
  await expect(config.saveTenantFoodPrepLabelSettings(null, '')).rejects.toThrow('Managers only.');
});
