import { asList, asRecord, isFiniteNumber, isRecord, type UnknownRecord } from '@brivel/core/values';

/** The service answers a creation with the bare id, with the record, or with the record in a second envelope. */
export function createdId(reply: unknown): number | null {
  const record = asRecord(reply);
  return [reply, record.id, asRecord(record.data).id].find(isFiniteNumber) ?? null;
}

/** A reply that is no list has no such entry. */
export function firstWithId<Entry extends UnknownRecord>(
  reply: readonly Entry[] | null,
): (Entry & { readonly id: number }) | undefined {
  return asList(reply).find((entry): entry is Entry & { id: number } => isRecord(entry) && entry.id != null);
}
