/*
 * Turns what the device layer, the printer settings and the device's own facts report into one
 * kind of hardware record. Found USB and Bluetooth devices, printers from the settings and
 * built-in parts are each built in their own way. The terminal and its card reader have fixed
 * categories, while the others go through the classifier. Nothing is merged here, so a printer
 * that is both plugged in and configured gets a record from each source.
 */
import { withoutAbsent } from '@brivel/core/values';
import type { BluetoothDevice, DeviceInfoSnapshot, NativePrinterDiagnostics, UsbDevice } from '@brivel/device';
import {
  loadBluetoothPrinterAddress,
  loadBuiltInPrinterProvider,
  loadPrinterUsbConfig,
  loadRoledPrinters,
  loadTcpConfig,
  type PrinterTransport,
} from '@brivel/printing';
import type { HardwareTransport, NativeHardwareDevice } from '@brivel/records';
import {
  classifyNativeHardwareDevice,
  classifyUsbHardwareDevice,
  usbDeviceName,
  usbInterfaceClasses,
} from './classify';

/**
 * Limits the printers with a role alone. The four single settings come on top, so the list can
 * reach 34.
 */
const MOST_ROLED_PRINTERS = 30;

/**
 * AirPrint has no counterpart among the hardware transports.
 */
const TRANSPORTS: Record<PrinterTransport['kind'], HardwareTransport> = {
  tcp: 'network',
  bluetooth: 'bluetooth-classic',
  builtIn: 'built-in',
  airprint: 'unknown',
  usb: 'usb',
};

/**
 * The id falls back from the serial number to the device name, which can tell two printers of one
 * model apart when they report no serial. With neither, the id ends in a colon and devices of that
 * model share it.
 */
export function usbRecord(usb: UsbDevice): NativeHardwareDevice {
  const { vendorId, productId, productName, serialNumber, deviceClass, hasBulkOut, hasPermission } = usb;
  return withoutAbsent<NativeHardwareDevice>({
    id: `usb:${vendorId}:${productId}:${serialNumber || usb.deviceName || ''}`,
    name: usbDeviceName(usb),
    ...classifyUsbHardwareDevice(usb),
    transport: 'usb',
    connected: true,
    vendorId,
    productId,
    manufacturer: usb.manufacturerName,
    productName,
    serialNumber,
    deviceClass,
    interfaceClasses: usbInterfaceClasses(usb),
    sourceBridge: 'BrivelEscPosPrinter',
    metadata: { hasBulkOut, hasPermission },
  });
}

/**
 * The classifier gets the name as reported, not the fallback. A type of `le` gives `bluetooth-le`
 * and `dual` gives `bluetooth-dual`; anything else, a missing type included, counts as classic.
 */
export function bluetoothRecord({ name, address, deviceType, deviceClass, bonded }: BluetoothDevice) {
  return withoutAbsent<NativeHardwareDevice>({
    id: `bluetooth:${address}`,
    name: name || 'Unnamed Bluetooth device',
    ...classifyNativeHardwareDevice({ name, deviceClass }),
    transport: deviceType === 'le' || deviceType === 'dual' ? `bluetooth-${deviceType}` : 'bluetooth-classic',
    address,
    deviceClass,
    sourceBridge: 'BrivelEscPosPrinter',
    metadata: { bonded },
  });
}

/**
 * The wording of the name matters, because it is classified: "Configured network printer" becomes
 * a receipt printer through its last word. A vendor can overrule that, as 0x0a5f makes a label
 * printer. The record has no id and no `connected`, since a setting doesn't prove that the printer
 * is there.
 */
function configured(
  name: string,
  transport: HardwareTransport,
  metadata: object,
  vendorId?: number,
): NativeHardwareDevice {
  const classification = classifyNativeHardwareDevice({ name, vendorId });
  return { name, ...classification, transport, configured: true, sourceBridge: 'Brivel printer settings', metadata };
}

export async function loadConfiguredPeripherals(): Promise<NativeHardwareDevice[]> {
  // The settings are read side by side. If one of these reads rejects, no list comes back at all.
  const [usb, address, tcp, provider, roled] = await Promise.all([
    loadPrinterUsbConfig(),
    loadBluetoothPrinterAddress(),
    loadTcpConfig(),
    loadBuiltInPrinterProvider(),
    loadRoledPrinters(),
  ]);
  return [
    ...(usb ? [configured('Configured USB printer', 'usb', usb, usb.vendorId)] : []),
    ...(address ? [configured('Configured Bluetooth printer', 'bluetooth-classic', { address })] : []),
    ...(tcp ? [configured('Configured network printer', 'network', tcp)] : []),
    ...(provider ? [configured(`${provider} built-in printer`, 'built-in', { provider })] : []),
    ...roled
      .slice(0, MOST_ROLED_PRINTERS)
      .map((entry) => configured(entry.label || 'Configured printer', TRANSPORTS[entry.transport.kind], entry)),
  ];
}

/** The printer service and the card reader that are built into the device, and the terminal itself. */
export function installedRecords(
  diagnostics: NativePrinterDiagnostics | undefined,
  facts: DeviceInfoSnapshot,
): NativeHardwareDevice[] {
  // Without diagnostics there is no printer service to record, but the other two records rest on
  // `facts` alone.
  const { hasWoyouPackage, aidlServices, printServices } = diagnostics ?? {};
  const { manufacturer, model, brand, deviceType, isDevKit } = facts;
  // Missing parts are dropped. With neither maker nor model the result is empty, which is when the
  // terminal takes its fallback name.
  const named = (...more: string[]) => [manufacturer, model, ...more].filter(Boolean).join(' ');
  const itself = {
    transport: 'built-in',
    connected: true,
    manufacturer,
    productName: model,
    sourceBridge: 'BrivelDeviceInfo',
  } as const;

  const records: NativeHardwareDevice[] = [];
  // An empty list of services counts as none.
  if (hasWoyouPackage || aidlServices?.length) {
    const metadata = { hasWoyouPackage, aidlServices, printServices };
    records.push(configured('Built-in Android POS printer service', 'built-in', metadata));
  }
  if (facts.isPosTerminal) {
    const metadata = { brand, deviceType, isDevKit };
    records.push({ name: named() || 'Android POS terminal', category: 'pos-device', ...itself, metadata });
  }
  // Independent of the check above: a terminal that is also a card reader gets two records.
  if (facts.isStripeReader) {
    const metadata = { brand, isDevKit };
    records.push({ name: named('payment terminal'), category: 'payment-terminal', ...itself, metadata });
  }
  return records;
}
