import { isLocalDemoActive } from '@brivel/core';
import { errorText, isFiniteNumber } from '@brivel/core/values';
import { buildDrawerKickEscPos, type PrinterProtocol } from '@brivel/receipts';
import { DEFAULT_PRINTER_PORT } from '../settings/default-port';
import { entryToTransportConfig, selectDrawerPrinters } from '../settings/printer-entries';
import type { NativePrinterTarget, PrinterTransport } from '../settings/printer.types';
import { loadRoledPrinters } from '../settings/roled-printers';
import { loadSinglePrinterSettings } from '../settings/single-printer';
import { openStarLanDrawer } from '../star';
import { sendToBluetoothPrinter, sendToUsbPrinter } from '../transports/attached-printers';
import { hasIosBluetoothPrinter } from '../transports/ios-printing';
import { getBrivelEscPosPrinter } from '../transports/printer-module';
import { sendTcpBuffer } from '../transports/raw-tcp';
import { isStarPrinter } from '../transports/transport-choice';
import type { ReceiptTransportConfig } from '../transports/transport.types';
import type { PrintResult } from './service.types';

export type DrawerTransport = Extract<PrinterTransport, { kind: 'usb' | 'bluetooth' | 'tcp' }>;

type DrawerPrinters = Pick<ReceiptTransportConfig, 'usb' | 'bluetoothAddress' | 'tcpHost' | 'tcpPort'>;

export interface DrawerTransportRequest extends DrawerPrinters {
  readonly platform: string;
  readonly hasNativeEscPos?: boolean;
  readonly hasBluetoothPrint?: boolean;
  readonly hasIosBluetoothPrint?: boolean;
}

interface Drawer {
  readonly transport: DrawerTransport;
  readonly protocol: PrinterProtocol;
}

export function resolveDrawerTransports(request: DrawerTransportRequest): DrawerTransport[] {
  const { platform, usb, tcpPort } = request;
  const hasAndroidModule = platform === 'android' && request.hasNativeEscPos;
  const hasBluetooth =
    (hasAndroidModule && request.hasBluetoothPrint) || (platform === 'ios' && request.hasIosBluetoothPrint);
  const address = request.bluetoothAddress?.trim();
  const host = request.tcpHost?.trim();

  const transports: DrawerTransport[] = [];
  if (hasAndroidModule && isFiniteNumber(usb?.vendorId) && isFiniteNumber(usb.productId)) {
    transports.push({ kind: 'usb', vendorId: usb.vendorId, productId: usb.productId });
  }
  if (hasBluetooth && address) transports.push({ kind: 'bluetooth', address });
  if (host) transports.push({ kind: 'tcp', host, port: tcpPort && tcpPort > 0 ? tcpPort : DEFAULT_PRINTER_PORT });
  return transports;
}

export function drawerNotConfiguredMessage(platform: string): string {
  return platform === 'ios'
    ? 'Configure an MFi Bluetooth or network (TCP) receipt printer in Settings → Printers to pulse the cash drawer. AirPrint cannot open drawers.'
    : 'Configure a USB, Bluetooth, or network (TCP) receipt printer in Settings → Printers to pulse the cash drawer.';
}

function drawersAt(printers: DrawerPrinters, protocol: PrinterProtocol = 'escpos'): Drawer[] {
  const attached = getBrivelEscPosPrinter();
  return resolveDrawerTransports({
    ...printers,
    platform: 'android',
    hasNativeEscPos: attached !== null,
    hasBluetoothPrint: attached?.printBluetoothBase64 !== undefined,
    hasIosBluetoothPrint: hasIosBluetoothPrinter(),
  }).map((transport) => ({ transport, protocol }));
}

function namedDrawers({ host, port, rawProtocol, model }: NativePrinterTarget): Drawer[] {
  return drawersAt({ tcpHost: host, tcpPort: port }, isStarPrinter(rawProtocol, model) ? 'starline' : 'escpos');
}

async function configuredDrawers(): Promise<Drawer[]> {
  const [roled, single] = await Promise.all([loadRoledPrinters(), loadSinglePrinterSettings()]);
  // Once printers have roles, their drawer switches alone decide, even when all are off.
  if (roled.length > 0) {
    return selectDrawerPrinters(roled).flatMap((entry) => drawersAt(entryToTransportConfig(entry), entry.rawProtocol));
  }
  const { usb, bluetoothAddress, tcp, rawProtocol, receiptNetworkModel } = single;
  const network = { tcpHost: tcp?.host, tcpPort: tcp?.port };
  return tcp && isStarPrinter(rawProtocol, receiptNetworkModel)
    ? drawersAt(network, 'starline')
    : drawersAt({ usb, bluetoothAddress, ...network }, rawProtocol);
}

async function withoutDrawerText(): Promise<string> {
  const roled = await loadRoledPrinters();
  if (roled.length === 0 || selectDrawerPrinters(roled).length > 0) return drawerNotConfiguredMessage('android');
  // The printers are there, so to set one up again would help nobody.
  return 'None of the printers under Stations & roles opens the cash drawer. Turn on “Open cash drawer on this printer” in Settings → Printers.';
}

function pulse({ transport, protocol }: Drawer): Promise<void> {
  const bytes = buildDrawerKickEscPos(protocol);
  if (transport.kind === 'usb') return sendToUsbPrinter(transport, bytes, 'drawer command');
  if (transport.kind === 'bluetooth') return sendToBluetoothPrinter(transport.address, bytes, 'drawer command');
  const { host, port } = transport;
  return protocol === 'starline' ? openStarLanDrawer({ host }) : sendTcpBuffer(host, port, bytes);
}

/** Never queued and never tried on a second printer: a drawer that opens later, or elsewhere, stands open unwatched. */
export async function pulseCashDrawer(target?: NativePrinterTarget | null): Promise<PrintResult> {
  if (isLocalDemoActive()) return { success: true, message: 'Simulated demo cash drawer.' };
  try {
    const drawer = (target ? namedDrawers(target) : await configuredDrawers()).at(0);
    if (!drawer) return { success: false, message: await withoutDrawerText() };
    const { kind } = drawer.transport;
    return await pulse(drawer).then(
      () => ({ success: true, message: `Cash drawer command sent (${kind}).` }),
      (error: unknown) => ({ success: false, message: `Failed to open cash drawer. ${kind}: ${errorText(error)}` }),
    );
  } catch (error) {
    return { success: false, message: `Cash drawer command failed: ${errorText(error)}` };
  }
}
