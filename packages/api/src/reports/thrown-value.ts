import { asRecord, isRecord, textOf } from '@brivel/core/values';

/** A fact of an error, or of a record that a native module threw in place of one. */
export function thrownFact(thrown: unknown, fact: 'name' | 'message' | 'stack'): string | undefined {
  if (thrown instanceof Error) return thrown[fact] || undefined;
  const text = asRecord(thrown)[fact];
  return (typeof text === 'string' && text.trim()) || undefined;
}

/** A small copy that JSON can hold, even of a value that contains itself. */
export function safeValue(value: unknown, level = 0): unknown {
  if (value == null) return value;
  if (level > 3) return '[depth-limit]';
  if (value instanceof Error) return { name: value.name, message: value.message, stack: value.stack };
  if (Array.isArray(value)) return value.slice(0, 20).map((item) => safeValue(item, level + 1));
  if (isRecord(value)) {
    const entries = Object.entries(value).slice(0, 30);
    return Object.fromEntries(entries.map(([key, member]) => [key, safeValue(member, level + 1)]));
  }
  if (typeof value === 'function') return '[function]';
  return typeof value === 'symbol' ? textOf(value) : value;
}
