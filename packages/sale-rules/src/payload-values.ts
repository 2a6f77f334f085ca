import { asList, isRecord, numberOr, type UnknownRecord } from '@brivel/core/values';

/** The entries of a list that are records; none when it is no list. */
export function recordsIn(list: unknown): UnknownRecord[] {
  return asList(list).filter(isRecord);
}

/** A finite number, from a number or a text. Null is no number here, so that a missing price never reads as 0. */
export function optionalNumber(value: unknown): number | undefined {
  return value == null ? undefined : numberOr(value, undefined);
}
