/** The printer's scanner as the web register wants it at this station. */
export interface NativeStarScannerConfig {
  readonly enabled: boolean;
  readonly host?: unknown;
  readonly port?: unknown;
  readonly model?: unknown;
  /** The page's session that it is meant for: `tenantSlug`, `loginIdentity`, `storeId`, `stationId`. */
  readonly session?: unknown;
}

export interface NativeScannerStatus {
  readonly state:
    | 'not_configured'
    | 'connecting'
    | 'printer_connected'
    | 'scanner_connected'
    | 'scanner_disconnected'
    | 'error';
  readonly message: string;
  readonly printerConfigured: boolean;
  readonly printerHost: string | null;
  readonly printerPort: number | null;
  readonly scannerModel: 'BSD-40U';
}

export interface NativeHardwareScan {
  readonly barcode: string;
  readonly format: 'PDF417' | null;
  readonly source: 'star-mc-print3' | 'hid';
  /** When it was forwarded, in epoch milliseconds. */
  readonly timestamp: number;
  readonly hidTiming?: { readonly inputDurationMs: number; readonly eventDurationMs: number; readonly quietMs: number };
}

/** What the scanners tell the web register unasked. */
export type ScannerPush =
  | { readonly type: 'NATIVE_SCANNER_STATUS'; readonly payload: NativeScannerStatus }
  | { readonly type: 'NATIVE_HARDWARE_SCAN'; readonly payload: NativeHardwareScan };
