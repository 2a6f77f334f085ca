import { asList, isRecord, statedNumber, textOf, type UnknownRecord } from '@brivel/core/values';

// Readers for the members of the service's records.

export function recordOrNull(value: unknown): UnknownRecord | null {
  return isRecord(value) ? value : null;
}

// These pass a member on as it came, null or missing too, and touch only one of the wrong kind.

export function keptNumber(value: unknown): number | null | undefined {
  return value === undefined ? undefined : statedNumber(value);
}

export function keptText(value: unknown): string | null | undefined {
  return value == null ? value : textOf(value);
}

export function keptFlag(value: unknown): boolean | null | undefined {
  return value === undefined || typeof value === 'boolean' ? value : null;
}

export function keptNumberOrText(value: unknown): number | string | null | undefined {
  return typeof value === 'number' ? value : keptText(value);
}

export function keptList(value: unknown): unknown[] | null | undefined {
  if (value === undefined) return undefined;
  return Array.isArray(value) ? asList(value) : null;
}

export function keptIds(value: unknown): number[] | null | undefined {
  const list = keptList(value);
  return list && list.flatMap((id) => statedNumber(id) ?? []);
}
