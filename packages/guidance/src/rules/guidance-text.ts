/*
 * Picks Spanish for 'es' or 'es-MX' in any letter case, otherwise English.
 */
import type { BilingualText } from '@brivel/records';

export function guidanceText(text: BilingualText, locale: string): string {
  return /^es(-|$)/i.test(locale) ? text.es : text.en;
}
