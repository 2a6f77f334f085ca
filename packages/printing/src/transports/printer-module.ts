/*
 * Wraps the device's attached printers so that a local demo answers with made-up success and
 * sample devices instead of touching hardware. Callers fetch the operations through
 * getBrivelEscPosPrinter, which wraps whatever the device offers at that moment; every wrapped
 * operation then checks for a demo when it is called. USB change events come straight from the
 * device and bypass that wrapping.
 */
import { isLocalDemoActive } from '@brivel/core';
import { asRecord, textOf } from '@brivel/core/values';
import {
  device,
  USB_CHANGE_EVENT,
  type AttachedPrinters,
  type BluetoothDevice,
  type NativePrinterDiagnostics,
  type Stop,
  type UsbDevice,
  type UsbDeviceChange,
} from '@brivel/device';

const DEMO_USB_DEVICES: readonly UsbDevice[] = [
  {
    vendorId: 2655,
    productId: 1,
    deviceName: 'Demo USB Printer',
    label: 'Demo USB Printer',
    hasBulkOut: true,
    hasPermission: true,
  },
];

const DEMO_BLUETOOTH_DEVICES: readonly BluetoothDevice[] = [
  { name: 'Demo Bluetooth Printer', address: 'DEMO-BLUETOOTH', bonded: true, deviceType: 'classic' },
];

const DEMO_DIAGNOSTICS: NativePrinterDiagnostics = {
  build: {},
  packages: [],
  hasWoyouPackage: false,
  usbDevices: [],
  enabledPrintServicesRaw: '',
  printServices: [],
  aidlServices: [],
};

/**
 * The answer is fixed when wrapping, but the demo check runs on every call, so operations fetched
 * before a demo starts still pretend once it is on. The real operation runs without its object, so
 * it must not depend on this.
 */
function inDemo<Args extends unknown[], Answer>(answer: Answer, call: (...args: Args) => Promise<Answer>) {
  return async (...args: Args): Promise<Answer> => (isLocalDemoActive() ? answer : call(...args));
}

/** The same operations, which during a local demo pretend. Each call decides for itself. */
export function withLocalDemoHardwareBoundary(printers: AttachedPrinters): AttachedPrinters {
  const { printBluetoothBase64, printBuiltInPrinterBase64, ensureUsbPermission } = printers;
  const { listBluetoothDevices, isBuiltInPrinterAvailable, getPrinterDiagnostics } = printers;
  // An operation that the device lacks stays absent, even in a demo, because usableByteTargets
  // reads its presence as support for that kind of printer.
  return {
    printBase64: inDemo(true, printers.printBase64),
    printBluetoothBase64: printBluetoothBase64 && inDemo(true, printBluetoothBase64),
    printBuiltInPrinterBase64: printBuiltInPrinterBase64 && inDemo(true, printBuiltInPrinterBase64),
    ensureUsbPermission: ensureUsbPermission && inDemo(true, ensureUsbPermission),
    listUsbDevices: inDemo(DEMO_USB_DEVICES, printers.listUsbDevices),
    listBluetoothDevices: listBluetoothDevices && inDemo(DEMO_BLUETOOTH_DEVICES, listBluetoothDevices),
    isBuiltInPrinterAvailable: isBuiltInPrinterAvailable && inDemo(true, isBuiltInPrinterAvailable),
    getPrinterDiagnostics: getPrinterDiagnostics && inDemo(DEMO_DIAGNOSTICS, getPrinterDiagnostics),
  };
}

/** USB, Bluetooth and built-in printers, or null where the device reaches none. */
export function getBrivelEscPosPrinter(): AttachedPrinters | null {
  const { printers } = device;
  return printers && withLocalDemoHardwareBoundary(printers);
}

export const brivelPrinterEvents = {
  /** Also during a demo; never on a device without USB printing. */
  onUsbDeviceChanged: (listener: (change: UsbDeviceChange) => void): Stop =>
    device.events.subscribe(USB_CHANGE_EVENT, (payload) => listener({ action: textOf(asRecord(payload).action) })),
};
