import { errorText } from '@brivel/core/values';
import type { PrintAttemptResult, PrintJobPayload, QueuedPrintJob } from '../queue/queue.types';
import { DEFAULT_PRINTER_PORT } from '../settings/default-port';
import { decodePrintBase64 } from '../transports/print-base64';
import { transportEscPosReceipt } from '../transports/receipt-transport';
import type { ReceiptPrintRetryTarget, ReceiptTransportConfig } from '../transports/transport.types';

type ReceiptPayload = Extract<PrintJobPayload, { kind: 'escpos' }>;

function wayNamedBy(printerId: string): ReceiptTransportConfig | null {
  const onNetwork = (tcpHost: string, rest: ReceiptTransportConfig) =>
    tcpHost === 'unconfigured' ? null : { tcpHost, ...rest };

  const starHost = /^star-lan:(.+)$/.exec(printerId)?.[1];
  if (starHost) return onNetwork(starHost, { rawProtocol: 'starline' });
  const [, host, port] = /^tcp:(.+):(\d+)$/.exec(printerId) ?? [];
  if (host) return Number(port) >= 1 && Number(port) <= 65_535 ? onNetwork(host, { tcpPort: Number(port) }) : null;
  const [, vendorId, productId] = /^usb:(\d+):(\d+)$/.exec(printerId) ?? [];
  if (vendorId) return { usb: { vendorId: Number(vendorId), productId: Number(productId) } };
  const bluetoothAddress = /^bt:(.+)$/.exec(printerId)?.[1];
  if (bluetoothAddress) return { bluetoothAddress };
  return printerId === 'builtin:woyou' ? { builtInProvider: 'woyou' } : null;
}

/** Older jobs name their printer only by its id. */
function legacyReceiptRetryTarget(printerId: string, payload: ReceiptPayload): ReceiptPrintRetryTarget | null {
  const way = wayNamedBy(printerId);
  if (!way) return null;
  const protocol = way.rawProtocol ?? 'escpos';
  return {
    config: { usb: null, tcpHost: null, tcpPort: DEFAULT_PRINTER_PORT, rawProtocol: protocol, ...way },
    base64: payload.base64,
    plainText: payload.plainText ?? '',
    render: 'raw',
    options: { openDrawer: false, protocol },
  };
}

async function resend(job: QueuedPrintJob, { config, base64, plainText, render, options }: ReceiptPrintRetryTarget) {
  if (render === 'text' && !plainText) {
    throw new Error('Queued Star receipt text is unavailable. Reprint the saved order.');
  }
  await transportEscPosReceipt(
    plainText || '',
    { ...options, openDrawer: false },
    {
      ...config,
      rawBytes: render === 'raw' ? decodePrintBase64(base64) : undefined,
      printerName: job.printerName || 'Receipt printer',
      diagnosticId: `retry:${job.id}`,
    },
  );
}

/** Only to the printers that the job was meant for, whatever the settings say by now. */
export async function sendQueuedEscPos(job: QueuedPrintJob): Promise<PrintAttemptResult> {
  const { payload } = job;
  if (payload.kind !== 'escpos') {
    return { success: false, message: 'Queued receipt payload is unavailable.', code: 'UNSUPPORTED' };
  }
  const targets = payload.retryTargets ?? [legacyReceiptRetryTarget(job.printerId, payload) ?? []].flat();
  if (targets.length === 0) {
    return {
      success: false,
      message:
        'The original printer destination could not be confirmed. Reprint this order from its saved order details instead.',
      code: 'NO_PRINTER',
    };
  }

  const completedRetryTargetIndexes: number[] = [];
  const errors: string[] = [];
  for (const [at, target] of targets.entries()) {
    await resend(job, target).then(
      () => completedRetryTargetIndexes.push(at),
      (error: unknown) => errors.push(errorText(error)),
    );
  }
  return errors.length > 0
    ? { success: false, message: errors.join('; '), code: 'TRANSPORT_ERROR', completedRetryTargetIndexes }
    : { success: true, message: 'Queued print sent to its original printer.', completedRetryTargetIndexes };
}
