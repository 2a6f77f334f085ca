import type { EscPosTextOptions, PrinterProtocol } from '@brivel/receipts';
import type { StarLabelDocument } from '../labels/star-label-document';
import type { NativePrinterSdkError, PrintDiagnostic } from '../star/star-errors';
import type { PrintTemplateProvenance } from '../templates/template.types';
import type { ReceiptTransportKind } from '../transports/transport.types';
import type { ConfiguredReceiptSettings, ReceiptSettingsOverrides } from './receipt-settings';

/** A receipt that is ready for the printer, and prints in place of the text. */
export interface RenderedReceiptPayload {
  readonly protocol: PrinterProtocol;
  readonly bytes?: Uint8Array;
  readonly html?: string;
  /** A Star network printer prints this rather than the bytes. */
  readonly starDocument?: StarLabelDocument;
  readonly provenance?: PrintTemplateProvenance;
}

export interface ReceiptQueueEntry {
  readonly idempotencyKey: string;
  readonly printerName?: string;
  readonly orderId?: number;
  readonly localOrderId?: number;
  readonly serverOrderId?: number;
  readonly isOrderReceipt?: boolean;
}

export interface ReceiptPrintRun {
  readonly plainText: string;
  readonly renderedPayload?: RenderedReceiptPayload;
  /** Throws once someone else is signed in. Asked before the job is queued, and again before it is sent. */
  readonly assertCurrentScope?: () => void;
  readonly escOptions: EscPosTextOptions;
  /** Names the caller in failure reports. */
  readonly source: string;
  readonly isTestPrint: boolean;
  /** Negative for an order kept on the device. */
  readonly orderId?: number | null;
  /** Only recorded. */
  readonly forceReprint?: boolean;
  /** Only recorded: the pulse is a matter of `escOptions`. */
  readonly openDrawer?: boolean;
  readonly diagnosticId?: string;
  readonly printerName?: string;
  readonly settingsOverrides?: ReceiptSettingsOverrides;
  /** Without it the receipt is sent at once, and nothing of it is kept. */
  readonly queue?: ReceiptQueueEntry;
}

export interface ReceiptPrintPhase {
  readonly phase: string;
  readonly state: 'start' | 'success' | 'failure';
  readonly timestamp: string;
  readonly durationMs: number;
  readonly details?: object;
}

export interface ReceiptStarStatus {
  readonly coverOpen?: boolean;
  readonly paperEmpty?: boolean;
  readonly hasError?: boolean;
}

export interface ReceiptPrintError {
  readonly name: string;
  readonly message: string;
  readonly stack?: string;
  readonly sdkError?: NativePrinterSdkError;
}

export interface ReceiptPrintLog {
  readonly attemptId: string;
  readonly source: string;
  readonly phase: string;
  readonly success: boolean;
  /** False also for a success that the queue answered from an earlier print. */
  readonly printed: boolean;
  readonly startedAt: string;
  readonly finishedAt: string;
  readonly durationMs: number;
  readonly error: ReceiptPrintError | null;
  readonly transportChosen: ReceiptTransportKind;
  readonly transportReason: string;
  readonly savedSettings: ConfiguredReceiptSettings | null;
  readonly effectiveSettings: ConfiguredReceiptSettings | null;
  readonly usbPresent: boolean;
  readonly bluetoothPresent: boolean;
  readonly usbIgnored: boolean;
  readonly btIgnored: boolean;
  readonly builtInIgnored: boolean;
  readonly orderId: number | null;
  readonly forceReprint: boolean;
  readonly openDrawer: boolean;
  readonly isTestPrint: boolean;
  readonly starIdentifier: string | null;
  readonly interfaceType: 'Lan' | null;
  readonly starStatus: ReceiptStarStatus | null;
  readonly template?: PrintTemplateProvenance;
  readonly phases: readonly ReceiptPrintPhase[];
  readonly lastLocalLogLines: readonly string[];
}

export interface ReceiptPrintRunResult {
  readonly success: boolean;
  readonly message: string;
  readonly transport: ReceiptTransportKind;
  readonly queuedJobId?: string;
  readonly printLog: ReceiptPrintLog;
  readonly failureReportQueued?: boolean;
  readonly failureReportId?: string | null;
}

/** Never rejects: every failure is a result. */
export type RunReceiptPrint = (run: ReceiptPrintRun) => Promise<ReceiptPrintRunResult>;

export interface CustomerReceiptPrintResult {
  /** False also when the receipt printed and the drawer stayed shut; the message says so. */
  readonly success: boolean;
  readonly message: string;
  readonly failureReportQueued?: boolean;
  readonly failureReportId?: string | null;
  readonly printDiagnostic?: PrintDiagnostic;
}
