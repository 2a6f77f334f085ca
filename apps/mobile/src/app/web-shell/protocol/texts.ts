/**
 * Accepts undefined or a string of up to `most` UTF-16 units; null fails.
 */
export const isAbsentOrShortString = (value: unknown, most: number): boolean =>
  value === undefined || (typeof value === 'string' && value.length <= most);
