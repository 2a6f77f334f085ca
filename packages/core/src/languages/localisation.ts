import { device } from '@brivel/device';
import { createInstance, type i18n as I18n } from 'i18next';
import { english } from './english';
import { spanish } from './spanish';

export type { I18n };
export type Language = 'en' | 'es';

export const LOCALE_STORAGE_KEY = 'brivel_locale';
export const resources = { en: english, es: spanish };

/** The one instance of the process. */
export const localisation: I18n = createInstance();

export function isLanguage(value: unknown): value is Language {
  return value === 'en' || value === 'es';
}

export async function startLocalisation(language?: Language): Promise<void> {
  await localisation.init({
    resources,
    lng: language,
    fallbackLng: 'en',
    supportedLngs: ['en', 'es'],
    defaultNS: 'common',
    ns: Object.keys(english),
    interpolation: { escapeValue: false },
    react: { useSuspense: false },
    showSupportNotice: false,
  });
}

export interface LocaleStorage {
  readonly getStoredLocale: () => Promise<string | null | undefined>;
  readonly setStoredLocale?: (locale: string) => Promise<void>;
}

async function startOnDevice({ getStoredLocale, setStoredLocale }: LocaleStorage): Promise<I18n> {
  await startLocalisation();
  // The app mounts only once it has the instance, so a locale that can't be read counts as none.
  const stored = await getStoredLocale().catch(() => null);
  if (isLanguage(stored)) await localisation.changeLanguage(stored);

  // Listening only now keeps the restored language from being written back.
  if (setStoredLocale) {
    localisation.on('languageChanged', (language) => {
      // After a failed write the language still holds until the app ends.
      setStoredLocale(language).catch(() => undefined);
    });
  }
  return localisation;
}

let started: Promise<I18n> | undefined;

/** Runs once: later calls get the first call's promise, whatever storage they pass. */
export function initMobileI18n(storage: LocaleStorage): Promise<I18n> {
  started ??= startOnDevice(storage);
  return started;
}

export function ensureMobileI18n(): Promise<I18n> {
  return initMobileI18n({
    getStoredLocale: async () => device.storage.getItem(LOCALE_STORAGE_KEY),
    setStoredLocale: async (locale) => device.storage.setItem(LOCALE_STORAGE_KEY, locale),
  });
}

/** English until localisation has started. */
export function activeLanguage(): Language {
  return localisation.language?.startsWith('es') ? 'es' : 'en';
}
