import { finishAll, type BusinessEntry } from '@brivel/core';
import { withoutAbsent } from '@brivel/core/values';
import { isMcPrint3Model, type PrinterProtocol } from '@brivel/receipts';
import type { ReceiptTransportConfig } from '../transports/transport.types';
import { DEFAULT_PRINTER_PORT } from './default-port';
import { demoHardwareStorage as storage } from './demo-hardware-storage';
import type {
  BuiltInPrinterProvider,
  PrinterPaperConfig,
  ReceiptNetworkModel,
  SinglePrinterConfig,
  TcpPrinterConfig,
  UsbPrinterConfig,
} from './printer.types';
import { PRINTER_SETTING_KEYS as KEYS } from './setting-keys';
import { loadIosAirPrintEnabled } from './switches';

// None of these saves tells the listeners: a caller that changes several settings notifies once, after the last.

async function loadInteger(key: BusinessEntry): Promise<number | undefined> {
  const number = Number.parseInt((await storage.getItem(key)) ?? '', 10);
  return Number.isFinite(number) ? number : undefined;
}

const loadTrimmed = async (key: BusinessEntry) => (await storage.getItem(key))?.trim() || null;

export async function loadPrinterUsbConfig(): Promise<UsbPrinterConfig | null> {
  const [vendorId, productId] = await Promise.all([loadInteger(KEYS.USB_VENDOR), loadInteger(KEYS.USB_PRODUCT)]);
  return vendorId === undefined || productId === undefined ? null : { vendorId, productId };
}

export function savePrinterUsbConfig({ vendorId, productId }: UsbPrinterConfig): Promise<void> {
  return finishAll([
    storage.setItem(KEYS.USB_VENDOR, String(vendorId)),
    storage.setItem(KEYS.USB_PRODUCT, String(productId)),
  ]);
}

export function clearPrinterUsbConfig(): Promise<void> {
  return finishAll([storage.removeItem(KEYS.USB_VENDOR), storage.removeItem(KEYS.USB_PRODUCT)]);
}

export async function loadTcpConfig(): Promise<TcpPrinterConfig | null> {
  const [host, port] = await Promise.all([loadTrimmed(KEYS.TCP_HOST), loadInteger(KEYS.TCP_PORT)]);
  return host ? { host, port: port ?? DEFAULT_PRINTER_PORT } : null;
}

export function saveTcpConfig(host: string, port: number): Promise<void> {
  return finishAll([storage.setItem(KEYS.TCP_HOST, host.trim()), storage.setItem(KEYS.TCP_PORT, String(port))]);
}

export function clearTcpConfig(): Promise<void> {
  return finishAll([storage.removeItem(KEYS.TCP_HOST), storage.removeItem(KEYS.TCP_PORT)]);
}

export function loadBluetoothPrinterAddress(): Promise<string | null> {
  return loadTrimmed(KEYS.BLUETOOTH_ADDRESS);
}

export function saveBluetoothPrinterAddress(address: string): Promise<void> {
  return storage.setItem(KEYS.BLUETOOTH_ADDRESS, address.trim());
}

export function clearBluetoothPrinterAddress(): Promise<void> {
  return storage.removeItem(KEYS.BLUETOOTH_ADDRESS);
}

export async function loadBuiltInPrinterProvider(): Promise<BuiltInPrinterProvider | null> {
  return (await storage.getItem(KEYS.BUILT_IN_PROVIDER)) === 'woyou' ? 'woyou' : null;
}

export function saveBuiltInPrinterProvider(provider: BuiltInPrinterProvider | null): Promise<void> {
  return provider ? storage.setItem(KEYS.BUILT_IN_PROVIDER, provider) : storage.removeItem(KEYS.BUILT_IN_PROVIDER);
}

export async function loadPrinterRawProtocol(): Promise<PrinterProtocol> {
  return (await storage.getItem(KEYS.RAW_PROTOCOL)) === 'starline' ? 'starline' : 'escpos';
}

export function savePrinterRawProtocol(protocol: PrinterProtocol): Promise<void> {
  return storage.setItem(KEYS.RAW_PROTOCOL, protocol);
}

export async function loadReceiptNetworkModel(): Promise<ReceiptNetworkModel> {
  const model = await storage.getItem(KEYS.RECEIPT_NETWORK_MODEL);
  if (isMcPrint3Model(model)) return 'mC-Print3';
  return model === 'SP742' || model === 'ION-PT2' ? model : 'generic';
}

export function saveReceiptNetworkModel(model: string): Promise<void> {
  return storage.setItem(KEYS.RECEIPT_NETWORK_MODEL, model);
}

export async function loadPrinterPaperConfig(): Promise<PrinterPaperConfig> {
  const [mode, paperWidthChars, paperWidthMm] = await Promise.all([
    storage.getItem(KEYS.PAPER_WIDTH_MODE),
    loadInteger(KEYS.PAPER_WIDTH_CHARS),
    loadInteger(KEYS.PAPER_WIDTH_MM),
  ]);
  const paperWidthMode = mode === '58mm' || mode === '80mm' || mode === 'custom' ? mode : 'auto';
  return withoutAbsent({ paperWidthMode, paperWidthChars, paperWidthMm });
}

/** A width that is left out stays as it was stored. No caller in the app. */
export function savePrinterPaperConfig(paper: PrinterPaperConfig): Promise<void> {
  const writes = [storage.setItem(KEYS.PAPER_WIDTH_MODE, paper.paperWidthMode)];
  if (paper.paperWidthChars != null) writes.push(storage.setItem(KEYS.PAPER_WIDTH_CHARS, `${paper.paperWidthChars}`));
  if (paper.paperWidthMm != null) writes.push(storage.setItem(KEYS.PAPER_WIDTH_MM, `${paper.paperWidthMm}`));
  return finishAll(writes);
}

export interface SinglePrinterSettings extends SinglePrinterConfig {
  readonly receiptNetworkModel: ReceiptNetworkModel;
}

/** Everything that says how the single printer is reached, in one go. */
export async function loadSinglePrinterSettings(): Promise<SinglePrinterSettings> {
  const [builtInProvider, usb, bluetoothAddress, tcp, iosAirPrint, rawProtocol, receiptNetworkModel] =
    await Promise.all([
      loadBuiltInPrinterProvider(),
      loadPrinterUsbConfig(),
      loadBluetoothPrinterAddress(),
      loadTcpConfig(),
      loadIosAirPrintEnabled(),
      loadPrinterRawProtocol(),
      loadReceiptNetworkModel(),
    ]);
  return { builtInProvider, usb, bluetoothAddress, tcp, iosAirPrint, rawProtocol, receiptNetworkModel };
}

export function singleToTransportConfig({ tcp, ...rest }: SinglePrinterSettings): ReceiptTransportConfig {
  return { ...rest, tcpHost: tcp?.host ?? null, tcpPort: tcp?.port ?? DEFAULT_PRINTER_PORT };
}
