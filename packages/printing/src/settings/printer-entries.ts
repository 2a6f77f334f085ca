import { asRecord, isFiniteNumber } from '@brivel/core/values';
import type { ReceiptTransportConfig } from '../transports/transport.types';
import { DEFAULT_PRINTER_PORT } from './default-port';
import { defaultLabelForTransport, makePrinterId } from './printer-names';
import type {
  LegacyPrinterConfig,
  PrinterEntry,
  PrinterRole,
  PrinterTransport,
  PrintJobType,
  TcpPrinterConfig,
  UsbPrinterConfig,
} from './printer.types';

const isFilledText = (value: unknown) => typeof value === 'string' && value !== '';

function isValidTransport(value: unknown): boolean {
  const transport = asRecord(value);
  switch (transport.kind) {
    case 'usb':
      return isFiniteNumber(transport.vendorId) && isFiniteNumber(transport.productId);
    case 'bluetooth':
      return isFilledText(transport.address);
    case 'tcp':
      return isFilledText(transport.host) && isFiniteNumber(transport.port);
    case 'builtIn':
      return transport.provider === 'woyou';
    default:
      return transport.kind === 'airprint';
  }
}

export function isValidPrinterEntry(value: unknown): value is PrinterEntry {
  const { id, label, role, transport } = asRecord(value);
  const hasRole = role === 'receipt' || role === 'kitchen' || role === 'both';
  return typeof id === 'string' && typeof label === 'string' && hasRole && isValidTransport(transport);
}

export const printerHandlesReceipt = (role: PrinterRole): boolean => role === 'receipt' || role === 'both';
export const printerHandlesKitchen = (role: PrinterRole): boolean => role === 'kitchen' || role === 'both';
export const transportSupportsRawBytes = (transport: PrinterTransport): boolean => transport.kind !== 'airprint';

export function selectPrintersForJob(entries: readonly PrinterEntry[], type: PrintJobType): PrinterEntry[] {
  return entries.filter(({ role, transport }) =>
    type === 'kitchen_ticket'
      ? printerHandlesKitchen(role) && transportSupportsRawBytes(transport)
      : printerHandlesReceipt(role),
  );
}

export function selectDrawerPrinters(entries: readonly PrinterEntry[]): PrinterEntry[] {
  return entries.filter(
    ({ role, openDrawer, transport }) =>
      printerHandlesReceipt(role) && openDrawer && transportSupportsRawBytes(transport),
  );
}

export function upsertPrinter(entries: readonly PrinterEntry[], entry: PrinterEntry): PrinterEntry[] {
  const place = entries.findIndex(({ id }) => id === entry.id);
  return place < 0 ? [...entries, entry] : entries.map((each, index) => (index === place ? entry : each));
}

export function removePrinter(entries: readonly PrinterEntry[], id: string): PrinterEntry[] {
  return entries.filter((entry) => entry.id !== id);
}

export function dedupePrinters(entries: readonly PrinterEntry[]): PrinterEntry[] {
  return entries.filter((entry, index) => entries.findIndex(({ id }) => id === entry.id) === index);
}

/** The list once a network printer has another address; null where it stays as it is. */
export function withMovedPrinter(
  entries: readonly PrinterEntry[],
  from: TcpPrinterConfig,
  to: TcpPrinterConfig,
): PrinterEntry[] | null {
  const before: PrinterTransport = { kind: 'tcp', ...from };
  const after: PrinterTransport = { kind: 'tcp', ...to };
  // An import knows its printers by this id: with the old one, it would add the printer again.
  const [oldId, id] = [makePrinterId(before), makePrinterId(after)];
  const isAt = (place: string) => (entry: PrinterEntry) => makePrinterId(entry.transport) === place;
  // Two printers may have swapped their addresses. As one entry, the kitchen's would lose its tickets.
  if (!entries.some(isAt(oldId)) || entries.some(isAt(id))) return null;

  const moved = (entry: PrinterEntry): PrinterEntry => {
    const isNamedByAddress = entry.label === defaultLabelForTransport(before);
    const label = isNamedByAddress ? defaultLabelForTransport(after) : entry.label;
    return { ...entry, id, label, transport: after };
  };
  return entries.map((entry) => (isAt(oldId)(entry) ? moved(entry) : entry));
}

/** The first printer goes on printing everything and keeps the drawer; the others only ever got kitchen tickets. */
export function legacyConfigToEntries(config: LegacyPrinterConfig): PrinterEntry[] {
  const { builtInProvider, usb, bluetoothAddress, tcp, rawProtocol } = config;
  const transports: PrinterTransport[] = [];
  if (builtInProvider) transports.push({ kind: 'builtIn', provider: builtInProvider });
  if (usb) transports.push({ kind: 'usb', ...usbIdentity(usb) });
  if (bluetoothAddress) transports.push({ kind: 'bluetooth', address: bluetoothAddress });
  if (tcp?.host) transports.push({ kind: 'tcp', host: tcp.host, port: tcp.port });

  const entryOf = (transport: PrinterTransport, role: PrinterRole, openDrawer: boolean): PrinterEntry => ({
    id: makePrinterId(transport),
    label: defaultLabelForTransport(transport),
    role,
    transport,
    rawProtocol,
    openDrawer,
  });
  const entries = transports.map((transport, index) =>
    index === 0 ? entryOf(transport, 'both', config.openDrawer) : entryOf(transport, 'kitchen', false),
  );
  if (config.iosAirPrint) entries.push(entryOf({ kind: 'airprint' }, 'receipt', false));
  return dedupePrinters(entries);
}

export function entryToTransportConfig(entry: PrinterEntry, printerName?: string | null): ReceiptTransportConfig {
  const { transport } = entry;
  return {
    usb: transport.kind === 'usb' ? usbIdentity(transport) : null,
    tcpHost: transport.kind === 'tcp' ? transport.host : null,
    tcpPort: transport.kind === 'tcp' ? transport.port : DEFAULT_PRINTER_PORT,
    bluetoothAddress: transport.kind === 'bluetooth' ? transport.address : null,
    builtInProvider: transport.kind === 'builtIn' ? transport.provider : null,
    iosAirPrint: transport.kind === 'airprint',
    printerName: printerName ?? entry.label,
    rawProtocol: entry.rawProtocol,
  };
}

function usbIdentity({ vendorId, productId, deviceName }: UsbPrinterConfig): UsbPrinterConfig {
  return { vendorId, productId, deviceName };
}
