import { parseJson, textOf } from '@brivel/core/values';
import type { SqlValue } from '@brivel/device';

export type SqlRow = Record<string, SqlValue>;

/** A ledger that can't be read must not pass for an empty one. */
export function damaged(cause?: unknown): never {
  throw new Error(
    'A record of offline work on this device cannot be read. Keep the app installed and contact support.',
    { cause },
  );
}

export function storedRecord<Stored>(column: SqlValue | undefined, isStored: (value: unknown) => value is Stored) {
  const value = parseJson(textOf(column));
  return isStored(value) ? value : damaged();
}

export function storedState<State extends string>(column: SqlValue | undefined, states: readonly State[]): State {
  return states.find((state) => state === column) ?? damaged();
}

export const storedText = (column: SqlValue | undefined): string | null => (column == null ? null : String(column));
