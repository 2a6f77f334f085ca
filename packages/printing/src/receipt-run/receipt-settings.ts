import { isMcPrint3Model, type PrinterProtocol } from '@brivel/receipts';
import { DEFAULT_PRINTER_PORT } from '../settings/default-port';
import { entryToTransportConfig } from '../settings/printer-entries';
import type { BuiltInPrinterProvider, NativePrinterTarget, ReceiptNetworkModel } from '../settings/printer.types';
import { printersForJob } from '../settings/printers-for-job';
import { singleToTransportConfig } from '../settings/single-printer';
import { loadAutoPrintEnabled } from '../settings/switches';
import type { ReceiptTransportConfig, ReceiptTransportKind } from '../transports/transport.types';

export interface ConfiguredReceiptSettings {
  readonly tcpHost: string | null;
  readonly tcpPort: number;
  readonly rawProtocol: PrinterProtocol;
  readonly receiptNetworkModel: ReceiptNetworkModel;
  readonly usbVendor: number | null;
  readonly usbProduct: number | null;
  readonly bluetoothAddress: string | null;
  readonly builtinProvider: BuiltInPrinterProvider | null;
  readonly iosAirPrint: boolean;
  /** Only for the log. */
  readonly autoPrint: boolean;
}

/** A member that is null hides the saved one; only an absent one leaves it. */
export type ReceiptSettingsOverrides = Partial<ConfiguredReceiptSettings>;

export const NO_ATTACHED_PRINTER = {
  usbVendor: null,
  usbProduct: null,
  bluetoothAddress: null,
  builtinProvider: null,
} as const;

/** Of the printer that takes the customers' receipts. */
export async function loadConfiguredReceiptSettings(): Promise<ConfiguredReceiptSettings> {
  const [{ roled, single }, autoPrint] = await Promise.all([printersForJob('sale_receipt'), loadAutoPrintEnabled()]);
  const entry = roled?.[0];
  const config = entry ? entryToTransportConfig(entry) : singleToTransportConfig(single);
  return {
    tcpHost: config.tcpHost ?? null,
    tcpPort: config.tcpPort ?? DEFAULT_PRINTER_PORT,
    rawProtocol: config.rawProtocol ?? 'escpos',
    receiptNetworkModel: entry ? 'generic' : single.receiptNetworkModel,
    usbVendor: config.usb?.vendorId ?? null,
    usbProduct: config.usb?.productId ?? null,
    bluetoothAddress: config.bluetoothAddress ?? null,
    builtinProvider: config.builtInProvider ?? null,
    iosAirPrint: config.iosAirPrint ?? false,
    autoPrint,
  };
}

/** Leaves only the named network printer to be chosen. */
export function receiptSettingsForNativeTarget(
  target: NativePrinterTarget | null | undefined,
): ReceiptSettingsOverrides | undefined {
  if (!target) return undefined;
  return {
    tcpHost: target.host,
    tcpPort: target.port,
    rawProtocol: target.rawProtocol,
    receiptNetworkModel: isMcPrint3Model(target.model) ? 'mC-Print3' : 'generic',
    ...NO_ATTACHED_PRINTER,
    iosAirPrint: false,
  };
}

export function transportConfig(settings: ConfiguredReceiptSettings): ReceiptTransportConfig {
  const { usbVendor: vendorId, usbProduct: productId } = settings;
  return {
    usb: vendorId !== null && productId !== null ? { vendorId, productId } : null,
    tcpHost: settings.tcpHost,
    tcpPort: settings.tcpPort,
    bluetoothAddress: settings.bluetoothAddress,
    builtInProvider: settings.builtinProvider,
    iosAirPrint: settings.iosAirPrint,
    rawProtocol: settings.rawProtocol,
    receiptNetworkModel: settings.receiptNetworkModel,
  };
}

/** The name under which the queue knows the chosen printer. */
export function receiptPrinterId(kind: ReceiptTransportKind, settings: ConfiguredReceiptSettings): string {
  switch (kind) {
    case 'star-io10-lan':
      return `star-lan:${settings.tcpHost ?? 'unconfigured'}`;
    case 'raw-tcp-9100':
      return `tcp:${settings.tcpHost ?? 'unconfigured'}:${settings.tcpPort}`;
    case 'usb':
      return `usb:${settings.usbVendor ?? ''}:${settings.usbProduct ?? ''}`;
    case 'bluetooth':
      return `bt:${settings.bluetoothAddress ?? ''}`;
    case 'builtin':
      return `builtin:${settings.builtinProvider ?? ''}`;
    case 'skipped':
      return 'unconfigured';
  }
}
