import { asRecord, parseJson, type UnknownRecord } from '@brivel/core/values';

/** A screen's record and the stored JSON text read alike; anything else has no members. */
export const parseJsonObject = (value: unknown): UnknownRecord =>
  asRecord(typeof value === 'string' ? parseJson(value) : value);
