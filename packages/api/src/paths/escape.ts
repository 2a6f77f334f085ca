// How values get into a service path. Names and titles are typed by people, so none may change where a request goes.

/** The id of a record of the service, as a number or as its text. */
export type Id = number | string;

/** A point in time as the service takes it: epoch milliseconds or a date text. */
export type Moment = number | string;

export type PathValue = string | number | boolean;

/** A value that is percent-encoded already and goes into a `path` as it stands. */
export interface EncodedValue {
  readonly encoded: string;
}

export type QueryParameters = Readonly<Record<string, PathValue | null | undefined>>;

const INVALID_PATH_VALUE = 'This name or id cannot be used.';

/**
 * Builds a path, with or without a literal query. A plain value keeps its text but for the characters that would end
 * its segment or parameter; a value wrapped in `encoded` is a whole URI component. Throws for a segment "." or "..".
 * What is inserted is always one value: to extend a finished path, join the two texts outside the tag.
 */
export function path(literals: TemplateStringsArray, ...values: readonly (PathValue | null | EncodedValue)[]): string {
  let text = literals[0] ?? '';
  values.forEach((value, index) => {
    const escape = text.includes('?') ? escapeQueryValue : escapeSegment;
    text += typeof value === 'object' && value !== null ? value.encoded : escape(String(value));
    text += literals[index + 1] ?? '';
  });
  refuseDotSegments(text);
  return text;
}

/** The value as one URI component, for use in a `path`. */
export function encoded(value: PathValue): EncodedValue {
  return { encoded: encodeURIComponent(value) };
}

/** As `encoded`, for an id from outside that must name something: without it the path would be its parent's. */
export function encodedId(value: Id): EncodedValue {
  if (['', '.', '..'].includes(String(value))) throw new Error(INVALID_PATH_VALUE);
  return encoded(value);
}

/** The parameters form-encoded, in the record's order and without "?". Null and undefined ones are left out. */
export function formQuery(parameters: QueryParameters): string {
  return Object.entries(parameters)
    .flatMap(([name, value]) => (value == null ? [] : [`${formEncode(name)}=${formEncode(String(value))}`]))
    .join('&');
}

/** The path with its `formQuery`; no parameter, no "?". */
export function withQuery(base: string, parameters: QueryParameters): string {
  const query = formQuery(parameters);
  return query ? `${base}?${query}` : base;
}

/** "&name=value" to continue a literal query, or nothing when the value is null or undefined. */
export function andParameter(name: string, value: PathValue | null | undefined): string {
  return value == null ? '' : `&${name}=${escapeQueryValue(String(value))}`;
}

function escapeSegment(text: string): string {
  return text.replace(/[%/\\?#]/g, percentEscape);
}

function escapeQueryValue(text: string): string {
  return text.replace(/[%&#]/g, percentEscape);
}

// Written out because React Native's URLSearchParams does not serialise as the browser's does.
function formEncode(text: string): string {
  return encodeURIComponent(text)
    .replace(/[!'()~]/g, percentEscape)
    .replace(/%20/g, '+');
}

function percentEscape(character: string): string {
  return `%${character.charCodeAt(0).toString(16).toUpperCase()}`;
}

// URL parsing resolves "." and ".." even when they are encoded, and first drops tabs, line breaks and trailing blanks.
function refuseDotSegments(text: string): void {
  const [route = ''] = text.split('?');
  const segments = route
    .replace(/[\t\n\r]/g, '')
    .trimEnd()
    .split('/');
  if (segments.includes('.') || segments.includes('..')) throw new Error(INVALID_PATH_VALUE);
}
