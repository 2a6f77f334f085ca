import { errorText } from '@brivel/core/values';
import { normalizePrintError } from '../queue/print-error';
import type { PrintErrorCode } from '../queue/queue.types';
import { probeStarLanPrinter } from '../star';
import { StarLanPrintError } from '../star/star-errors';
import { sendToBluetoothPrinter, sendToBuiltInPrinter, sendToUsbPrinter } from '../transports/attached-printers';
import { getBrivelEscPosPrinter } from '../transports/printer-module';
import { sendTcpBuffer } from '../transports/raw-tcp';
import type { PrinterProbeTarget } from './probe-target';

export interface PrinterProbeResult {
  readonly ok: boolean;
  readonly message: string;
  readonly code?: PrintErrorCode;
  /** Only from a Star printer's status check. */
  readonly connectionAttempted?: boolean;
}

const TCP_TIMEOUT_MS = 4000;

const reached = (message: string): PrinterProbeResult => ({ ok: true, message });
const unsupported = (message: string): PrinterProbeResult => ({ ok: false, message, code: 'UNSUPPORTED' });

export function mapPrinterProbeError(error: unknown): PrinterProbeResult {
  const { message, code } = normalizePrintError(error, 'Printer probe failed.');
  return { ok: false, message, code };
}

/** Whether the printer can be reached, without using paper. Never fails. */
export async function probePrinter(target: PrinterProbeTarget | null | undefined): Promise<PrinterProbeResult> {
  if (!target) return { ok: false, message: 'No compatible printer transport is configured.', code: 'NO_PRINTER' };
  return reach(target).catch(mapPrinterProbeError);
}

async function reach(target: PrinterProbeTarget): Promise<PrinterProbeResult> {
  // Every printer language ignores a NUL.
  const nothing = Uint8Array.of(0);
  const attached = getBrivelEscPosPrinter();
  switch (target.kind) {
    case 'usb':
      if (!attached) return unsupported('USB printer probing is only available on Android.');
      await sendToUsbPrinter(target, nothing);
      return reached('USB printer responded.');
    case 'bluetooth':
      if (!attached?.printBluetoothBase64)
        return unsupported('Bluetooth printer probing is only available on Android.');
      await sendToBluetoothPrinter(target.address, nothing);
      return reached('Bluetooth printer responded.');
    case 'builtIn':
      if (!attached?.printBuiltInPrinterBase64) {
        return unsupported('Built-in printer probing is only available on compatible Android POS tablets.');
      }
      await sendToBuiltInPrinter(target.provider, nothing);
      return reached('Built-in printer responded.');
    case 'tcp': {
      const status = await probeStarLanPrinter(target.host, target.protocol === 'starline');
      if (status) return status;
      await sendTcpBuffer(target.host, target.port, nothing, TCP_TIMEOUT_MS).catch((error: unknown) => {
        // An earlier print that still holds the network says so itself.
        if (error instanceof StarLanPrintError) throw error;
        throw new Error(
          `Cannot connect to the printer at ${target.host}. Check its power, network cable and IP address, then retry. (${errorText(error)})`,
        );
      });
      return reached('Network connection succeeded. This check did not send printable receipt data.');
    }
  }
}
