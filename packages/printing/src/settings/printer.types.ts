import type { PrinterProtocol } from '@brivel/receipts';

export type BuiltInPrinterProvider = 'woyou';
export type ReceiptNetworkModel = 'mC-Print3' | 'SP742' | 'ION-PT2' | 'generic';
export type PrintJobType = 'receipt' | 'kitchen_ticket' | 'report';
export type PrinterRole = 'receipt' | 'kitchen' | 'both';

export interface UsbPrinterConfig {
  readonly vendorId: number;
  readonly productId: number;
  readonly deviceName?: string;
}

export interface TcpPrinterConfig {
  readonly host: string;
  readonly port: number;
}

export interface PrinterPaperConfig {
  readonly paperWidthMode: 'auto' | '58mm' | '80mm' | 'custom';
  readonly paperWidthChars?: number;
  readonly paperWidthMm?: number;
}

export type PrinterTransport =
  | ({ readonly kind: 'usb' } & UsbPrinterConfig)
  | { readonly kind: 'bluetooth'; readonly address: string; readonly name?: string }
  | ({ readonly kind: 'tcp' } & TcpPrinterConfig)
  | { readonly kind: 'builtIn'; readonly provider: BuiltInPrinterProvider }
  | { readonly kind: 'airprint' };

/** One of the device's receipt and kitchen printers. */
export interface PrinterEntry {
  readonly id: string;
  readonly label: string;
  readonly role: PrinterRole;
  readonly transport: PrinterTransport;
  /** A stored entry without one speaks ESC/POS. */
  readonly rawProtocol?: PrinterProtocol;
  readonly openDrawer?: boolean;
}

/** At most one printer for each way of reaching it. It holds while the device has no printers with roles. */
export interface SinglePrinterConfig {
  readonly builtInProvider: BuiltInPrinterProvider | null;
  readonly usb: UsbPrinterConfig | null;
  readonly bluetoothAddress: string | null;
  readonly tcp: TcpPrinterConfig | null;
  readonly iosAirPrint: boolean;
  readonly rawProtocol: PrinterProtocol;
}

export interface LegacyPrinterConfig extends SinglePrinterConfig {
  readonly openDrawer: boolean;
}

/** A network receipt printer that the caller names in place of the saved settings. */
export interface NativePrinterTarget extends TcpPrinterConfig {
  readonly rawProtocol: PrinterProtocol;
  readonly model?: string;
  readonly label?: string;
}
