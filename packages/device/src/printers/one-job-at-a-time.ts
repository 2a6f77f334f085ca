import { createTurns, type InTurn } from '../turns';
import type { AttachedPrinters } from './printers.types';

/** Receipts, tickets and drawer pulses wait in different queues, so only here do the jobs for one printer meet. */
export function createJobOrder(): (printers: AttachedPrinters) => AttachedPrinters {
  const turns = new Map<string, InTurn>();
  function inTurn(printer: string, job: () => Promise<boolean>): Promise<boolean> {
    const turn = turns.get(printer) ?? createTurns();
    turns.set(printer, turn);
    return turn(job);
  }

  return (printers) => {
    const { printBase64: usb, printBluetoothBase64: bluetooth, printBuiltInPrinterBase64: builtIn } = printers;
    return {
      ...printers,
      printBase64: (vendorId, productId, payload) =>
        inTurn(`usb ${vendorId} ${productId}`, () => usb(vendorId, productId, payload)),
      printBluetoothBase64:
        bluetooth &&
        ((address, payload) => inTurn(`bluetooth ${address.toUpperCase()}`, () => bluetooth(address, payload))),
      printBuiltInPrinterBase64:
        builtIn && ((provider, payload) => inTurn(`built-in ${provider}`, () => builtIn(provider, payload))),
    };
  };
}
