import { storedDateText } from '@brivel/cannabis';

/** Noon UTC of a typed "YYYY-MM-DD", so that it reads back as the same day. Null when there is no such day. */
export function dateInputToUtcMs(text: string | null | undefined): number | null {
  const typed = /^(\d{4})-(\d{1,2})-(\d{1,2})$/.exec(text?.trim() ?? '');
  if (!typed) return null;
  const [year, month, day] = [Number(typed[1]), Number(typed[2]) - 1, Number(typed[3])];
  // `Date` rolls 31 April over into May, and takes the year 99 for 1999.
  const noon = new Date(Date.UTC(year, month, day, 12));
  const exists = noon.getUTCFullYear() === year && noon.getUTCMonth() === month && noon.getUTCDate() === day;
  return exists ? noon.getTime() : null;
}

/** Empty for a date that can't be read. */
export function utcMsToDateInput(stored: unknown, unit?: string | null): string {
  return storedDateText(stored, unit) ?? '';
}

/**
 * Whole years on the UTC calendar; 0 for an unreadable date. Whether someone may buy is `evaluateCannabisId`.
 * No caller in the app.
 */
export function calculateAge(dateOfBirth: string, now: Date | number = Date.now()): number {
  const bornAt = dateInputToUtcMs(dateOfBirth);
  if (bornAt === null) return 0;
  const [born, today] = [new Date(bornAt), new Date(now)];
  const sinceBirthday = today.getUTCMonth() - born.getUTCMonth() || today.getUTCDate() - born.getUTCDate();
  return today.getUTCFullYear() - born.getUTCFullYear() - (sinceBirthday < 0 ? 1 : 0);
}

/** A medical card's "YYYYMMDD…" as "YYYY-MM-DD". The state's other replies have the dashes already. */
export function parseBiotrackDate(stated: unknown): string | undefined {
  const compact = typeof stated === 'string' ? stated.replaceAll('-', '') : '';
  if (compact.length < 8) return undefined;
  return `${compact.slice(0, 4)}-${compact.slice(4, 6)}-${compact.slice(6, 8)}`;
}
