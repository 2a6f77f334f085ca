import { trimmedText } from '@brivel/core/values';
import type { PrinterProtocol } from '../bytes/commands';
import { asNum } from '../order/readers';

type Numeric = number | string | null;

/** A printer as the device's settings or the service describe it. */
export interface PrinterRecord {
  /** "auto", "58mm", "80mm" or "custom". */
  readonly paperWidthMode?: string | null;
  readonly paperWidthChars?: Numeric;
  readonly paperWidthMm?: Numeric;
  readonly model?: string | null;
  readonly deviceName?: string | null;
  readonly name?: string | null;
  readonly usbPrinter?: {
    readonly name?: string | null;
    readonly vendorId?: Numeric;
    readonly productId?: Numeric;
    readonly endpointAddress?: Numeric;
    readonly interfaceNumber?: Numeric;
  } | null;
  readonly usbVendorId?: Numeric;
  readonly usbProductId?: Numeric;
  readonly usbEndpointAddress?: Numeric;
  readonly usbInterfaceNumber?: Numeric;
  readonly connectionType?: string | null;
  readonly usbMode?: string | null;
  readonly rawProtocol?: string | null;
  readonly brand?: string | null;
  readonly status?: string | null;
  readonly connected?: boolean | null;
}

export type PrinterRecordTransport = 'tcp' | 'bluetooth' | 'usb-raw' | 'win-raw' | 'browser';

function usbNumber(value: unknown, least: number): number | undefined {
  const number = asNum(value);
  return number !== undefined && number >= least ? Math.trunc(number) : undefined;
}

export function getUsbVendorId(printer: PrinterRecord): number | undefined {
  return usbNumber(printer.usbVendorId ?? printer.usbPrinter?.vendorId, 1);
}

export function getUsbProductId(printer: PrinterRecord): number | undefined {
  return usbNumber(printer.usbProductId ?? printer.usbPrinter?.productId, 1);
}

/** No caller in the app. */
export function getUsbEndpointAddress(printer: PrinterRecord): number | undefined {
  return usbNumber(printer.usbEndpointAddress ?? printer.usbPrinter?.endpointAddress, 0);
}

/** No caller in the app. */
export function getUsbInterfaceNumber(printer: PrinterRecord): number | undefined {
  return usbNumber(printer.usbInterfaceNumber ?? printer.usbPrinter?.interfaceNumber, 0);
}

export function hasRawUsbIds(printer: PrinterRecord): boolean {
  return getUsbVendorId(printer) !== undefined && getUsbProductId(printer) !== undefined;
}

/** No caller in the app. */
export function resolvePrinterTransport(printer: PrinterRecord): PrinterRecordTransport {
  switch (trimmedText(printer.connectionType).toLowerCase()) {
    case 'ip':
    case 'tcp':
      return 'tcp';
    case 'bluetooth':
      return 'bluetooth';
    case 'usb':
      return printer.usbMode === 'raw' && hasRawUsbIds(printer) ? 'usb-raw' : 'win-raw';
    case 'win-raw':
    case 'system':
      return 'win-raw';
    default:
      return 'browser';
  }
}

/** No caller in the app. */
export function resolvePrinterRawProtocol({ rawProtocol, brand }: PrinterRecord): PrinterProtocol {
  if (rawProtocol === 'starline' || rawProtocol === 'escpos') return rawProtocol;
  return trimmedText(brand).toLowerCase() === 'star' ? 'starline' : 'escpos';
}

const MC_PRINT3 = /(?:^|[^a-z0-9])(?:MC[\s_-]*PRINT[\s_-]*3|MCP30|MCP31(?:LB?(?:NH)?|CB?I?))(?![a-z0-9])/i;

/** By the marketing name or by one of the model codes that the printer reports. */
export function isMcPrint3Model(model: unknown): boolean {
  return typeof model === 'string' && MC_PRINT3.test(model);
}

/** A disconnected printer is still wanted; only the operator's switch disables one. */
export function isPrinterEnabled(printer: PrinterRecord | null | undefined): boolean {
  if (!printer) return false;
  const status = trimmedText(printer.status).toUpperCase();
  return status ? status === 'ACTIVE' || status === 'DISCONNECTED' : printer.connected !== false;
}
