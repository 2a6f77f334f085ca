import withCookieJar from 'fetch-cookie';
import { CookieJar } from 'tough-cookie';
import { consoleLog } from '../log';
import type { Vault } from '../secrets/secrets';

const ENTRY = 'cookies';

export interface Cookies {
  readonly fetch: (url: string, init: RequestInit) => Promise<Response>;
  readonly clear: () => Promise<void>;
}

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

/** Cookies that outlast a restart, as Android's do. They may be logins, so they rest in the vault. */
export async function openCookies(vault: Vault): Promise<Cookies> {
  let current = await loadJar(vault);
  const save = () => vault.setItem(ENTRY, JSON.stringify(current.toJSON()));

  return {
    fetch(address, init) {
      // A request keeps the jar that it began with: a late reply must not bring a login back after the sign-out.
      const jar = current;
      return withCookieJar(fetch, {
        getCookieString: (url) => jar.getCookieString(url),
        async setCookie(cookie, url, options) {
          await jar.setCookie(cookie, url, options);
          if (jar === current) await save();
        },
      })(address, init);
    },
    clear() {
      current = new CookieJar();
      return vault.removeItem(ENTRY);
    },
  };
}
