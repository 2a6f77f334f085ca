export type AamvaDateOrder = 'mdy' | 'ymd';

/** Noon UTC of a "YYYY-MM-DD" that exists, from 1900 to 2100; else null. */
export function isoDateToUtcMs(date: string | null | undefined): number | null {
  const parts = /^(\d{4})-(\d{2})-(\d{2})$/.exec(date ?? '');
  const [year = 0, month = 0, day = 0] = parts?.slice(1).map(Number) ?? [];
  if (year < 1900 || year > 2100) return null;
  const noon = new Date(Date.UTC(year, month - 1, day, 12));
  return noon.getUTCMonth() === month - 1 && noon.getUTCDate() === day ? noon.getTime() : null;
}

/** A licence's date as "YYYY-MM-DD". Eight digits may have the year first or last; `order` only breaks a tie. */
export function parseAamvaDate(value: string | null | undefined, order: AamvaDateOrder = 'mdy'): string | undefined {
  const text = value?.trim() ?? '';
  const yearLast = text.replace(/^(\d{2})(\/?)(\d{2})\2(\d{4})$/, '$4-$1-$3');
  const yearFirst = text.replace(/^(\d{4})(\d{2})(\d{2})$/, '$1-$2-$3');
  const readings = order === 'mdy' ? [yearLast, yearFirst] : [yearFirst, yearLast];
  return readings.find((date) => isoDateToUtcMs(date) !== null);
}
