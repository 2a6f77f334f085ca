import { saveBluetoothPrinterAddress, savePrinterUsbConfig } from '../settings/single-printer';
import { ensureAndroidBluetoothPrintPermission } from '../transports/attached-printers';
import { getBrivelEscPosPrinter } from '../transports/printer-module';
import type { NativeBluetoothDevice, NativeUsbDevice } from './device-names';

export interface PrinterDeviceLists {
  /** Also those that can't print. */
  readonly usbDevices: readonly NativeUsbDevice[];
  readonly bluetoothDevices: readonly NativeBluetoothDevice[];
  readonly bluetoothPermissionGranted: boolean;
}

export type PrinterDeviceSelection =
  | { readonly kind: 'usb'; readonly device: NativeUsbDevice }
  | { readonly kind: 'bluetooth'; readonly device: NativeBluetoothDevice };

export const printerDiscoveryRepository = {
  async listAndroidDevices(): Promise<PrinterDeviceLists> {
    const printers = getBrivelEscPosPrinter();
    if (!printers) return { usbDevices: [], bluetoothDevices: [], bluetoothPermissionGranted: false };

    const [usbDevices, bluetoothPermissionGranted] = await Promise.all([
      printers.listUsbDevices(),
      // A USB printer can be chosen without it.
      ensureAndroidBluetoothPrintPermission().catch(() => false),
    ]);
    const paired = bluetoothPermissionGranted ? await printers.listBluetoothDevices?.() : undefined;
    return { usbDevices, bluetoothDevices: paired ?? [], bluetoothPermissionGranted };
  },
  saveReceiptUsbDevice: savePrinterUsbConfig,
  saveReceiptBluetoothDevice: saveBluetoothPrinterAddress,
};
