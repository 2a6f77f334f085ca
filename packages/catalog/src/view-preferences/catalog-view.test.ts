/*
 * Runs the catalog view flow against a fake settings service, with timers and the device clock
 * faked so that waits of seconds pass at once. Tests open flows through `open`, move time with
 * `pass` and read the state through `shown`. Flows given the same service object share what was
 * read, because the memo is keyed by that object; a new service therefore starts with nothing in
 * memory.
 */
import { ApiHttpError } from '@brivel/api';
import { device } from '@brivel/device';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type CatalogViewApi, type CatalogViewer, createCatalogViewFlow } from '.';

/**
 * Advancing by 0 still runs the timers that are due and lets the promises behind them settle,
 * enough for a service with no delay.
 */
const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds);

function settingsService(values: Record<string, string> = {}) {
  // Each read takes `delayMs` from this object when it is called, so a test can slow the service
  // down halfway.
  const service = {
    delayMs: 0,
    fetchConfigurationByParameter: vi.fn<CatalogViewApi['fetchConfigurationByParameter']>(async (parameter) => {
      const value = values[parameter];
      await new Promise((resolve) => setTimeout(resolve, service.delayMs));
      // A 404 is how `fetchViewSettings` recognises a parameter that was never set; another error
      // would fail the whole read.
      if (value === undefined) throw new ApiHttpError({ method: 'GET', path: parameter, status: 404 });
      return { id: 20, value };
    }),
    updateConfiguration: vi.fn<CatalogViewApi['updateConfiguration']>(async () => 31),
  };
  return service;
}

function open(api: CatalogViewApi, viewer: Partial<CatalogViewer> = {}) {
  const flow = createCatalogViewFlow({ api, tenant: 'acme', employeeId: 7, ...viewer });
  return { shown: flow.getState, close: flow.start() };
}

beforeEach(() => {
  vi.useFakeTimers();
  // `Date.now` is faked too, so the device clock moves together with `pass`.
  vi.spyOn(device.clock, 'now').mockImplementation(() => Date.now());
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const LIST = { cannabisCatalogView: 'list' };
const MINE = 'cannabisCatalogView.employee.7';

// An employee's `compact` wins over the tenant's `list`, while `inherit` is no view mode and so
// falls through to `list`.
test.each<[Record<string, string>, object]>([
  [{}, { view: 'cards', preference: 'inherit', alphabetical: false, cardNavigation: 'top' }],
  [
    { ...LIST, [MINE]: 'compact' },
    { view: 'compact', tenantView: 'list', preference: 'compact' },
  ],
  [
    { ...LIST, [MINE]: 'inherit' },
    { view: 'list', preference: 'inherit' },
  ],
  [
    { cannabisCatalogAlphabetical: 'true', cannabisCardCategoryNavigation: 'sidebar' },
    { alphabetical: true, cardNavigation: 'sidebar' },
  ],
])('the settings %j', async (values, view) => {
  const { shown } = open(settingsService(values));
  await pass();
  expect(shown()).toMatchObject({ ...view, ready: true, settled: true, error: null });
});

test('a store that is no dispensary waits for nothing', () => {
  const api = settingsService(LIST);
  expect(open(api, { enabled: false }).shown()).toMatchObject({ view: 'cards', ready: false, settled: true });
  expect(api.fetchConfigurationByParameter).not.toHaveBeenCalled();
});

test('a slow service holds the catalog back for ten seconds, and nothing is saved before it has answered', async () => {
  const api = Object.assign(settingsService(LIST), { delayMs: 15_000 });
  const { shown } = open(api);
  // The catalog still waits at 9,999 ms, goes on without an answer at 10,000 ms, and gets the
  // answer at 15,000 ms.
  await pass(9999);
  expect(shown().settled).toBe(false);
  await pass(1);
  await shown().saveAlphabetical(true);
  expect(shown()).toMatchObject({ settled: true, ready: false });
  await pass(5000);
  expect([shown().view, api.updateConfiguration.mock.calls]).toEqual(['list', []]);
});

test('what was read shows at once, is read again after a minute, and outlasts a read that fails', async () => {
  const api = settingsService(LIST);
  open(api);
  await pass(59_000);
  open(api);
  // Four calls are the four parameters of the first open; the second, at 59 seconds, added none.
  expect(api.fetchConfigurationByParameter).toHaveBeenCalledTimes(4);

  await pass(1000);
  api.fetchConfigurationByParameter.mockRejectedValue(new Error('No connection.'));
  const { shown } = open(api);
  expect(shown().view).toBe('list');
  await pass();
  expect(shown()).toMatchObject({ view: 'list', error: 'No connection.' });
});

test('a save outranks a read that began before it, runs alone, and makes other employees read again', async () => {
  const api = settingsService(LIST);
  open(api);
  await pass(60_000);
  open(api, { employeeId: 8 });
  await pass();
  // The read of the next flow now ends 100 ms after it began, so the save below starts while it is
  // under way.
  api.delayMs = 100;
  const { shown } = open(api);

  // Only the first of two simultaneous saves goes through: `alphabetical` stays false and the
  // service never sees its parameter.
  await Promise.all([shown().save('employee', 'compact'), shown().saveAlphabetical(true)]);
  await pass(100);
  expect(shown()).toMatchObject({ view: 'compact', alphabetical: false, saving: false });
  // Employee 8 was read a moment ago, so not being ready shows that the save dropped the shared
  // settings.
  expect(open(api, { employeeId: 8 }).shown().ready).toBe(false);

  api.updateConfiguration.mockRejectedValue(undefined);
  await shown().save('employee', 'cards');
  expect(shown()).toMatchObject({ view: 'compact', error: 'Could not save catalog view.', saving: false });
  // The second update carries id 31, which the first one returned, so it addresses the same
  // record.
  expect(api.updateConfiguration.mock.calls).toEqual([
    [{ parameter: MINE, value: 'compact', storeId: null }],
    [{ id: 31, parameter: MINE, value: 'cards', storeId: null }],
  ]);
});

test('the stored copy shows after a restart, for the same sign-in and employee only', async () => {
  const entries = new Map<string, string>();
  const storage = {
    getItem: (key: string) => entries.get(key),
    setItem: (key: string, text: string) => entries.set(key, text),
  };
  open(settingsService(LIST), { storage, loginScope: 'a' });
  await pass();

  // A new service object has no memo, so whatever shows before time passes comes from `storage`.
  const afterRestart = (viewer: Partial<CatalogViewer>) =>
    open(settingsService(), { storage, loginScope: 'a', ...viewer }).shown;
  const same = afterRestart({});
  expect([same().view, afterRestart({ loginScope: 'b' })().ready, afterRestart({ employeeId: 8 })().ready]).toEqual([
    'list',
    false,
    false,
  ]);
  await pass();
  // Once the service answers that nothing is set, its answer replaces the stored `list`.
  expect(same().view).toBe('cards');
});
