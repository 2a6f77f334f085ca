import { clamp } from '@brivel/core/values';

const TEXT_SCALES = new Map<unknown, number>([
  ['small', 0.86],
  ['large', 1.22],
  ['xlarge', 1.42],
  ['jumbo', 1.62],
]);

export const labelTextScale = (labelTextSize: string | undefined): number => TEXT_SCALES.get(labelTextSize) ?? 1;

/** Worked out in whole hundredths, so that an exact half rounds up whatever the binary fraction makes of it. */
export function scaledFont(base: number, scale: number, least: number, most: number): number {
  return clamp(Math.round((base * Math.round(scale * 100)) / 100), least, most);
}
