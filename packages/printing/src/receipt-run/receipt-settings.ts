import { isMcPrint3Model, type PrinterProtocol } from '@brivel/receipts';
import { DEFAULT_PRINTER_PORT } from '../settings/default-port';
import { entryToTransportConfig, selectPrintersForJob } from '../settings/printer-entries';
import type {
  BuiltInPrinterProvider,
  NativePrinterTarget,
  PrinterEntry,
  ReceiptNetworkModel,
} from '../settings/printer.types';
import { loadRoledPrinters } from '../settings/roled-printers';
import { loadSinglePrinterSettings } from '../settings/single-printer';
import { loadAutoPrintEnabled } from '../settings/switches';
import { chooseTransport } from '../transports/transport-choice';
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

function settingsOfEntry(entry: PrinterEntry): Omit<ConfiguredReceiptSettings, 'autoPrint'> {
  const { usb, tcpHost, tcpPort, bluetoothAddress, builtInProvider, iosAirPrint } = entryToTransportConfig(entry);
  return {
    tcpHost: tcpHost ?? null,
    tcpPort: tcpPort ?? DEFAULT_PRINTER_PORT,
    rawProtocol: entry.rawProtocol ?? 'escpos',
    receiptNetworkModel: 'generic',
    usbVendor: usb?.vendorId ?? null,
    usbProduct: usb?.productId ?? null,
    bluetoothAddress: bluetoothAddress ?? null,
    builtinProvider: builtInProvider ?? null,
    iosAirPrint: iosAirPrint ?? false,
  };
}

/** The station's receipt printer: the single one, or without it the first of the printers with roles that prints receipts. */
export async function loadConfiguredReceiptSettings(): Promise<ConfiguredReceiptSettings> {
  const [saved, roled, autoPrint] = await Promise.all([
    loadSinglePrinterSettings(),
    loadRoledPrinters(),
    loadAutoPrintEnabled(),
  ]);
  const single: ConfiguredReceiptSettings = {
    tcpHost: saved.tcp?.host ?? null,
    tcpPort: saved.tcp?.port ?? DEFAULT_PRINTER_PORT,
    rawProtocol: saved.rawProtocol,
    receiptNetworkModel: saved.receiptNetworkModel,
    usbVendor: saved.usb?.vendorId ?? null,
    usbProduct: saved.usb?.productId ?? null,
    bluetoothAddress: saved.bluetoothAddress,
    builtinProvider: saved.builtInProvider,
    iosAirPrint: saved.iosAirPrint,
    autoPrint,
  };
  if (chooseTransport(single.rawProtocol, transportConfig(single)).target) return single;
  const [entry] = selectPrintersForJob(roled, 'receipt');
  return entry ? { ...settingsOfEntry(entry), autoPrint } : single;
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
