import type { EscPosTextOptions, PrinterProtocol } from '@brivel/receipts';
import type { StarLabelDocument } from '../labels/star-label-document';
import type { BuiltInPrinterProvider, UsbPrinterConfig } from '../settings/printer.types';
import type { StarLanPrintResult } from '../star/star.types';
import type { PrintObserver } from './diagnostics';

/** The printers that are set up for one print, and what it sends in place of its text. */
export interface ReceiptTransportConfig extends PrintObserver {
  readonly usb?: UsbPrinterConfig | null;
  readonly tcpHost?: string | null;
  /** 9100 when 0 or absent. */
  readonly tcpPort?: number;
  readonly bluetoothAddress?: string | null;
  readonly builtInProvider?: BuiltInPrinterProvider | null;
  /** No transport serves it. */
  readonly iosAirPrint?: boolean;
  readonly printerName?: string;
  /** Outranks the protocol of the text options. */
  readonly rawProtocol?: PrinterProtocol;
  readonly receiptNetworkModel?: string;
  /** Sent as they are. */
  readonly rawBytes?: Uint8Array;
  /** For a Star network printer; it outranks `rawBytes` there. */
  readonly starDocument?: StarLabelDocument;
  /** Accepted only together with `rawBytes`. */
  readonly renderedHtml?: string;
  /** For the whole of a TCP send, and for opening a Star printer. */
  readonly timeoutMs?: number;
}

export type ReceiptTransportKind = 'star-io10-lan' | 'usb' | 'bluetooth' | 'builtin' | 'raw-tcp-9100' | 'skipped';

export interface ReceiptTransportSelection {
  readonly kind: ReceiptTransportKind;
  readonly reason: string;
  /** Set up too, but passed over for a Star network printer. */
  readonly usbIgnored: boolean;
  readonly bluetoothIgnored: boolean;
  readonly builtInIgnored: boolean;
}

export interface ReceiptTransportResult {
  readonly selection: ReceiptTransportSelection;
  readonly printed: boolean;
  readonly star?: StarLanPrintResult;
}

export type ByteTargetKind = 'usb' | 'bluetooth' | 'builtIn' | 'tcp';

export interface ByteTargetResult {
  readonly kind: ByteTargetKind;
  readonly success: boolean;
  readonly error?: string;
}

export interface ByteTargetsResult {
  readonly attempted: number;
  readonly succeeded: number;
  readonly results: readonly ByteTargetResult[];
}

/** Lets a queued job be sent again to the printer that it was meant for, whatever the settings say by then. */
export interface ReceiptPrintRetryTarget {
  readonly config: ReceiptTransportConfig;
  readonly base64: string;
  readonly plainText: string;
  /** "raw" sends the bytes again; "text" builds a Star document from the text. */
  readonly render: 'raw' | 'text';
  readonly options: EscPosTextOptions;
}
