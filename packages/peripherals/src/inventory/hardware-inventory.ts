import { asRecord, textOf } from '@brivel/core/values';
import { device, type DeviceInfoSnapshot } from '@brivel/device';
import { getBrivelEscPosPrinter } from '@brivel/printing';
import type { BluetoothInventoryStatus, HardwareCategory, NativeHardwareInventory } from '@brivel/records';
import { bluetoothRecord, installedRecords, loadConfiguredPeripherals, usbRecord } from './device-records';

const FIRST_LEVEL_WITH_BLUETOOTH_PERMISSION = 31;

async function hasBluetoothPermission({ androidApiLevel }: DeviceInfoSnapshot): Promise<boolean> {
  if (androidApiLevel && androidApiLevel < FIRST_LEVEL_WITH_BLUETOOTH_PERMISSION) return true;
  // A check that fails counts as a refusal: taking stock never prompts.
  return device.permissions.check('bluetoothConnect').catch(() => false);
}

function bluetoothStatus(
  canList: boolean,
  isPermitted: boolean,
  listing: PromiseSettledResult<unknown>,
): BluetoothInventoryStatus {
  if (!canList) return { state: 'unavailable', message: 'The native Bluetooth inventory bridge is unavailable.' };
  if (!isPermitted) {
    return { state: 'permission-denied', message: 'Bluetooth permission has not been granted; no prompt was shown.' };
  }
  if (listing.status === 'fulfilled') {
    const message = 'Paired classic, BLE, and dual-mode devices; active discovery was not performed.';
    return { state: 'available', message };
  }
  const code = textOf(asRecord(listing.reason).code) || String(listing.reason);
  const state = code.includes('E_BT_DISABLED') ? 'disabled' : 'unavailable';
  return { state, message: 'Bluetooth enumeration failed without prompting for permission.' };
}

const found = <Item>(probe: PromiseSettledResult<readonly Item[]>) => (probe.status === 'fulfilled' ? probe.value : []);

const errorsOf = (probe: string, outcome: PromiseSettledResult<unknown>) =>
  outcome.status === 'rejected' ? [{ probe, code: 'Unavailable', message: String(outcome.reason) } as const] : [];

/** Looks only: nothing is opened, paired or asked for. Null on a device without the printer module. */
export async function getAndroidNativeHardwareInventory(
  deviceInfo?: DeviceInfoSnapshot | null,
): Promise<NativeHardwareInventory | null> {
  const printers = getBrivelEscPosPrinter();
  if (!printers) return null;
  const facts = deviceInfo ?? {};
  const isPermitted = await hasBluetoothPermission(facts);

  const listUsb = async () => (await printers.listUsbDevices()).map(usbRecord);
  const listBluetooth = async () =>
    ((isPermitted && (await printers.listBluetoothDevices?.())) || []).map(bluetoothRecord);
  const readDiagnostics = async () => printers.getPrinterDiagnostics?.();
  const [usb, bluetooth, bridges, configured] = await Promise.allSettled([
    listUsb(),
    listBluetooth(),
    readDiagnostics(),
    loadConfiguredPeripherals(),
  ]);

  const diagnostics = bridges.status === 'fulfilled' ? bridges.value : undefined;
  const { packages, printServices, aidlServices } = diagnostics ?? {};
  const installed = installedRecords(diagnostics, facts);
  const all = [...found(usb), ...found(bluetooth), ...found(configured), ...installed];
  const of = (category: HardwareCategory) => all.filter((record) => record.category === category);

  return {
    source: 'brivel-native-mobile',
    capturedAt: new Date(device.clock.now()).toISOString(),
    platform: 'android',
    usb: { status: { state: usb.status === 'fulfilled' ? 'available' : 'unavailable' }, devices: found(usb) },
    bluetooth: {
      status: bluetoothStatus(printers.listBluetoothDevices !== undefined, isPermitted, bluetooth),
      devices: found(bluetooth),
    },
    installedPrinters: installed.filter(
      ({ category }) => category === 'receipt-printer' || category === 'label-printer',
    ),
    serialPorts: [],
    configuredPeripherals: found(configured),
    categories: {
      'receipt-printer': of('receipt-printer'),
      'label-printer': of('label-printer'),
      'barcode-scanner': of('barcode-scanner'),
      'cash-drawer': of('cash-drawer'),
      scale: of('scale'),
      'payment-terminal': of('payment-terminal'),
      'pos-device': of('pos-device'),
      other: of('other'),
    },
    knownPrinterFamilies: [...new Set(all.flatMap((record) => record.printerFamily ?? []))],
    networkInterfaces: facts.interfaces ?? [],
    bridgeMetadata: diagnostics ? { packages, printServices, aidlServices } : {},
    errors: [
      ...errorsOf('android.usb', usb),
      ...errorsOf('android.bluetooth', bluetooth),
      ...errorsOf('android.printerBridges', bridges),
      ...errorsOf('android.configuredPeripherals', configured),
    ],
  };
}
