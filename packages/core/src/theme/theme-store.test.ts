import { runInNewContext } from 'node:vm';
import { describe, expect, test, vi } from 'vitest';
import { buildNativeThemeInjection } from './theme-injection';

const KEY = 'brivel_native_theme';

async function startApp(stored?: string) {
  vi.resetModules();
  const { device } = await import('@brivel/device');
  if (stored) await device.storage.setItem(KEY, stored);
  return { storage: device.storage, ...(await import('./theme-store')) };
}

test.each([
  ['dark', 'dark'],
  ['new', 'new'],
  ['system', null],
  ['restaurant-dark', null],
])('a stored "%s" is restored as %s', async (stored, preference) => {
  const app = await startApp(stored);
  await app.hydrateNativeTheme();
  expect(app.nativeThemeStore.getState()).toEqual({ preference, hydrated: true });
});

test('a failed read still ends the hydration', async () => {
  const app = await startApp();
  vi.spyOn(app.storage, 'getItem').mockRejectedValue(new Error('Unreadable'));
  await app.hydrateNativeTheme();
  expect(app.nativeThemeStore.getState()).toEqual({ preference: null, hydrated: true });
});

test('a choice made while the stored one is being read wins; a value that is no preference does not', async () => {
  const app = await startApp('new');
  await Promise.all([app.hydrateNativeTheme(), app.setNativeTheme('light'), app.setNativeTheme('restaurant-dark')]);
  expect(app.nativeThemeStore.getState().preference).toBe('light');
});

test('a choice that is not stored yet wins over a read that begins after it', async () => {
  const app = await startApp('new');
  await Promise.all([app.setNativeTheme('light'), app.hydrateNativeTheme()]);
  expect(app.nativeThemeStore.getState().preference).toBe('light');
});

test('writes wait for each other, and a failed one fails only its caller', async () => {
  const app = await startApp();
  let fail = (_: Error) => {};
  const write = vi.spyOn(app.storage, 'setItem').mockReturnValueOnce(new Promise((_, reject) => (fail = reject)));
  const first = app.setNativeTheme('new');
  const second = app.setNativeTheme('light');
  await vi.waitFor(() => expect(write).toHaveBeenCalledTimes(1));

  fail(new Error('Disk full'));
  await expect(first).rejects.toThrow('Disk full');
  await second;
  expect(await app.storage.getItem(KEY)).toBe('light');
});

describe('the script for the hosted page', () => {
  test.each<[Record<string, string>, boolean]>([
    [{}, true],
    [{ brivel_theme: 'light' }, true],
    [{ brivel_theme: 'system' }, false],
    [{ brivel_theme: 'dispensary-light' }, false],
    [{ brivel_appearance: 'light' }, false],
  ])('a page holding %o is seeded: %s', (held, seeded) => {
    const setItem = vi.fn();
    const setAttribute = vi.fn();
    runInNewContext(buildNativeThemeInjection('dark'), {
      localStorage: { getItem: (key: string) => held[key] ?? null, setItem },
      document: { documentElement: { setAttribute } },
    });
    expect(setItem.mock.calls).toEqual(seeded ? [['brivel_theme', 'new']] : []);
    expect(setAttribute.mock.calls).toEqual(seeded ? [['data-theme', 'new']] : []);
  });

  test('is empty without a preference, and harmless without local storage', () => {
    expect(buildNativeThemeInjection(null)).toBe('');
    expect(runInNewContext(buildNativeThemeInjection('light'))).toBe(true);
  });
});
