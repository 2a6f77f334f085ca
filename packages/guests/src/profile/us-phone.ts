import { digitsOf } from '@brivel/core/values';

/** The ten digits by which an American number is looked up, however it is written; null for any other number. */
export function normalizeUsPhone(text: string): string | null {
  if (/^\s*\+\s*[^\s1]/.test(text)) return null;
  return /^1?(\d{10})$/.exec(digitsOf(text))?.[1] ?? null;
}
