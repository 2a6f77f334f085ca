import { trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';

/** For prints whose key is their text: long enough to stop a double tap, short enough for the next customer's label. */
export const REPEAT_PRINT_AFTER_MS = 5000;

export function createPrintJobId(): string {
  return `print_${device.clock.now()}_${Math.random().toString(36).slice(2, 10).padEnd(8, '0')}`;
}

export function createPrintIdempotencyKey(parts: readonly (string | number | boolean | null | undefined)[]): string {
  return parts.map(trimmedText).filter(Boolean).join(':').toLowerCase();
}
