import { parseIsoTime } from '@brivel/core/values';

// The dates of guests and their documents. A "date text" is "YYYY-MM-DD".

const DATE_TEXT = /^\d{4}-\d{2}-\d{2}$/;
const ISO_TEXT = /^\d{4}-\d{2}-\d{2}(T|$)/;

/** The years 1900 to 2099 in epoch seconds. An unlabelled number in here is taken for seconds. */
const SECONDS_FROM = -2_208_988_800;
const SECONDS_UNTIL = 4_102_444_800;

/** What the service stores in place of a missing date. */
const NO_DATE = -362_188_800_000;

function utcDateText(instant: number): string | null {
  const date = new Date(instant);
  if (Number.isNaN(date.getTime())) return null;
  const text = date.toISOString().slice(0, 10);
  return DATE_TEXT.test(text) ? text : null;
}

/** `Date` would roll 30 February over into March. */
function isExistingDay(text: string): boolean {
  return utcDateText(Date.parse(`${text}T00:00:00Z`)) === text;
}

/** The day on the device's own calendar. */
export function localDateText(now: Date | number): string {
  const day = new Date(now);
  const padded = (value: number, digits: number) => String(value).padStart(digits, '0');
  return `${padded(day.getFullYear(), 4)}-${padded(day.getMonth() + 1, 2)}-${padded(day.getDate(), 2)}`;
}

/** The date text of one of the service's epoch dates, which are seconds or milliseconds unless `unit` tells. */
export function dateOnlyFromEpoch(value: unknown, unit?: string | null): string | null {
  if (typeof value !== 'number' && typeof value !== 'string') return null;
  const epoch = Number(value);
  if (!Number.isFinite(epoch) || epoch === 0) return null;

  const inSeconds = unit !== 'MILLIS' && epoch >= SECONDS_FROM && epoch < SECONDS_UNTIL;
  const instant = inSeconds ? epoch * 1000 : epoch;
  return instant === NO_DATE ? null : utcDateText(instant);
}

/** Whole years on the device's calendar; negative when the date is unreadable or still to come. */
export function ageOnDate(dateOfBirth: string, now: Date | number): number {
  const today = localDateText(now);
  if (!isExistingDay(dateOfBirth) || !DATE_TEXT.test(today)) return -1;

  const years = Number(today.slice(0, 4)) - Number(dateOfBirth.slice(0, 4));
  const birthdayToCome = today.slice(5) < dateOfBirth.slice(5);
  return birthdayToCome ? years - 1 : years;
}

/** The date text of a date on a guest's record, most of which are epoch dates and some of which are texts. */
export function storedDateText(value: unknown, unit?: string | null): string | null {
  if (typeof value !== 'string' || !ISO_TEXT.test(value)) return dateOnlyFromEpoch(value, unit);
  // The day as written: applying the text's zone could move it.
  return Number.isNaN(parseIsoTime(value)) ? null : value.slice(0, 10);
}

export function ageFromDateOfBirth(
  value: unknown,
  now: Date | number = Date.now(),
  unit?: string | null,
): number | null {
  const dateOfBirth = storedDateText(value, unit);
  const age = dateOfBirth === null ? -1 : ageOnDate(dateOfBirth, now);
  return age < 0 ? null : age;
}

/** Below this a card's expiry counts as seconds. */
const FIRST_CARD_EXPIRY_IN_MILLIS = 100_000_000_000;

/** The guest form stores a day as its noon in UTC, which is early morning in the store. */
const storedDay = (date: string): number => parseIsoTime(`${date}T12:00:00Z`);

function storedCardExpiry(value: unknown): number {
  if (typeof value === 'string' && !/^\d+$/.test(value)) {
    return DATE_TEXT.test(value) ? storedDay(value) : parseIsoTime(value);
  }
  if (typeof value !== 'number' && typeof value !== 'string') return Number.NaN;
  const epoch = Number(value);
  return epoch < FIRST_CARD_EXPIRY_IN_MILLIS ? epoch * 1000 : epoch;
}

/** A card is good through its last day. Not a number when it has no readable expiry. */
export function medicalCardExpiry(value: unknown): number {
  const instant = storedCardExpiry(value);
  const date = utcDateText(instant);
  return date !== null && instant === storedDay(date) ? parseIsoTime(`${date}T23:59:59`) : instant;
}

/** A medical card's expiry as ISO 8601 text, however it was stored. */
export function medicalCardExpiresAt(value: unknown): string | undefined {
  const expiry = new Date(medicalCardExpiry(value));
  return Number.isNaN(expiry.getTime()) ? undefined : expiry.toISOString();
}
