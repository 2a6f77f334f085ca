// Orders come from several writers: numbers as text, flags as 0 and 1, keys in two spellings. No reader fails.
import { isFiniteNumber, isRecord, recordsIn, type UnknownRecord } from '@brivel/core/values';

/** A finite number, or a text that is one. Unlike `Number`, null and a blank text are no number. */
export function asNum(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return isFiniteNumber(number) ? number : undefined;
}

export function asText(value: unknown): string | undefined {
  if (typeof value === 'string') return value;
  return typeof value === 'number' || typeof value === 'boolean' ? String(value) : undefined;
}

export function asBool(value: unknown): boolean | undefined {
  const flag = typeof value === 'string' ? value.trim().toLowerCase() : value;
  if (flag === true || flag === 'true' || flag === 1) return true;
  if (flag === false || flag === 'false' || flag === 0) return false;
  return undefined;
}

export function asObject(value: unknown): UnknownRecord | undefined {
  return isRecord(value) ? value : undefined;
}

/** The entries of a list that are objects. */
export const asArray = recordsIn;

/** The first value that is neither absent nor null. It decides, even when it then proves unreadable. */
export function firstPresent(source: UnknownRecord | undefined, ...keys: string[]): unknown {
  if (!source) return undefined;
  for (const key of keys) {
    const value = source[key];
    if (value != null) return value;
  }
  return undefined;
}

export function numberAt(source: UnknownRecord, ...keys: string[]): number | undefined {
  return asNum(firstPresent(source, ...keys));
}

export function textAt(source: UnknownRecord, ...keys: string[]): string | undefined {
  return asText(firstPresent(source, ...keys));
}

export function flagAt(source: UnknownRecord, ...keys: string[]): boolean | undefined {
  return asBool(firstPresent(source, ...keys));
}

function eachInTurn<Value>(read: (value: unknown) => Value | undefined) {
  return (source: UnknownRecord | undefined, ...keys: string[]): Value | undefined => {
    if (!source) return undefined;
    for (const key of keys) {
      const value = read(source[key]);
      if (value !== undefined) return value;
    }
    return undefined;
  };
}

/** The first key that reads as a text. An empty text ends the search too. */
export const firstTextOf = eachInTurn(asText);

export const firstObjectOf = eachInTurn(asObject);

export function trimmedOrAbsent(text: string | undefined): string | undefined {
  return text?.trim() || undefined;
}

export function listOrAbsent<Entry>(list: Entry[]): Entry[] | undefined {
  return list.length > 0 ? list : undefined;
}
