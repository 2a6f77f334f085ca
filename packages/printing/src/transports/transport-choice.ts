/*
 * Decides which configured printer a receipt goes to. A network host that counts as a Star
 * printer, by protocol or by model, wins outright; otherwise the first entry of usableByteTargets
 * wins, so the order in which that method adds them is the ranking: USB, Bluetooth, built-in,
 * network. The result pairs the target to send to with a selection that explains the choice.
 * Choosing neither connects to a printer nor asks for permission.
 */
import { isMcPrint3Model, type EscPosTextOptions, type PrinterProtocol } from '@brivel/receipts';
import { DEFAULT_PRINTER_PORT } from '../settings/default-port';
import type { PrinterTransport, TcpPrinterConfig } from '../settings/printer.types';
import { getBrivelEscPosPrinter } from './printer-module';
import type { ReceiptTransportConfig, ReceiptTransportSelection } from './transport.types';

/** A printer that takes bytes. */
export type ByteTarget = Exclude<PrinterTransport, { kind: 'airprint' }>;

export interface TransportChoice {
  readonly selection: ReceiptTransportSelection;
  /** Null when nothing usable is set up. */
  readonly target: ByteTarget | null;
}

export const NOTHING_IGNORED = { usbIgnored: false, bluetoothIgnored: false, builtInIgnored: false } as const;

/**
 * Keyed by the kind of target, with none for no target. The selection's kind is spelled
 * differently: target builtIn becomes builtin, and tcp becomes raw-tcp-9100 whatever port is set.
 */
const SELECTIONS = {
  usb: { kind: 'usb', reason: 'Android USB receipt printer is configured.' },
  bluetooth: { kind: 'bluetooth', reason: 'Android Bluetooth receipt printer is configured.' },
  builtIn: { kind: 'builtin', reason: 'Android built-in receipt printer is configured.' },
  tcp: { kind: 'raw-tcp-9100', reason: 'Generic ESC/POS TCP host is configured.' },
  none: { kind: 'skipped', reason: 'No usable receipt printer transport is configured.' },
} as const;

/**
 * Anything but starline, also an absent protocol, becomes escpos.
 */
export function effectiveProtocol(config: ReceiptTransportConfig, options: EscPosTextOptions): PrinterProtocol {
  return (config.rawProtocol ?? options.protocol) === 'starline' ? 'starline' : 'escpos';
}

/** Whether a printer on the network is driven as a Star printer rather than through a bare socket. */
export function isStarPrinter(protocol: string | undefined, model: string | undefined): boolean {
  return protocol === 'starline' || isMcPrint3Model(model);
}

function networkPrinter({ tcpHost, tcpPort }: ReceiptTransportConfig): TcpPrinterConfig | null {
  // A host of blanks trims to an empty string and counts as no printer; port 0 falls back to the
  // default just as an absent one does.
  const host = tcpHost?.trim();
  return host ? { host, port: tcpPort || DEFAULT_PRINTER_PORT } : null;
}

/** The printers that are set up and that this device can reach, the network one last. */
export function usableByteTargets(config: ReceiptTransportConfig): ByteTarget[] {
  const { usb, bluetoothAddress, builtInProvider } = config;
  const printers = getBrivelEscPosPrinter();
  const tcp = networkPrinter(config);
  const targets: ByteTarget[] = [];
  if (usb && printers) targets.push({ kind: 'usb', vendorId: usb.vendorId, productId: usb.productId });
  // Bluetooth and built-in printing are optional operations of the device, so having printers at
  // all is not enough, as it is for USB.
  if (bluetoothAddress && printers?.printBluetoothBase64)
    targets.push({ kind: 'bluetooth', address: bluetoothAddress });
  if (builtInProvider && printers?.printBuiltInPrinterBase64)
    targets.push({ kind: 'builtIn', provider: builtInProvider });
  if (tcp) targets.push({ kind: 'tcp', ...tcp });
  return targets;
}

/** A Star printer on the network outranks every attached printer; any other network printer ranks last. */
export function chooseTransport(protocol: PrinterProtocol, config: ReceiptTransportConfig): TransportChoice {
  const tcp = networkPrinter(config);
  if (tcp && isStarPrinter(protocol, config.receiptNetworkModel)) {
    // When both hold, the protocol is the reason given.
    const because = protocol === 'starline' ? 'protocol is starline' : 'model is mC-Print3';
    return {
      target: { kind: 'tcp', ...tcp },
      selection: {
        kind: 'star-io10-lan',
        reason: `TCP host is set and the effective receipt ${because}.`,
        usbIgnored: Boolean(config.usb),
        bluetoothIgnored: Boolean(config.bluetoothAddress),
        builtInIgnored: Boolean(config.builtInProvider),
      },
    };
  }
  // Later entries are passed over without a mark: with USB and Bluetooth both usable,
  // bluetoothIgnored is still false, as these flags speak only of a Star printer taking
  // precedence.
  const target = usableByteTargets(config).at(0) ?? null;
  return { target, selection: { ...SELECTIONS[target?.kind ?? 'none'], ...NOTHING_IGNORED } };
}

export function selectReceiptTransport(
  protocol: PrinterProtocol,
  config: ReceiptTransportConfig,
): ReceiptTransportSelection {
  return chooseTransport(protocol, config).selection;
}
