/*
 * Reads the address, ids and names out of a stored printer, whose fields may sit in more than one
 * place or be missing. The connection type decides which fields count, and anything that is
 * neither USB, Bluetooth nor Zebra SDK is taken as Zebra Cloud or TCP.
 */
import { statedNumber, textOf, trimmedText } from '@brivel/core/values';
import type { StoredPrinter } from '../labels/label.types';
import { DEFAULT_PRINTER_PORT } from '../settings/default-port';
import type { UsbPrinterConfig } from '../settings/printer.types';
import type { ZebraCloudTarget } from './zebra-cloud';

export const hostOf = ({ ipAddress, ip }: StoredPrinter): string => textOf(ipAddress || ip);
/**
 * A port saved as text works too; a missing, zero or unreadable one becomes the default.
 */
export const portOf = ({ port }: StoredPrinter): number => Number(port) || DEFAULT_PRINTER_PORT;

/**
 * The printer's own id wins over the nested `usbPrinter` one. Only null or undefined falls
 * through, so a 0 is kept.
 */
const vendorOf = (printer: StoredPrinter) => printer.vendorId ?? printer.usbPrinter?.vendorId;
const productOf = (printer: StoredPrinter) => printer.productId ?? printer.usbPrinter?.productId;

export function usbIdsOf(printer: StoredPrinter): UsbPrinterConfig | null {
  const [vendorId, productId] = [statedNumber(vendorOf(printer)), statedNumber(productOf(printer))];
  // Half a pair can't pick out a device, so both ids must be there.
  return vendorId === null || productId === null ? null : { vendorId, productId };
}

export function zebraCloudTargetOf({ apiKey, tenant, serialNumber }: StoredPrinter): ZebraCloudTarget | null {
  // Needs all three values; with one missing the printer is treated as a TCP one.
  return apiKey && tenant && serialNumber && textOf(serialNumber) ? { apiKey, tenant, serialNumber } : null;
}

/** The print queue's name for a label printer, by which a retry finds it again. */
export function storedPrinterId(printer: StoredPrinter): string {
  // Ids 1 and 2 under `usbPrinter` give "usb:1:2". Changing a format here would leave waiting jobs
  // with a name that no longer matches their printer.
  const { connectionType, address, id, deviceName } = printer;
  const serialNumber = textOf(printer.serialNumber);
  if (connectionType === 'usb') return `usb:${textOf(vendorOf(printer))}:${textOf(productOf(printer))}`;
  if (connectionType === 'bluetooth') return `bt:${address || textOf(id) || textOf(deviceName)}`;
  if (connectionType === 'zebra_sdk') return `zebra-sdk:${address || serialNumber || textOf(deviceName)}`;
  return zebraCloudTargetOf(printer) ? `zebra-cloud:${serialNumber}` : `tcp:${hostOf(printer)}:${portOf(printer)}`;
}

export function printerTransportLabel(printer: StoredPrinter): string {
  const { connectionType, brand, model, usbPrinter, address } = printer;
  const name = trimmedText(printer.deviceName);
  const host = trimmedText(printer.ipAddress) || trimmedText(printer.ip);
  const serialNumber = textOf(printer.serialNumber);
  // An IP printer without a host falls through to the general names at the end.
  if (connectionType === 'ip' && host) {
    // Brand and model are searched together, in any case; whatever doesn't match is called Zebra.
    const maker = /godex|dt2x/i.test(`${textOf(brand)} ${textOf(model)}`) ? 'GoDEX' : 'Zebra';
    return `${name || maker}: ${host}:${portOf(printer)}`;
  }
  if (connectionType === 'usb') return name || usbPrinter?.name || 'USB label printer';
  if (connectionType === 'bluetooth' || connectionType === 'zebra_sdk') {
    return name || address || serialNumber || 'Zebra Bluetooth printer';
  }
  return zebraCloudTargetOf(printer) ? `Zebra Cloud: ${name || serialNumber}` : name || 'Configured label printer';
}
