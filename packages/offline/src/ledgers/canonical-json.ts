import { isRecord } from '@brivel/core/values';

/**
 * The text by which a stored record is compared with a rebuilt one. The order of members and absent members make no
 * difference; a member that is null does. It is never stored or sent.
 */
export function canonicalJson(value: unknown): string {
  if (Array.isArray(value)) return `[${Array.from(value, canonicalJson).join(',')}]`;
  if (!isRecord(value)) return JSON.stringify(value) ?? 'null';
  const keys = Object.keys(value).filter((key) => value[key] !== undefined);
  const members = keys.sort().map((key) => `${JSON.stringify(key)}:${canonicalJson(value[key])}`);
  return `{${members.join(',')}}`;
}

export const isSameRecord = (one: unknown, other: unknown): boolean => canonicalJson(one) === canonicalJson(other);
