import type { Clock } from './device.types';

/** Reads the runtime at every call, so a test's fake timers drive it. */
export const systemClock: Clock = {
  now: () => Date.now(),
  monotonic: () => performance.now(),
};

export const systemTimeZone = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;
