import { makePrinterId } from '../settings/printer-names';
import type { PrinterTransport, SinglePrinterConfig } from '../settings/printer.types';
import { loadSinglePrinterSettings } from '../settings/single-printer';

/** What the single-printer settings hold, whether or not this device can reach it. */
export function configuredTransports(config: SinglePrinterConfig): PrinterTransport[] {
  const { usb, bluetoothAddress, builtInProvider, tcp } = config;
  const transports: PrinterTransport[] = [];
  if (usb) transports.push({ kind: 'usb', ...usb });
  if (bluetoothAddress) transports.push({ kind: 'bluetooth', address: bluetoothAddress });
  if (builtInProvider) transports.push({ kind: 'builtIn', provider: builtInProvider });
  if (tcp) transports.push({ kind: 'tcp', ...tcp });
  if (config.iosAirPrint) transports.push({ kind: 'airprint' });
  return transports;
}

export function singlePrinterId(config: SinglePrinterConfig): string {
  const transports = configuredTransports(config);
  const first = transports.find(({ kind }) => kind === 'builtIn') ?? transports.at(0);
  if (!first) return 'unconfigured';
  return first.kind === 'airprint' ? 'ios-airprint' : makePrinterId(first);
}

/** The name under which the queue knows the single printer. No caller in the app. */
export async function mobilePrinterId(): Promise<string> {
  return singlePrinterId(await loadSinglePrinterSettings());
}
