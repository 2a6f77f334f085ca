import type { PrinterProtocol } from '@brivel/receipts';
import type { PrinterEntry, PrintJobType } from '../settings/printer.types';

/** Amounts are dollars. */
export interface ReceiptTextContent {
  readonly storeName: string;
  readonly storeAddress: string;
  readonly orderNumber: string;
  readonly orderType: string;
  readonly date: Date;
  readonly cashierName: string;
  readonly items: readonly { readonly name: string; readonly quantity: number; readonly price: number }[];
  readonly subtotal: number;
  readonly tax: number;
  readonly tip: number;
  readonly discount: number;
  readonly total: number;
  readonly paymentMethod: string;
  readonly footer?: string;
  /** Only for failure reports. */
  readonly orderId?: number;
}

export interface PrintJobRequest {
  readonly type: PrintJobType;
  readonly plainText?: string;
  /** Printed only when there is no `plainText`. */
  readonly content?: ReceiptTextContent;
  /** In place of the stored printers with roles. An empty list sets those aside too, and leaves the single printer. */
  readonly targets?: readonly PrinterEntry[];
  readonly printerName?: string;
  /** Only tells requests apart: the bytes are sent once. */
  readonly copies?: number;
  readonly diagnosticId?: string;
  /** Printer-ready bytes for each protocol, sent in place of the text. */
  readonly protocolBase64Escpos?: Readonly<Partial<Record<PrinterProtocol, string>>>;
  /** The same by a printer's id; these win. */
  readonly targetBase64Escpos?: Readonly<Record<string, string>>;
}

export interface PrintResult {
  /** False also when some of the printers printed: the message names those that didn't. */
  readonly success: boolean;
  readonly message: string;
}

export interface ListedPrinter {
  readonly name: string;
  readonly isDefault: boolean;
  readonly isConnected: boolean;
  readonly type: 'thermal';
}
