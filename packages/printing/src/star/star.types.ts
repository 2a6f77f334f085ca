import type { StarPrinterStatus } from '@brivel/device';
import type { DateValue } from '../labels/label.types';
import type { PrintObserver } from '../transports/diagnostics';

/** No time-out is shorter than a second. */
export interface StarLanPrintOptions extends PrintObserver {
  readonly host: string;
  /** For opening; 12 s unless given. */
  readonly timeoutMs?: number;
  /** 30 s unless given. */
  readonly printTimeoutMs?: number;
  /** For closing and releasing a connection made for one print; 5 s unless given. */
  readonly statusTimeoutMs?: number;
}

/** Met while letting go of the printer. It says nothing about the print. */
export interface StarCleanupError {
  readonly operation: 'close' | 'dispose';
  readonly name: string;
  readonly message: string;
  readonly stack?: string;
}

export interface StarLanPrintResult {
  readonly printed: true;
  readonly status: StarPrinterStatus | null;
  readonly cleanupErrors: readonly StarCleanupError[];
  /** The printer's spooler took the job. */
  readonly spooled?: boolean;
  readonly spoolJobId?: number;
}

/** The command text of a document, or raw bytes. */
export type StarPayload = string | Uint8Array;

export interface StarProbeResult {
  readonly ok: boolean;
  /** False when the answer says nothing about whether the printer can be reached. */
  readonly connectionAttempted: boolean;
  readonly message: string;
}

export interface StarScanCallbacks {
  readonly onScan: (scan: string) => void;
  readonly onScannerConnected?: () => void;
  readonly onScannerDisconnected?: () => void;
  /** From the scanner itself, or because a call to its printer timed out, which has ended the session. */
  readonly onCommunicationError?: (message: string) => void;
}

export interface StarCannabisLabel {
  readonly name: string;
  readonly barcodeId: string;
  readonly thc?: string;
  readonly thcA?: string;
  readonly cbd?: string;
  readonly cbdA?: string;
  readonly weight?: string;
  readonly lotNumber?: string;
  readonly manufacturer?: string;
  readonly soldBy?: string;
  readonly licenseNumber?: string;
  readonly harvestDate?: DateValue;
  readonly expirationDate?: DateValue;
}
