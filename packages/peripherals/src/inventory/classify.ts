/*
 * Sorts a device into a hardware category by its name, its vendor and its interface classes. The
 * rules run in a fixed order, printers before scanners and both before drawers, scales and card
 * readers; what fits none of them is `other`. USB devices first pass through two helpers, which
 * settle their name and their list of classes.
 */
import type { UsbDevice } from '@brivel/device';
import type { HardwareCategory, PrinterFamily } from '@brivel/records';

export interface HardwareFacts {
  readonly name?: string | null;
  readonly vendorId?: number;
  readonly deviceClass?: number;
  readonly interfaceClasses?: readonly number[];
}

export interface HardwareClassification {
  readonly category: HardwareCategory;
  readonly printerFamily?: PrinterFamily;
}

const PRINTER_VENDORS = new Map<number | undefined, PrinterFamily>([
  [0x0519, 'Star Micronics'],
  [0x04b8, 'Epson'],
  [0x0a5f, 'Zebra'],
  [0x195f, 'GoDEX'],
]);
const SCANNER_VENDORS = new Set<number | undefined>([0x0c2e, 0x05e0, 0x040b, 0x05f9, 0x0502, 0x2c27, 0x1eab]);
const HUMAN_INTERFACE_CLASS = 3;

/** The first rule that fits decides, so a "label scanner" is a label printer. */
export function classifyNativeHardwareDevice(facts: HardwareFacts): HardwareClassification {
  const { vendorId, deviceClass, interfaceClasses = [] } = facts;
  const name = (facts.name ?? '').toLowerCase();
  // A known vendor decides before the name does. POS-X has no number in the table, so it is
  // recognised by name alone.
  const family = PRINTER_VENDORS.get(vendorId) ?? (/pos[ -]?x|ion[ -]?pt2/.test(name) ? 'POS-X' : undefined);
  const ofFamily = family && { printerFamily: family };

  // An Epson whose name says "label" lands here too, and keeps its family.
  if (/zebra|godex|dt2x|zpl|label/.test(name) || family === 'Zebra' || family === 'GoDEX') {
    return { category: 'label-printer', ...ofFamily };
  }
  if (family || /star|epson|receipt|thermal|sunmi|woyou|printer|esc.?pos/s.test(name)) {
    return { category: 'receipt-printer', ...ofFamily };
  }
  const isScanner =
    SCANNER_VENDORS.has(vendorId) ||
    [deviceClass, ...interfaceClasses].includes(HUMAN_INTERFACE_CLASS) ||
    /scanner|barcode|honeywell|datalogic|symbol|newland|hr2081/.test(name);
  if (isScanner) return { category: 'barcode-scanner' };
  if (name.includes('drawer')) return { category: 'cash-drawer' };
  if (/scale|weight/.test(name)) return { category: 'scale' };
  const takesCards = /stripe|square|clover|ingenico|verifone|poynt|payment|card.?reader/s.test(name);
  return { category: takesCards ? 'payment-terminal' : 'other' };
}

export function usbDeviceName(usb: UsbDevice): string {
  // Empty text counts as missing. The last resort prints the numbers in decimal, so vendor 0x0519
  // reads as "USB 1305:" followed by the product.
  return usb.label || usb.productName || usb.deviceName || `USB ${usb.vendorId}:${usb.productId}`;
}

export function usbInterfaceClasses({ interfaceClasses, interfaceClass }: UsbDevice): readonly number[] {
  // A single class of 0 is kept, because the check is for undefined.
  return interfaceClasses ?? (interfaceClass === undefined ? [] : [interfaceClass]);
}

export function classifyUsbHardwareDevice(usb: UsbDevice): HardwareClassification {
  return classifyNativeHardwareDevice({ ...usb, name: usbDeviceName(usb), interfaceClasses: usbInterfaceClasses(usb) });
}
