/*
 * Turns the transport choice for a print into a small config beside the stored payload, so that a
 * later attempt reaches the same printer. The choice comes from the functions that the print
 * itself uses; wayTo then keeps only the fields that address the chosen target.
 */
import { withoutAbsent } from '@brivel/core/values';
import type { EscPosTextOptions } from '@brivel/receipts';
import { DEFAULT_PRINTER_PORT } from '../settings/default-port';
import { chooseTransport, effectiveProtocol, type ByteTarget } from './transport-choice';
import type { ReceiptPrintRetryTarget, ReceiptTransportConfig } from './transport.types';

/** Null when no printer would be chosen. A retry never opens the drawer: the customer has long gone. */
export function createReceiptPrintRetryTarget(
  config: ReceiptTransportConfig,
  options: EscPosTextOptions,
  base64: string,
  plainText: string,
): ReceiptPrintRetryTarget | null {
  const protocol = effectiveProtocol(config, options);
  const { selection, target } = chooseTransport(protocol, config);
  if (!target) return null;
  // The nulls come first and wayTo overwrites the one that applies: with USB chosen and host "pos"
  // also set, tcpHost stays null and the retry cannot drift to the network.
  return {
    config: withoutAbsent({
      usb: null,
      tcpHost: null,
      tcpPort: DEFAULT_PRINTER_PORT,
      rawProtocol: protocol,
      starDocument: config.starDocument,
      ...wayTo(target, config),
    }),
    base64,
    plainText,
    render: selection.kind === 'star-io10-lan' && !config.rawBytes ? 'text' : 'raw',
    options: { ...options, protocol, openDrawer: false },
  };
}

/**
 * The network model goes along for TCP, since an mC-Print3 with protocol escpos would otherwise be
 * chosen as a plain socket printer.
 */
function wayTo(target: ByteTarget, { receiptNetworkModel }: ReceiptTransportConfig): ReceiptTransportConfig {
  switch (target.kind) {
    case 'usb':
      return { usb: { vendorId: target.vendorId, productId: target.productId } };
    case 'bluetooth':
      return { bluetoothAddress: target.address };
    case 'builtIn':
      return { builtInProvider: target.provider };
    case 'tcp':
      return { tcpHost: target.host, tcpPort: target.port, receiptNetworkModel };
  }
}
