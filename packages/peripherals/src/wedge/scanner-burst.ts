// No caller in the app.
import { withoutAbsent } from '@brivel/core/values';

export const DEFAULT_SCANNER_BURST_OPTIONS = { minLength: 4, maxAverageGapMs: 80, maxGapMs: 250 };

export type ScannerBurstOptions = Partial<typeof DEFAULT_SCANNER_BURST_OPTIONS>;

/** Whether keys pressed at these times came from a scanner rather than a person. */
export function isScannerBurst(timestamps: readonly number[], options: ScannerBurstOptions = {}): boolean {
  const { minLength, maxAverageGapMs, maxGapMs } = { ...DEFAULT_SCANNER_BURST_OPTIONS, ...withoutAbsent(options) };
  if (timestamps.length < Math.max(2, minLength)) return false;
  const gaps = timestamps.slice(1).map((time, before) => time - (timestamps[before] ?? Number.NaN));
  if (!gaps.every((gap) => Number.isFinite(gap) && gap >= 0 && gap <= maxGapMs)) return false;
  return gaps.reduce((sum, gap) => sum + gap) / gaps.length <= maxAverageGapMs;
}
