import { isFiniteNumber, numberOr, trimmedText } from '@brivel/core/values';
import type { PrinterProtocol } from '@brivel/receipts';
import { DEFAULT_PRINTER_PORT } from '../settings/default-port';
import type { BuiltInPrinterProvider, UsbPrinterConfig } from '../settings/printer.types';

export interface PrinterProbeSettings {
  /** Only "android" reaches USB, Bluetooth and built-in printers. */
  readonly platform: string;
  readonly target: 'receipt' | 'label';
  readonly hasNativeEscPos: boolean;
  readonly hasBluetoothPrint: boolean;
  readonly receiptUsb?: UsbPrinterConfig | null;
  readonly receiptBluetoothAddress?: string | null;
  readonly receiptBuiltInProvider?: BuiltInPrinterProvider | null;
  readonly receiptTcpHost?: string | null;
  readonly receiptTcpPort?: number | string | null;
  readonly receiptRawProtocol?: PrinterProtocol | null;
  readonly labelConnectionType?: string | null;
  readonly labelUsb?: UsbPrinterConfig | null;
  readonly labelBluetoothAddress?: string | null;
  readonly labelTcpHost?: string | null;
  readonly labelTcpPort?: number | string | null;
}

export type PrinterProbeTarget =
  | { readonly kind: 'usb'; readonly vendorId: number; readonly productId: number }
  | { readonly kind: 'bluetooth'; readonly address: string }
  | { readonly kind: 'builtIn'; readonly provider: BuiltInPrinterProvider }
  | { readonly kind: 'tcp'; readonly host: string; readonly port: number; readonly protocol?: PrinterProtocol };

type Target = PrinterProbeTarget | null;

function tcpTarget(address: unknown, givenPort: unknown, protocol?: PrinterProtocol | null): Target {
  const host = trimmedText(address);
  const port = numberOr(givenPort, 0);
  return host
    ? { kind: 'tcp', host, port: port > 0 ? port : DEFAULT_PRINTER_PORT, ...(protocol && { protocol }) }
    : null;
}

export function resolvePrinterProbeTransport(settings: PrinterProbeSettings): Target {
  const isNative = settings.platform === 'android' && settings.hasNativeEscPos;

  const usbTarget = (usb: UsbPrinterConfig | null | undefined): Target =>
    isNative && usb && isFiniteNumber(usb.vendorId) && isFiniteNumber(usb.productId)
      ? { kind: 'usb', vendorId: usb.vendorId, productId: usb.productId }
      : null;

  function bluetoothTarget(given: unknown): Target {
    const address = trimmedText(given);
    return isNative && settings.hasBluetoothPrint && address ? { kind: 'bluetooth', address } : null;
  }

  if (settings.target !== 'receipt') {
    if (settings.labelConnectionType === 'usb') return usbTarget(settings.labelUsb);
    if (settings.labelConnectionType === 'bluetooth') return bluetoothTarget(settings.labelBluetoothAddress);
    return settings.labelConnectionType === 'ip' ? tcpTarget(settings.labelTcpHost, settings.labelTcpPort) : null;
  }

  const provider = settings.receiptBuiltInProvider;
  if (isNative && provider) return { kind: 'builtIn', provider };
  return (
    usbTarget(settings.receiptUsb) ??
    bluetoothTarget(settings.receiptBluetoothAddress) ??
    tcpTarget(settings.receiptTcpHost, settings.receiptTcpPort, settings.receiptRawProtocol)
  );
}
