import { DEFAULT_PRINTER_PORT, type UsbPrinterConfig } from '@brivel/printing';

/** How a printer is reached, as it is typed. Both printers of the page have these. */
export interface ConnectionFields {
  readonly ip: string;
  /** Has no input: a port that was stored otherwise is carried through. */
  readonly port: string;
  readonly usbVendor: string;
  readonly usbProduct: string;
  readonly bluetooth: string;
}

export const NO_CONNECTION: ConnectionFields = {
  ip: '',
  port: String(DEFAULT_PRINTER_PORT),
  usbVendor: '',
  usbProduct: '',
  bluetooth: '',
};

export function integerOf(text: string): number | null {
  const number = Number.parseInt(text, 10);
  return Number.isFinite(number) ? number : null;
}

export const portOf = ({ port }: ConnectionFields): number => integerOf(port) || DEFAULT_PRINTER_PORT;

export function usbConfigOf({ usbVendor, usbProduct }: ConnectionFields): UsbPrinterConfig | null {
  const [vendorId, productId] = [integerOf(usbVendor), integerOf(usbProduct)];
  return vendorId === null || productId === null ? null : { vendorId, productId };
}

export function usbFieldsOf({ vendorId, productId }: UsbPrinterConfig) {
  return { usbVendor: String(vendorId), usbProduct: String(productId) };
}
