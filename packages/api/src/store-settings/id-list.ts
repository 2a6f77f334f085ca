import { parseJson } from '@brivel/core/values';

/** Reads a JSON list, or ids with commas between them. */
export function parseIdList(text: string | null | undefined): number[] {
  if (!text) return [];
  const parsed = parseJson(text);
  const parts: unknown[] = Array.isArray(parsed) ? parsed : text.split(',');
  return parts.map(Number).filter(Number.isFinite);
}

/** No caller in the app. */
export function stringifyIdList(ids: readonly number[]): string | null {
  return ids.length > 0 ? JSON.stringify(ids) : null;
}
