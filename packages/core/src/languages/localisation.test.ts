/*
 * Checks which language localisation starts in, on the device and on a page, and what it writes to
 * storage. The instance and its start promise belong to the module and start once, so each case
 * imports everything afresh.
 */
import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => void vi.unstubAllGlobals());

async function startApp(stored?: string) {
  vi.resetModules();
  // Imported after the reset, so that the spied storage is the one the fresh modules use.
  const { device } = await import('@brivel/device');
  if (stored) await device.storage.setItem('brivel_locale', stored);
  return { storage: device.storage, write: vi.spyOn(device.storage, 'setItem'), ...(await import('./index')) };
}

// The device takes only the exact codes 'en' and 'es'; a region or capitals fall back to English.
test.each([
  [undefined, 'Add to cart'],
  ['es', 'Agregar al carrito'],
  ['es-MX', 'Add to cart'],
  ['ES', 'Add to cart'],
])('the stored locale %s gives "%s" and is not written back', async (stored, text) => {
  const app = await startApp(stored);
  expect((await app.ensureMobileI18n()).t('productDetail:addToCart')).toBe(text);
  expect(app.write).not.toHaveBeenCalled();
});

test('a switch is stored once, however often localisation was asked for', async () => {
  const app = await startApp();
  await Promise.all([app.ensureMobileI18n(), app.ensureMobileI18n()]);
  await (await app.ensureMobileI18n()).changeLanguage('es');
  expect(app.write.mock.calls).toEqual([['brivel_locale', 'es']]);
});

test('broken storage keeps the app neither from starting nor from switching', async () => {
  const app = await startApp();
  vi.spyOn(app.storage, 'getItem').mockRejectedValue(new Error('Unreadable'));
  app.write.mockRejectedValue(new Error('Disk full'));
  expect((await app.ensureMobileI18n()).t('cancel')).toBe('Cancel');
  await (await app.ensureMobileI18n()).changeLanguage('es');
  expect(app.activeLanguage()).toBe('es');
});

// A page cuts off the region, so 'es-MX' counts as 'es' once 'fr' is passed over. It listens
// before starting, so even the first language is stored.
test.each([
  ['en', ['es'], 'en'],
  [null, ['fr-FR', 'es-MX', 'en'], 'es'],
  ['de', ['fr'], 'en'],
])('a page that stored %s and prefers %j speaks %s', async (stored, languages, language) => {
  const setItem = vi.fn();
  vi.stubGlobal('localStorage', { getItem: () => stored, setItem });
  vi.stubGlobal('navigator', { languages });
  const app = await startApp();
  expect((await app.initWebI18n()).language).toBe(language);
  expect(setItem).toHaveBeenLastCalledWith('brivel_locale', language);
});
