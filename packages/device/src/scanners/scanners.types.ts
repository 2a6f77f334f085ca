import type { Stop } from '../device.types';

/** As the device reports it: the listener tests every member before it trusts the scan. */
export interface HidLicenseScanEvent {
  readonly epoch: string;
  readonly barcode: string;
  readonly inputDurationMs: number;
  readonly eventDurationMs: number;
  readonly quietMs: number;
}

/** Captures the scans of a licence scanner that is attached as a keyboard. Both calls may throw. */
export interface LicenseScanner {
  /** Each scan from now on carries `epoch`. */
  configure(enabled: boolean, epoch: string): void;
  clear(): void;
  subscribe(listener: (scan: HidLicenseScanEvent) => void): Stop;
}
