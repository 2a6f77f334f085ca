/*
 * Keeps one copy of the view settings as JSON text, marked with the sign-in and identity it
 * belongs to. A read returns settings only when the length, both marks and the shape of all four
 * settings hold, and null otherwise. There is a single key, so a write replaces the copy of
 * whoever came before.
 */
import { asRecord, isPositiveId, isRecord, parseJson } from '@brivel/core/values';
import { toViewSetting, type ViewSettings } from './view-settings';

export interface CatalogViewStorage {
  getItem(key: string): string | null | undefined;
  setItem(key: string, text: string): void;
}

const STORAGE_KEY = 'brivel:catalog-display:v1';
const LONGEST_TEXT = 8192;

function isStoredSetting(setting: unknown): boolean {
  // A parameter that was never set is stored as null, which is valid here; one malformed setting
  // rejects the whole copy.
  if (!isRecord(setting)) return setting == null;
  return (
    (setting.value == null || typeof setting.value === 'string') && (setting.id == null || isPositiveId(setting.id))
  );
}

function parseStored(text: string | null | undefined, loginScope: string, identity: string): ViewSettings | null {
  if (!text || text.length > LONGEST_TEXT) return null;
  const stored = asRecord(parseJson(text));
  const state = asRecord(stored.state);
  if (stored.loginScope !== loginScope || state.identity !== identity) return null;
  if (![state.tenant, state.employee, state.alphabetical, state.navigation].every(isStoredSetting)) return null;
  return {
    tenant: toViewSetting(state.tenant),
    employee: toViewSetting(state.employee),
    alphabetical: toViewSetting(state.alphabetical),
    navigation: toViewSetting(state.navigation),
  };
}

/** The copy for the next start. It only spares a wait, so a storage that fails is as good as none. */
export function storedView(given: CatalogViewStorage | undefined, loginScope: string, identity: string) {
  // An empty scope switches off reading and writing, as copies without a sign-in could not be told
  // apart.
  const storage = loginScope ? given : undefined;
  return {
    read(): ViewSettings | null {
      try {
        return parseStored(storage?.getItem(STORAGE_KEY), loginScope, identity);
      } catch {
        return null;
      }
    },
    write(settings: ViewSettings): void {
      try {
        storage?.setItem(STORAGE_KEY, JSON.stringify({ loginScope, state: { identity, ...settings } }));
      } catch {
        // The next start waits for the service instead.
      }
    },
  };
}
