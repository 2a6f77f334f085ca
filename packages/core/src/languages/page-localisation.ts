import {
  isLanguage,
  LOCALE_STORAGE_KEY,
  localisation,
  startLocalisation,
  type I18n,
  type Language,
} from './localisation';

// Only a page calls this module; the device app keeps its locale in the device's storage.
declare const localStorage: { getItem(key: string): string | null; setItem(key: string, value: string): void };
declare const navigator: { readonly languages?: readonly string[] } | undefined;

function readPageLocale(): string | null {
  try {
    return localStorage.getItem(LOCALE_STORAGE_KEY);
  } catch {
    // A browser may forbid local storage; its preferred languages decide then.
    return null;
  }
}

function storePageLocale(language: string): void {
  try {
    localStorage.setItem(LOCALE_STORAGE_KEY, language);
  } catch {
    // The language still holds for this visit.
  }
}

function detectLanguage(): Language {
  const preferred = typeof navigator === 'undefined' ? [] : (navigator.languages ?? []);
  const codes = [readPageLocale(), ...preferred].map((locale) => locale?.toLowerCase().split('-')[0]);
  return codes.find(isLanguage) ?? 'en';
}

async function startOnPage(): Promise<I18n> {
  localisation.on('languageChanged', storePageLocale);
  await startLocalisation(detectLanguage());
  return localisation;
}

let started: Promise<I18n> | undefined;

/** No caller in the app. */
export function initWebI18n(): Promise<I18n> {
  started ??= startOnPage();
  return started;
}
