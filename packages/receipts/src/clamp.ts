/**
 * Holds a value between two bounds; if they cross, `most` wins.
 */
export function clamp(value: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, value));
}
