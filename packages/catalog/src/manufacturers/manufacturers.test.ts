import { failure, scriptAppService } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { expect, test, vi } from 'vitest';
import {
  formatManufacturerName,
  groupProductsByManufacturer,
  type ManufacturerChange,
  manufacturerOptions,
  productManufacturer,
  saveManufacturerChanges,
  validateManufacturerChanges,
} from '.';

const made = (id: number, manufacturer: string) => ({ id, productCannabisModel: { manufacturer } });
const MENU = 'GET product/menu/8/paged?pageSize=2000&pageIndex=0&status=false&skipAvailabilityFilter=true';
const change = (id: string, targetName: string, ...sourceNames: string[]) => ({ id, targetName, sourceNames });

test.each([
  ['  acme \t farms\u00a0 llc ', 'Acme Farms LLC'],
  ['ACME CANNABIS CO.', 'Acme Cannabis Co.'],
  ['acme, Inc.', 'Acme, INC.'],
  ["McCoy o'keeffe (the)", "McCoy O'keeffe (the)"],
  ['élan high--desert/relief', 'Élan High--Desert/Relief'],
  [' ', ''],
])('%j is written %j', (name, written) => expect(formatManufacturerName(name)).toBe(written));

test('one maker under several spellings is one group, and products without one come last', () => {
  const groups = groupProductsByManufacturer(['Beta', '', 'alpha', 'ALPHA '], (name) => name);
  expect(groups.map(({ name, products }) => `${name}: ${products.length}`)).toEqual([
    'Alpha: 2',
    'Beta: 1',
    'Manufacturer not specified: 1',
  ]);
  expect(manufacturerOptions([made(1, 'Old'), { id: 2 }, made(1, 'new')])).toMatchObject([{ name: 'New' }]);
});

test.each<[ManufacturerChange[], string]>([
  [[], 'Add at least one change'],
  [[change('a', 'X', 'x'), change('a', 'Y', 'y')], 'unique identity'],
  [[change('a', 'X', ' ')], 'Select manufacturers'],
  [[change('a', 'X', 'Acme Inc'), change('b', 'Y', 'ACME  inc')], 'already included'],
  [[change('a', 'Y', 'x'), change('b', 'Z', 'y')], 'being changed in another group'],
])('the plan %j is refused', (plan, message) => expect(() => validateManufacturerChanges(plan)).toThrow(message));

test('a save writes fresh records, spares what someone else renamed, goes on after a failure and can retry it', async () => {
  resetCoreState();
  await signInForTest();
  const menu = [
    made(1, 'acme inc.'),
    made(2, 'acme'),
    made(3, 'ACME'),
    made(4, 'Acme'),
    made(5, 'acme'),
    made(6, 'Other'),
  ];
  const service = scriptAppService({
    [MENU]: menu,
    'GET product/1': { id: 1, basePrice: 9, productCannabis: { manufacturer: 'acme inc.', thc: 20 } },
    'GET product/2': made(2, 'Elsewhere'),
    'GET product/3': made(3, 'ACME'),
    'PUT product/update/3': failure(403),
    'GET product/4': made(4, 'Acme'),
    'GET product/5': made(55, 'acme'),
  });
  const plan = [change('a', 'acme', 'Acme Inc.', 'acme')];
  const progress = vi.fn();

  const result = await saveManufacturerChanges(3, 8, plan, progress);
  expect(result).toMatchObject({ updated: 1, skipped: 1, failed: [3, 5] });
  expect(result.products.map(productManufacturer)).toEqual(['Acme', 'Elsewhere', 'ACME', 'Acme', 'acme', 'Other']);
  expect(progress.mock.calls).toEqual([0, 1, 2, 3, 4, 5].map((done) => [done, 5]));
  const renamed = { manufacturer: 'Acme', thc: 20 };
  expect(service.requests.filter(({ method }) => method === 'PUT').map(({ body }) => body)).toEqual([
    { id: 1, basePrice: 9, productCannabisModel: renamed, productCannabis: renamed },
    made(3, 'Acme'),
  ]);

  service.script['PUT product/update/3'] = undefined;
  expect(await saveManufacturerChanges(3, 8, plan, undefined, [3])).toMatchObject({
    updated: 1,
    skipped: 0,
    failed: [],
  });
});

test('a menu that can not be read is no menu without products', async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService({ [MENU]: { message: 'Busy' } });
  await expect(saveManufacturerChanges(3, 8, [change('a', 'Apex', 'acme')])).rejects.toThrow('could not be loaded');
});

test("a save that outlasts its sign-in leaves the next business's products alone", async () => {
  resetCoreState();
  await signInForTest();
  const service = scriptAppService({
    [MENU]: [made(1, 'acme'), made(2, 'acme')],
    'GET product/1': async () => (await signInForTest({ tenant: 'other' }), made(1, 'acme')),
    'GET product/2': made(2, 'acme'),
  });
  const result = await saveManufacturerChanges(3, 8, [change('a', 'Apex', 'acme')]);
  expect(result).toMatchObject({ updated: 0, failed: [1, 2] });
  expect(service.requests.filter(({ method }) => method === 'PUT')).toEqual([]);
});
