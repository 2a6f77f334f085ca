import { isRecord, numberOr } from '@brivel/core/values';

/** Whether a register has chosen templates over its existing printing. */
export interface PrintPreferences {
  readonly enabled: boolean;
  readonly version: number;
}

export interface PrintPreferencesChange {
  readonly enabled: boolean;
  /** The version last read. The service refuses the change when another has come between. */
  readonly expectedVersion: number;
}

export function readPrintPreferences(reply: unknown): PrintPreferences {
  // Taken for "not chosen", it would switch the device's working templates off.
  if (!isRecord(reply)) throw new Error('The printing mode could not be read.');
  const { enabled, version } = reply;
  return { enabled: enabled === true, version: numberOr(version, 0) };
}
