import type { Stop } from '@brivel/device';
import { useSyncExternalStore } from 'react';
import { activeLanguage, localisation, type Language } from './localisation';

/** A screen's own texts in both languages. */
export type Texts<Table> = Readonly<Record<Language, Table>>;

/** The English table gives the shape, so a text missing in Spanish doesn't compile. */
export function defineTexts<Table>(texts: { en: Table; es: NoInfer<Table> }): Texts<Table> {
  return texts;
}

/** A table's texts in the language of this moment, for code outside React. */
export function currentTexts<Table>(texts: Texts<Table>): Table {
  return texts[activeLanguage()];
}

function watchLanguage(onChange: () => void): Stop {
  localisation.on('languageChanged', onChange);
  return () => localisation.off('languageChanged', onChange);
}

export function useLanguage(): Language {
  return useSyncExternalStore(watchLanguage, activeLanguage);
}

export function useTexts<Table>(texts: Texts<Table>): Table {
  return texts[useLanguage()];
}
