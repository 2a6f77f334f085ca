import {
  guidanceCopy,
  guidanceText,
  useGuidanceLocale,
  type GuidanceCopyKey,
  type GuidanceScope,
} from '@brivel/guidance';
import type { BilingualText } from '@brivel/records';

/** The texts of the help screens in the device's language. */
export function useHelpWords() {
  const locale = useGuidanceLocale();
  const copy = (key: GuidanceCopyKey) => guidanceCopy(key, locale);
  return {
    locale,
    copy,
    text: (text: BilingualText) => guidanceText(text, locale),
    time: (iso: string) => new Date(iso).toLocaleString(locale, { dateStyle: 'medium', timeStyle: 'short' }),
    storeLine: ({ storeId, stationId }: GuidanceScope) =>
      `${copy('store')} ${storeId ?? '—'} · ${copy('register')} ${stationId ?? '—'}`,
  };
}
