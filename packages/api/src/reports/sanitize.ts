import { asRecord, textOf, type UnknownRecord } from '@brivel/core/values';

const REDACTED = '[REDACTED]';
const MAX_LEVEL = 5;
const MAX_ITEMS = 50;
const MAX_ENTRIES = 80;

// Matches anywhere in a key, so "company" and "shipping" are lost too: better than letting "cardpan" through.
const SECRET_KEY =
  /authorization|password|passwd|token|secret|cvc|cvv|pan|ssn|pin|api[_-]?key|card[_-]?number|private[_-]?key|session[_-]?id/i;
const BEARER_TOKEN = /Bearer\s+\S+/gi;
const STRIPE_API_KEY = /\b[sr]k_(?:live|test)_\w+/g;
const STRIPE_CLIENT_SECRET = /\bpi_\w+_secret_\w+/g;

export function maskSecrets(text: string): string {
  return text
    .replace(BEARER_TOKEN, `Bearer ${REDACTED}`)
    .replace(STRIPE_API_KEY, REDACTED)
    .replace(STRIPE_CLIENT_SECRET, REDACTED);
}

/** An error or a date has no entries to speak of: its text says more. */
const hasEntries = (value: unknown): boolean => Object.prototype.toString.call(value) === '[object Object]';

/** A copy of bounded depth and width, without secrets. `textLimit` gives the length allowed under a key. */
export function sanitizeRecord(record: unknown, textLimit: (key: string) => number = () => Infinity): UnknownRecord {
  function sanitizeEntries(fields: unknown, level: number): UnknownRecord {
    const entries = Object.entries(asRecord(fields)).slice(0, MAX_ENTRIES);
    return Object.fromEntries(entries.map(([key, value]) => [key, sanitizeValue(value, key, level + 1)]));
  }

  function sanitizeValue(value: unknown, key: string, level: number): unknown {
    if (value == null) return value;
    if (SECRET_KEY.test(key)) return REDACTED;
    if (level > MAX_LEVEL) return '[depth-limit]';
    if (typeof value === 'string') return maskSecrets(value).slice(0, textLimit(key));
    if (typeof value === 'number' || typeof value === 'boolean') return value;
    if (Array.isArray(value)) return value.slice(0, MAX_ITEMS).map((item) => sanitizeValue(item, key, level + 1));
    return hasEntries(value) ? sanitizeEntries(value, level) : sanitizeValue(textOf(value), key, level);
  }

  return sanitizeEntries(record, 0);
}
