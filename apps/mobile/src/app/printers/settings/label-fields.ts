/*
 * Converts between a stored label printer and the text fields of its form. Loading accepts several
 * places and spellings for a value; building trims and parses the text and writes the record anew.
 * A change of brand in between also corrects the connection and the default name, so that the form
 * does not keep a choice which GoDEX lacks.
 */
import { statedNumber, textOf, withoutAbsent } from '@brivel/core/values';
import { DEFAULT_PRINTER_PORT, type StoredPrinter } from '@brivel/printing';
import { isPrinterEnabled } from '@brivel/receipts';
import { type ConnectionFields, integerOf, NO_CONNECTION, portOf } from './connection-fields';

export type LabelBrand = 'Zebra' | 'GoDEX';
export type LabelConnection = 'ip' | 'usb' | 'bluetooth' | 'zebra_sdk';

export interface LabelFields extends ConnectionFields {
  readonly brand: LabelBrand;
  readonly connection: LabelConnection;
  readonly connected: boolean;
  readonly name: string;
  readonly cloudKey: string;
  readonly cloudTenant: string;
  /** Several have commas between them. */
  readonly cloudSerials: string;
}

export const INITIAL_LABEL_FIELDS: LabelFields = {
  ...NO_CONNECTION,
  brand: 'Zebra',
  connection: 'ip',
  connected: true,
  name: 'Zebra Label',
  cloudKey: '',
  cloudTenant: '',
  cloudSerials: '',
};

export const LABEL_MODELS: Readonly<Record<LabelBrand, string>> = { Zebra: 'ZD421', GoDEX: 'DT2x' };

/**
 * The Zebra list holds every LabelConnection, and labelFieldsOf uses it to recognise stored types.
 * A new connection has to be added there, or a stored printer that uses it comes back as "ip".
 */
export const LABEL_CONNECTIONS: Readonly<Record<LabelBrand, readonly LabelConnection[]>> = {
  Zebra: ['ip', 'usb', 'bluetooth', 'zebra_sdk'],
  GoDEX: ['ip', 'usb'],
};

export function withBrand(fields: LabelFields, brand: LabelBrand): LabelFields {
  // Nothing needs correcting in this direction, since Zebra offers each connection that GoDEX has.
  // The cloud fields stay in the form through either switch. Going to GoDEX, "Zebra Label" over
  // zebra_sdk becomes "GoDEX DT2x Labels" over ip, while a name such as "Counter" is kept.
  if (brand === 'Zebra') return { ...fields, brand };
  return {
    ...fields,
    brand,
    connection: fields.connection === 'zebra_sdk' ? 'ip' : fields.connection,
    name: /zebra label/i.test(fields.name) ? 'GoDEX DT2x Labels' : fields.name,
  };
}

export function labelFieldsOf(printer: StoredPrinter): Partial<LabelFields> {
  // The device name is consulted only where no model is stored. Both { brand: 'GODEX' } and {
  // model: 'DT2X' } count as GoDEX, and a record that matches neither test is taken for a Zebra.
  const isGoDex =
    textOf(printer.brand).toLowerCase() === 'godex' || /dt2x|godex/i.test(textOf(printer.model || printer.deviceName));
  const brand = isGoDex ? 'GoDEX' : 'Zebra';
  // An unknown or absent type falls back to "ip", so a record with "tcp" opens as a network
  // printer.
  const connection = LABEL_CONNECTIONS.Zebra.find((each) => each === printer.connectionType) ?? 'ip';
  // An id on the printer itself wins over the one inside usbPrinter. With usbPrinter { vendorId: 5
  // } alone, the form shows "5" for the vendor and a blank product.
  const idText = (id: 'vendorId' | 'productId') => textOf(statedNumber(printer[id] ?? printer.usbPrinter?.[id]));
  // Flattening lets one serial and a list share a path: ['A1', 'B2'] becomes "A1,B2", and an
  // absent serial becomes blank text. For connections other than USB the two id fields are left
  // out of the result altogether.
  return {
    brand,
    connection,
    ip: textOf(printer.ipAddress || printer.ip),
    port: String(printer.port ?? DEFAULT_PRINTER_PORT),
    connected: isPrinterEnabled(printer),
    name: printer.deviceName || `${brand} Label`,
    bluetooth: textOf(printer.address),
    cloudKey: textOf(printer.apiKey),
    cloudTenant: textOf(printer.tenant),
    cloudSerials: [printer.serialNumber].flat().join(','),
    ...(connection === 'usb' && { usbVendor: idText('vendorId'), usbProduct: idText('productId') }),
  };
}

/**
 * Blank pieces are dropped, so "A1, B2," gives ['A1', 'B2'], "A1" gives the plain string 'A1', and
 * empty text gives undefined.
 */
function serialNumbersIn(text: string): StoredPrinter['serialNumber'] {
  const serials = text
    .split(',')
    .map((serial) => serial.trim())
    .filter(Boolean);
  return serials.length > 1 ? serials : serials[0];
}

/** The device's one label printer, without the cloud key: which key goes with it is the caller's to say. */
export function buildPrimaryPrinter(fields: LabelFields): StoredPrinter {
  const { brand, connection, connected } = fields;
  const [name, ip] = [fields.name.trim(), fields.ip.trim()];
  // integerOf's null for text that is no integer is turned into undefined before withoutAbsent
  // gets the object.
  const usbIds = withoutAbsent({
    vendorId: integerOf(fields.usbVendor) ?? undefined,
    productId: integerOf(fields.usbProduct) ?? undefined,
  });
  const cloud = { tenant: fields.cloudTenant.trim() || undefined, serialNumber: serialNumbersIn(fields.cloudSerials) };
  // The address is written under both ip and ipAddress, and USB ids both at the top and inside
  // usbPrinter, matching the places labelFieldsOf reads. Tenant and serials go in for Zebra alone,
  // so saving as GoDEX leaves them out of the record.
  return withoutAbsent({
    printerType: 'Label Printer',
    brand,
    connectionType: connection,
    connected,
    deviceName: name || `${brand} Label`,
    model: LABEL_MODELS[brand],
    ip,
    ipAddress: ip,
    port: portOf(fields),
    address: fields.bluetooth.trim(),
    ...(brand === 'Zebra' && cloud),
    ...(connection === 'usb' && { usbPrinter: { name: name || `USB ${brand}`, ...usbIds }, ...usbIds }),
  });
}
