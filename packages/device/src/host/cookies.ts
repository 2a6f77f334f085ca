import withCookieJar from 'fetch-cookie';
import { CookieJar } from 'tough-cookie';
import { consoleLog } from '../log';
import type { Vault } from '../secrets/secrets';

const ENTRY = 'cookies';

async function loadJar(vault: Vault): Promise<CookieJar> {
  try {
    const saved = await vault.getItem(ENTRY);
    if (saved !== null) return await CookieJar.deserialize(saved);
  } catch (error) {
    // Servers hand out new cookies; a host that won't start over the old ones helps nobody.
    consoleLog.warn('The saved cookies could not be read and are dropped.', error);
  }
  return new CookieJar();
}

/** A `fetch` whose cookies outlast a restart, as Android's do. They may be logins, so they rest in the vault. */
export async function createCookieFetch(vault: Vault): Promise<(url: string, init: RequestInit) => Promise<Response>> {
  const jar = await loadJar(vault);
  return withCookieJar(fetch, {
    getCookieString: (url) => jar.getCookieString(url),
    async setCookie(cookie, url, options) {
      await jar.setCookie(cookie, url, options);
      await vault.setItem(ENTRY, JSON.stringify(jar.toJSON()));
    },
  });
}
