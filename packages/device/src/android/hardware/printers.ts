import type { AttachedPrinters, BluetoothDevice, UsbDevice } from '../../printers/printers.types';
import type { AndroidBuild, NativeUsbDevice, PrinterModule } from './modules.types';
import { withPlainFailure } from './native-failure';

const USB_PRINTER_CLASS = 7;
const USB_STORAGE_CLASS = 8;
const BLUETOOTH_TYPES: readonly BluetoothDevice['deviceType'][] = [undefined, 'classic', 'le', 'dual'];
const PRINT_SERVICE = 'android.printservice.PrintService';
const BUILT_IN_SERVICE = 'woyou.aidlservice.jiuiv5.IWoyouService';

/** Many receipt printers call their interface their maker's own. Some also hold their drivers on a disk. */
function printingInterface({ interfaces }: NativeUsbDevice): number {
  const own = interfaces.findIndex((port) => port.hasBulkOut && port.interfaceClass === USB_PRINTER_CLASS);
  return own >= 0 ? own : interfaces.findIndex((port) => port.hasBulkOut && port.interfaceClass !== USB_STORAGE_CLASS);
}

const toUsbDevice = ({ interfaces, ...facts }: NativeUsbDevice): UsbDevice => ({
  ...facts,
  interfaceClasses: interfaces.map((port) => port.interfaceClass),
  hasBulkOut: interfaces.some((port) => port.hasBulkOut),
});

/** A built-in printer is absent: it needs its maker's own interface. The diagnostics still tell that there is one. */
export function createAttachedPrinters(native: PrinterModule, build: () => AndroidBuild): AttachedPrinters {
  const listUsbDevices = async () => (await native.listUsbDevices()).map(toUsbDevice);

  /** Two printers of one model can't be told apart; the one that was allowed is meant. */
  async function findUsb(vendorId: number, productId: number): Promise<NativeUsbDevice | undefined> {
    const alike = (await native.listUsbDevices()).filter(
      (usb) => usb.vendorId === vendorId && usb.productId === productId,
    );
    return alike.find((usb) => usb.hasPermission) ?? alike[0];
  }

  const mayUse = async (usb: NativeUsbDevice) => usb.hasPermission || native.requestUsbPermission(usb.deviceName);
  const findServices = async (action: string) =>
    (await native.findServices(action)).map((service) => ({ ...service, action }));

  return {
    listUsbDevices,

    async ensureUsbPermission(vendorId, productId) {
      const usb = await findUsb(vendorId, productId);
      if (!usb) throw new Error('The USB device is not connected.');
      return mayUse(usb);
    },

    async printBase64(vendorId, productId, payload) {
      const usb = await findUsb(vendorId, productId);
      if (!usb) throw new Error('The USB printer is not connected.');
      const index = printingInterface(usb);
      return index >= 0 && (await mayUse(usb)) && withPlainFailure(native.writeUsb(usb.deviceName, index, payload));
    },

    // Android takes an address in capitals only.
    printBluetoothBase64: (address, payload) =>
      withPlainFailure(native.writeBluetooth(address.trim().toUpperCase(), payload)),

    listBluetoothDevices: async () =>
      (await withPlainFailure(native.listBluetoothDevices())).map(({ name, address, type, deviceClass }) => ({
        name,
        address,
        bonded: true,
        deviceType: BLUETOOTH_TYPES[type],
        deviceClass: deviceClass ?? undefined,
      })),

    async getPrinterDiagnostics() {
      const [usbDevices, printServices, aidlServices, enabled] = await Promise.all([
        listUsbDevices(),
        findServices(PRINT_SERVICE),
        findServices(BUILT_IN_SERVICE),
        // Newer systems keep this setting from apps.
        native.enabledPrintServices().catch(() => null),
      ]);
      const packages = [...printServices, ...aidlServices].map(
        ({ packageName, label, versionName }) =>
          [packageName, { packageName, label, versionName: versionName ?? undefined }] as const,
      );
      return {
        build: build(),
        packages: [...new Map(packages).values()],
        hasWoyouPackage: aidlServices.length > 0,
        usbDevices,
        enabledPrintServicesRaw: enabled ?? undefined,
        printServices,
        aidlServices,
      };
    },
  };
}
