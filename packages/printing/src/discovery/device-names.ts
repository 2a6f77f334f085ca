import { trimmedText } from '@brivel/core/values';
import type { BluetoothDevice, UsbDevice } from '@brivel/device';

export type NativeUsbDevice = UsbDevice;

export interface NativeBluetoothDevice extends BluetoothDevice {
  readonly protocol?: string;
  readonly modelNumber?: string;
}

const joined = (parts: readonly unknown[], separator: string) => parts.filter(Boolean).join(separator);

export const usbDeviceKey = ({ vendorId, productId }: NativeUsbDevice): string => `${vendorId}:${productId}`;
export const bluetoothDeviceKey = ({ address }: NativeBluetoothDevice): string => address.trim().toUpperCase();

/** A device that doesn't tell whether it takes data may still be a printer. */
export function printableUsbDevices(devices: readonly NativeUsbDevice[]): NativeUsbDevice[] {
  return devices.filter(({ hasBulkOut }) => hasBulkOut !== false);
}

export function formatUsbPrinterName({ label, manufacturerName, productName, deviceName }: NativeUsbDevice): string {
  const makersName = joined([manufacturerName, productName], ' ');
  return [label, makersName, deviceName].map(trimmedText).find(Boolean) ?? 'USB printer';
}

export function formatUsbPrinterDetail({ vendorId, productId, hasPermission, hasBulkOut }: NativeUsbDevice): string {
  const permission = hasPermission ? 'permission granted' : 'permission needed';
  const endpoint = hasBulkOut === false && 'no printable endpoint';
  return joined([`VID ${vendorId}`, `PID ${productId}`, permission, endpoint], ' / ');
}

export function formatBluetoothPrinterName({ name, address }: NativeBluetoothDevice): string {
  return trimmedText(name) || address;
}

export function formatBluetoothPrinterDetail({
  address,
  bonded,
  protocol,
  modelNumber,
}: NativeBluetoothDevice): string {
  const pairing = bonded === false ? 'not paired' : 'paired';
  return joined([address, pairing, trimmedText(protocol), trimmedText(modelNumber)], ' / ');
}
