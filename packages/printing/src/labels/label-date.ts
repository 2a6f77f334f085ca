import { twoDigits } from '@brivel/core/values';

const CALENDAR_DAY = /^(\d{4})[-/](\d{1,2})[-/](\d{1,2})$/;
/** Perhaps with a time. Android's engine finds no date in such a text, or one in another year. */
const MONTH_FIRST = /^(\d{1,2})[-/](\d{1,2})[-/](\d{4})(?!\d).*/;

/** Month/day/year, or the empty text for a missing or impossible date. */
export function formatLabelDate(value: string | number | Date | null | undefined): string {
  if (value == null || value === '') return '';

  // Parsed as an instant, a bare day is midnight in UTC, which in the Americas is still the day before.
  const bareDay = typeof value === 'string' ? CALENDAR_DAY.exec(value.trim().replace(MONTH_FIRST, '$3-$1-$2')) : null;
  if (bareDay) {
    const [, year, month, day] = bareDay;
    const label = `${twoDigits(Number(month))}/${twoDigits(Number(day))}/${year}`;
    return localDay(new Date(Number(year), Number(month) - 1, Number(day))) === label ? label : '';
  }

  const date = new Date(value);
  if (Number.isNaN(date.getTime())) return '';
  // The service may keep a day as its midnight in UTC. A text without a zone is local, whatever it comes to in UTC.
  const isInUtc = typeof value === 'number' || /(?:Z|\+00:00)$/.test(String(value));
  const [day, time] = date.toISOString().split('T');
  return isInUtc && time === '00:00:00.000Z' ? formatLabelDate(day) : localDay(date);
}

function localDay(date: Date): string {
  return `${twoDigits(date.getMonth() + 1)}/${twoDigits(date.getDate())}/${String(date.getFullYear()).padStart(4, '0')}`;
}
