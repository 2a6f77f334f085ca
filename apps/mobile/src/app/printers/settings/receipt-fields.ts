import {
  clearBluetoothPrinterAddress,
  clearPrinterUsbConfig,
  clearTcpConfig,
  loadAutoPrintEnabled,
  loadOpenDrawerOnCash,
  loadOpenDrawerOnTestReceipt,
  loadSinglePrinterSettings,
  notifyPrinterSettingsChanged,
  type ReceiptNetworkModel,
  saveAutoPrintEnabled,
  saveBluetoothPrinterAddress,
  saveBuiltInPrinterProvider,
  saveIosAirPrintEnabled,
  saveOpenDrawerOnCash,
  saveOpenDrawerOnTestReceipt,
  savePrinterRawProtocol,
  savePrinterUsbConfig,
  saveReceiptNetworkModel,
  saveTcpConfig,
  type SinglePrinterConfig,
} from '@brivel/printing';
import { type ConnectionFields, NO_CONNECTION, portOf, usbConfigOf, usbFieldsOf } from './connection-fields';

export interface ReceiptFields extends ConnectionFields {
  readonly model: ReceiptNetworkModel;
  readonly useBuiltIn: boolean;
  /** Has no control here: it is carried through. */
  readonly airPrint: boolean;
  readonly autoPrint: boolean;
  readonly drawerOnCash: boolean;
  readonly drawerOnTest: boolean;
}

export const INITIAL_RECEIPT_FIELDS: ReceiptFields = {
  ...NO_CONNECTION,
  model: 'mC-Print3',
  useBuiltIn: false,
  airPrint: false,
  autoPrint: false,
  drawerOnCash: false,
  drawerOnTest: false,
};

/** The printer that the fields describe, saved or not. */
export function receiptPrinterOf(fields: ReceiptFields): SinglePrinterConfig {
  const host = fields.ip.trim();
  return {
    builtInProvider: fields.useBuiltIn ? 'woyou' : null,
    usb: usbConfigOf(fields),
    bluetoothAddress: fields.bluetooth.trim() || null,
    tcp: host ? { host, port: portOf(fields) } : null,
    iosAirPrint: fields.airPrint,
    rawProtocol: fields.model === 'generic' || fields.model === 'ION-PT2' ? 'escpos' : 'starline',
  };
}

/** What a save would store of the fields, as a text to compare. */
export function storedFormOf(fields: ReceiptFields): string {
  const { model, autoPrint, drawerOnCash, drawerOnTest } = fields;
  return JSON.stringify([receiptPrinterOf(fields), model, autoPrint, drawerOnCash, drawerOnTest]);
}

type StoredFields = Omit<ReceiptFields, keyof ConnectionFields> & Partial<ConnectionFields>;

/** Where no network or USB printer is stored, those fields are left out and keep what was typed. */
export async function loadReceiptFields(): Promise<StoredFields> {
  const [printer, autoPrint, drawerOnCash, drawerOnTest] = await Promise.all([
    loadSinglePrinterSettings(),
    loadAutoPrintEnabled(),
    loadOpenDrawerOnCash(),
    loadOpenDrawerOnTestReceipt(),
  ]);
  return {
    ...(printer.tcp && { ip: printer.tcp.host, port: String(printer.tcp.port) }),
    ...(printer.usb && usbFieldsOf(printer.usb)),
    model: printer.receiptNetworkModel,
    bluetooth: printer.bluetoothAddress ?? '',
    useBuiltIn: printer.builtInProvider === 'woyou',
    airPrint: printer.iosAirPrint,
    autoPrint,
    drawerOnCash,
    drawerOnTest,
  };
}

export async function saveReceiptFields(fields: ReceiptFields): Promise<void> {
  const { tcp, usb, bluetoothAddress, builtInProvider, rawProtocol } = receiptPrinterOf(fields);
  await (tcp ? saveTcpConfig(tcp.host, tcp.port) : clearTcpConfig());
  await (usb ? savePrinterUsbConfig(usb) : clearPrinterUsbConfig());
  await (bluetoothAddress ? saveBluetoothPrinterAddress(bluetoothAddress) : clearBluetoothPrinterAddress());
  await saveBuiltInPrinterProvider(builtInProvider);
  await saveIosAirPrintEnabled(fields.airPrint);
  await saveAutoPrintEnabled(fields.autoPrint);
  await saveOpenDrawerOnCash(fields.drawerOnCash);
  await saveOpenDrawerOnTestReceipt(fields.drawerOnTest);
  await saveReceiptNetworkModel(fields.model);
  await savePrinterRawProtocol(rawProtocol);
  notifyPrinterSettingsChanged();
}
