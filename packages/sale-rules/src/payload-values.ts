import { numberOr } from '@brivel/core/values';

/** A finite number, from a number or a text. Null is no number here, so that a missing price never reads as 0. */
export function optionalNumber(value: unknown): number | undefined {
  return value == null ? undefined : numberOr(value, undefined);
}
