import { afterEach, describe, expect, test, vi } from 'vitest';
import { failure, type Script, scriptedService } from '../../testing';
import { createSettingsDomain } from './settings';

function setUp(script: Script = {}) {
  const service = scriptedService(script);
  return { service, settings: createSettingsDomain(service.client) };
}

afterEach(() => vi.useRealTimers());

describe('finding guests by their licence', () => {
  const LIST = 'GET user/customer/search/license/list/NM%2F1?storeId=3';
  const ONE = 'GET user/customer/search/license/NM%2F1?storeId=3';
  const after = (milliseconds: number, answer: unknown) => () =>
    new Promise((resolve) => setTimeout(() => resolve(answer), milliseconds));

  test.each<[string, Script, unknown[]]>([
    ['the list', { [LIST]: [{ id: 1 }, { id: 2 }] }, [{ id: 1 }, { id: 2 }]],
    ['an older service’s one guest', { [LIST]: failure(404), [ONE]: { id: 1 } }, [{ id: 1 }]],
    ['nobody after an empty reply', { [LIST]: failure(404) }, []],
    ['nobody when neither path knows the licence', { [LIST]: failure(404), [ONE]: failure(404) }, []],
  ])('gives %s', async (_, script, guests) => {
    expect(await setUp(script).settings.searchGuestsByLicense('NM/1', 3)).toEqual(guests);
  });

  test.each<Script>([{ [LIST]: failure(500) }, { [LIST]: failure(404), [ONE]: failure(500) }])(
    'never takes a broken service for an unknown guest',
    async (script) => {
      await expect(setUp(script).settings.searchGuestsByLicense('NM/1', 3)).rejects.toMatchObject({ status: 500 });
    },
  );

  test('both lookups share the seven seconds', async () => {
    vi.useFakeTimers();
    const { settings, service } = setUp({ [LIST]: after(4000, failure(404)), [ONE]: after(4000, { id: 1 }) });
    const outcome = settings.searchGuestsByLicense('NM/1', 3).catch((error: unknown) => error);
    await vi.advanceTimersByTimeAsync(7000);
    expect(await outcome).toMatchObject({ name: 'TimeoutError' });
    expect(service.sent()).toEqual([LIST, ONE]);
  });
});

test('a guest’s orders fall back to the full list, and an unreadable tax is none', async () => {
  const { settings } = setUp({
    'GET order/mobileNumber/555/summary': failure(404),
    'GET order/mobileNumber/555': [{ id: 4 }],
    'GET configuration/getByParameter/Excise%20Tax': failure(500),
  });
  expect(await settings.fetchOrdersByMobileNumber('555')).toEqual([{ id: 4 }]);
  expect(await settings.fetchExciseTaxSetting()).toBeNull();
});

test.each<[unknown, boolean, null?]>([
  [{ id: 4, parameter: 'Tax', value: null }, true],
  [{ taxValue: '8' }, true],
  [undefined, true, null],
  [{}, true, null],
  [{ id: 5, parameter: 'Excise Tax', value: '15' }, false],
  [{ message: 'Session expired' }, false],
  ['Welcome to the guest network', false],
])('%j answers a read of the tax: %s', async (reply, isAnswer, answer = reply) => {
  const read = setUp({ 'GET configuration/getByParameter/Tax': () => reply }).settings.fetchConfigurationByParameter(
    'Tax',
  );
  if (isAnswer) expect(await read).toEqual(answer);
  else await expect(read).rejects.toThrow('The saved settings could not be read.');
});

test('a blank table clears the check-in’s table, and any other is sent as typed', async () => {
  const { settings, service } = setUp();
  for (const table of [null, '  ', 0, ' A 1']) await settings.updateCheckInTableNumber(9, table);
  expect(service.requests.map(({ path }) => path.replace('user/check-in/', ''))).toEqual([
    '9/',
    '9/',
    '9/0',
    '9/%20A%201',
  ]);
});

test('a failure report leaves without its token', async () => {
  const { settings, service } = setUp();
  await settings.reportPrinterFailure({ message: 'refused Bearer abc.def' });
  expect(service.requests[0]?.body).toEqual({ message: 'refused Bearer [REDACTED]' });
});
