import { isLocalDemoActive } from '@brivel/core';
import { errorText, isFiniteNumber } from '@brivel/core/values';
import { buildDrawerKickEscPos, type PrinterProtocol } from '@brivel/receipts';
import { DEFAULT_PRINTER_PORT } from '../settings/default-port';
import { entryToTransportConfig, printerHandlesReceipt, transportSupportsRawBytes } from '../settings/printer-entries';
import { makePrinterId } from '../settings/printer-names';
import type { NativePrinterTarget, PrinterTransport } from '../settings/printer.types';
import { printersForJob } from '../settings/printers-for-job';
import { loadRoledPrinters } from '../settings/roled-printers';
import { singleToTransportConfig, type SinglePrinterSettings } from '../settings/single-printer';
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

function singleDrawers(single: SinglePrinterSettings): Drawer[] {
  const { tcp, rawProtocol, receiptNetworkModel } = single;
  return tcp && isStarPrinter(rawProtocol, receiptNetworkModel)
    ? drawersAt({ tcpHost: tcp.host, tcpPort: tcp.port }, 'starline')
    : drawersAt(singleToTransportConfig(single), rawProtocol);
}

/** It names what would help: to set up a printer again that is there already helps nobody. */
async function withoutDrawerText(single: SinglePrinterSettings): Promise<string> {
  const list = await loadRoledPrinters();
  const switches = list.filter(
    ({ role, transport }) => printerHandlesReceipt(role) && transportSupportsRawBytes(transport),
  );
  if (switches.some(({ openDrawer }) => openDrawer)) return drawerNotConfiguredMessage('android');
  if (switches.length > 0) {
    return 'None of the printers under Stations & roles opens the cash drawer. Turn on “Open cash drawer on this printer” in Settings → Printers.';
  }
  const [drawer] = singleDrawers(single);
  if (list.length === 0 || !drawer) return drawerNotConfiguredMessage('android');
  const isListed = list.some(({ transport }) => makePrinterId(transport) === makePrinterId(drawer.transport));
  // An import would only answer that the printer is there.
  if (isListed) {
    return 'The receipt printer is only for the kitchen under Stations & roles, so it doesn’t open the cash drawer. Make it “Receipt + Kitchen” in Settings → Printers, and turn on “Open cash drawer on this printer”.';
  }
  return 'The receipt printer is missing under Stations & roles, so it doesn’t open the cash drawer. Tap “Import current printers into roled list” in Settings → Printers.';
}

/** The one to pulse, or what to tell where there is none. */
async function findDrawer(target: NativePrinterTarget | null | undefined): Promise<Drawer | string> {
  if (target) return namedDrawers(target)[0] ?? drawerNotConfiguredMessage('android');
  const { roled, single } = await printersForJob('drawer');
  const drawers = roled
    ? roled.flatMap((entry) => drawersAt(entryToTransportConfig(entry), entry.rawProtocol))
    : singleDrawers(single);
  return drawers[0] ?? withoutDrawerText(single);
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
    const drawer = await findDrawer(target);
    if (typeof drawer === 'string') return { success: false, message: drawer };
    const { kind } = drawer.transport;
    return await pulse(drawer).then(
      () => ({ success: true, message: `Cash drawer command sent (${kind}).` }),
      (error: unknown) => ({ success: false, message: `Failed to open cash drawer. ${kind}: ${errorText(error)}` }),
    );
  } catch (error) {
    return { success: false, message: `Cash drawer command failed: ${errorText(error)}` };
  }
}
