import { numberOr, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';

/** Refuses a write that was made from an older copy of the record. */
export function prior(current: unknown, expected: unknown): void {
  if ((current ?? null) !== (expected ?? null)) throw new Error('This demo record changed. Refresh and try again.');
}

/** Rises also between two writes within one millisecond. */
export function stamp(previous: unknown): number {
  return Math.max(device.clock.now(), numberOr(previous, 0) + 1);
}

/** Lays the changes over the record and gives it its next version. */
export function revise(record: UnknownRecord, version: 'modifiedAt' | 'revision', changes: UnknownRecord) {
  return Object.assign(record, changes, { [version]: stamp(record[version]) });
}

/** For changes that carry the version they were made from under the record's own name for it. */
export function reviseIfCurrent(record: UnknownRecord, version: 'modifiedAt' | 'revision', changes: UnknownRecord) {
  prior(record[version], changes[version]);
  return revise(record, version, changes);
}
