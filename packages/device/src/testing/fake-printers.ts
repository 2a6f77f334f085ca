import type {
  AttachedPrinters,
  BluetoothDevice,
  NativePrinterDiagnostics,
  UsbDevice,
} from '../printers/printers.types';

export interface FakePrinters extends Mutable<AttachedPrinters> {
  usbDevices: UsbDevice[];
  bluetoothDevices: BluetoothDevice[];
  hasBuiltInPrinter: boolean;
  grantsUsbPermission: boolean;
  diagnostics: NativePrinterDiagnostics;
  /** What came out; `printer` is "usb:VENDOR:PRODUCT" in decimal, "bluetooth:ADDRESS" or "built-in:woyou". */
  readonly jobs: { printer: string; bytes: Uint8Array }[];
  /** Decides each job: false refuses it, a failure fails it, and a promise holds it. */
  accept: (printer: string) => boolean | Promise<boolean>;
}

type Mutable<Shape> = { -readonly [Member in keyof Shape]: Shape[Member] };

/** Takes every job. Replace or delete an operation to play another device. */
export function createFakePrinters(): FakePrinters {
  async function print(printer: string, payload: string): Promise<boolean> {
    if (!(await fake.accept(printer))) return false;
    fake.jobs.push({ printer, bytes: Uint8Array.from(atob(payload), (character) => character.charCodeAt(0)) });
    return true;
  }

  const fake: FakePrinters = {
    usbDevices: [],
    bluetoothDevices: [],
    hasBuiltInPrinter: false,
    grantsUsbPermission: true,
    diagnostics: {},
    jobs: [],
    accept: () => true,
    printBase64: (vendorId, productId, payload) => print(`usb:${vendorId}:${productId}`, payload),
    printBluetoothBase64: (address, payload) => print(`bluetooth:${address}`, payload),
    printBuiltInPrinterBase64: (provider, payload) => print(`built-in:${provider}`, payload),
    ensureUsbPermission: async () => fake.grantsUsbPermission,
    listUsbDevices: async () => fake.usbDevices,
    listBluetoothDevices: async () => fake.bluetoothDevices,
    isBuiltInPrinterAvailable: async () => fake.hasBuiltInPrinter,
    getPrinterDiagnostics: async () => fake.diagnostics,
  };
  return fake;
}
