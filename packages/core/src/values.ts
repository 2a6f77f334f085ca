// Readers for values from outside (replies, stored JSON), and small helpers for plain values. They touch nothing of the
// device, so pure rules may use them.

export type UnknownRecord = Record<string, unknown>;

/** A JSON object: not null and not a list. */
export function isRecord(value: unknown): value is UnknownRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The record itself, else an empty one, so that members can be read without a test. */
export function asRecord(value: unknown): UnknownRecord {
  return isRecord(value) ? value : {};
}

/** The list itself, else an empty one. */
export function asList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

/** The entries of a list that are records; none when it is no list. */
export function recordsIn(list: unknown): UnknownRecord[] {
  return asList(list).filter(isRecord);
}

/** The value's text form; null and absent give the empty text. */
export function textOf(value: unknown): string {
  // oxlint-disable-next-line typescript/no-base-to-string -- whatever arrives is turned into text on purpose
  return value == null ? '' : String(value);
}

export function trimmedText(value: unknown): string {
  return textOf(value).trim();
}

/** For comparing names and keys, where case and outer blanks don't count. */
export function lowerCased(value: unknown): string {
  return trimmedText(value).toLowerCase();
}

export function digitsOf(value: unknown): string {
  return textOf(value).replace(/\D/g, '');
}

/** A string with more than blanks in it. Nothing is turned into a text first: a foreign object can throw at that. */
export function hasText(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '';
}

/** The string itself. Nothing else is turned into one. */
export function stringOrNull(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}

export function stringOrAbsent(value: unknown): string | undefined {
  return stringOrNull(value) ?? undefined;
}

/** The trimmed texts, without the blank ones. */
export function filledTexts(values: readonly unknown[]): string[] {
  return values.map(trimmedText).filter(Boolean);
}

export function joinFilled(parts: readonly unknown[], separator: string): string {
  return filledTexts(parts).join(separator);
}

/** Without the item if the list has it, else with it at the end. */
export function toggled<Item>(list: readonly Item[], item: Item): Item[] {
  return list.includes(item) ? list.filter((other) => other !== item) : [...list, item];
}

export function isWholeBetween(value: unknown, least: number, most: number): boolean {
  return typeof value === 'number' && Number.isInteger(value) && value >= least && value <= most;
}

export function isFiniteNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value);
}

/** `Number(value)` when that is finite, else the fallback. Mind that null and the empty text read as 0. */
export function numberOr<Fallback>(value: unknown, fallback: Fallback): number | Fallback {
  const number = Number(value);
  return Number.isFinite(number) ? number : fallback;
}

/** The finite number that a number or a text states, else null. Null and a blank text state none, rather than 0. */
export function statedNumber(value: unknown): number | null {
  return trimmedText(value) === '' ? null : numberOr(value, null);
}

/** The parsed JSON, or undefined when the text is none. */
export function parseJson(text: string | null | undefined): unknown {
  if (text == null) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The record without its undefined members: optional fields are absent, not present and empty. */
export function withoutAbsent<Fields extends object>(fields: Fields): Fields {
  // Not a copy to delete from: an object that has lost a member is slow to read from then on.
  const present = {} as Fields;
  for (const key in fields) if (fields[key] !== undefined) present[key] = fields[key];
  return present;
}

/** An error's message, or the fallback when what was thrown is no error or says nothing. */
export function errorMessage(error: unknown, fallback: string): string {
  return error instanceof Error && error.message ? error.message : fallback;
}

export const SERVICE_UNREACHABLE = 'Could not reach Brivel. Check your connection and try again.';

/**
 * As `errorMessage`, for work that may safely be tried again: it says so when the service didn't answer. A senseless
 * reply fails in the words of the script, which are for nobody at a register.
 */
export function failureMessage(error: unknown, fallback: string): string {
  if (error instanceof TypeError && error.message.startsWith('Network ')) return SERVICE_UNREACHABLE;
  return error instanceof TypeError || error instanceof SyntaxError ? fallback : errorMessage(error, fallback);
}

/** What was thrown, as text: for logs and reports. A person is told `errorMessage`. */
export function errorText(error: unknown): string {
  return error instanceof Error ? error.message : textOf(error);
}

/** A whole number from 1 to 2^53 - 1. A text of digits is none. */
export function isPositiveId(value: unknown): value is number {
  return typeof value === 'number' && Number.isSafeInteger(value) && value > 0;
}

/** The id that a number or its text names, else null. */
export function positiveIdOf(value: unknown): number | null {
  const id = Number(value);
  return isPositiveId(id) ? id : null;
}

export function clamp(value: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, value));
}

/** For a part of a date or a time: 7 is "07". */
export function twoDigits(number: number): string {
  return String(number).padStart(2, '0');
}

const ISO_DATE_OR_TIME = /^\d{4}-\d\d-\d\d(T\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d:?\d\d)?)?$/;

/**
 * Epoch milliseconds of an ISO 8601 date or date-time, else NaN. Engines differ in what else `Date.parse` reads, and
 * some turn the 30th of February into March.
 */
export function parseIsoTime(text: string): number {
  if (!ISO_DATE_OR_TIME.test(text)) return NaN;
  const dayExists = new Date(text.slice(0, 10)).getUTCDate() === Number(text.slice(8, 10));
  return dayExists ? Date.parse(text) : NaN;
}
