import { device } from '@brivel/device';
import { uint8ToBase64 } from '@brivel/receipts';
import type { BuiltInPrinterProvider, UsbPrinterConfig } from '../settings/printer.types';
import { getBrivelEscPosPrinter } from './printer-module';

export const USB_PERMISSION_DENIED_MESSAGE =
  'Android has not allowed USB access to this printer. Accept the Android USB prompt, then try again.';

/** What the bytes are called when the printer refuses them. */
type Sent = 'print job' | 'drawer command';

export async function ensureUsbPrinterPermission(vendorId: number, productId: number): Promise<void> {
  const ensureUsbPermission = getBrivelEscPosPrinter()?.ensureUsbPermission;
  if (!ensureUsbPermission) throw new Error('USB printing is only available in the Android app.');
  const answer: unknown = await ensureUsbPermission(vendorId, productId).catch((error: unknown) => {
    throw new Error((error instanceof Error && error.message.trim()) || USB_PERMISSION_DENIED_MESSAGE);
  });
  if (answer === false) throw new Error(USB_PERMISSION_DENIED_MESSAGE);
}

/** Android grants both with one prompt, and before version 12 without any. */
export async function ensureAndroidBluetoothPrintPermission(): Promise<boolean> {
  return (
    (await device.permissions.request('bluetoothConnect')) === 'granted' &&
    (await device.permissions.request('bluetoothScan')) === 'granted'
  );
}

/** Only a plain false is a refusal: a module may answer nothing at all for a job that it wrote. */
async function expectAccepted(printer: string, sent: Sent, print: Promise<unknown> | undefined): Promise<void> {
  if (!print) throw new Error(`${printer} printing is only available in the Android app.`);
  if ((await print) === false) throw new Error(`${printer} printer rejected the ${sent}.`);
}

export async function sendToUsbPrinter(usb: UsbPrinterConfig, bytes: Uint8Array, sent: Sent = 'print job') {
  const { vendorId, productId } = usb;
  await ensureUsbPrinterPermission(vendorId, productId);
  await expectAccepted('USB', sent, getBrivelEscPosPrinter()?.printBase64(vendorId, productId, uint8ToBase64(bytes)));
}

export async function sendToBluetoothPrinter(address: string, bytes: Uint8Array, sent: Sent = 'print job') {
  if (!(await ensureAndroidBluetoothPrintPermission())) throw new Error('Bluetooth printer permission denied.');
  const print = getBrivelEscPosPrinter()?.printBluetoothBase64;
  await expectAccepted('Bluetooth', sent, print?.(address, uint8ToBase64(bytes)));
}

export async function sendToBuiltInPrinter(provider: BuiltInPrinterProvider, bytes: Uint8Array) {
  const print = getBrivelEscPosPrinter()?.printBuiltInPrinterBase64;
  await expectAccepted('Built-in', 'print job', print?.(provider, uint8ToBase64(bytes)));
}
