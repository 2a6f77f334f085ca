import { withoutAbsent } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { PrintQueue } from '../queue/print-queue';
import { selectReceiptTransport } from '../transports/transport-choice';
import {
  loadConfiguredReceiptSettings,
  receiptPrinterId,
  transportConfig,
  type ReceiptSettingsOverrides,
} from './receipt-settings';
import type { ReceiptQueueEntry } from './run.types';

export type DueReceiptQueue = Pick<PrintQueue, 'enqueueAhead'>;

/** The customer waits for the change, and the printing itself says what is wrong with the device's storage. */
const goOn = (error: unknown) => device.log.warn('A receipt is made without being known to the print queue.', error);

/**
 * Queues a receipt that is yet to be made. With a slow service or drawer that takes seconds, and after a kill nothing else
 * would say that the customer got none. Answers how to forget it once the outcome is known. Neither fails.
 */
export async function queueDueReceipt(
  queue: DueReceiptQueue,
  entry: ReceiptQueueEntry,
  overrides: ReceiptSettingsOverrides = {},
): Promise<() => Promise<void>> {
  try {
    const settings = { ...(await loadConfiguredReceiptSettings()), ...withoutAbsent(overrides) };
    const { kind } = selectReceiptTransport(settings.rawProtocol, transportConfig(settings));
    if (kind !== 'skipped') {
      const printerId = receiptPrinterId(kind, settings);
      const payload = { kind: 'escpos', base64: '' } as const;
      const forget = await queue.enqueueAhead({ ...entry, printerId, payloadKind: 'escpos', payload });
      return () => forget().catch(goOn);
    }
  } catch (error) {
    goOn(error);
  }
  return async () => undefined;
}
