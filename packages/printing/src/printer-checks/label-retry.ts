import { hostOf, portOf, storedPrinterId, usbIdsOf, zebraCloudTargetOf } from '../label-printing/printer-address';
import { sendZplToZebraCloud } from '../label-printing/zebra-cloud';
import { sendZplViaTcp, zplToUtf8Bytes } from '../label-printing/zpl-transport';
import { loadStoredPrinters } from '../label-settings/stored-printers';
import type { PrintAttemptResult, PrintErrorCode, QueuedPrintJob } from '../queue/queue.types';
import { sendToBluetoothPrinter, sendToUsbPrinter } from '../transports/attached-printers';
import { getBrivelEscPosPrinter } from '../transports/printer-module';

const SENT: PrintAttemptResult = { success: true, message: 'Queued label sent.' };

const failed = (code: PrintErrorCode, message: string): PrintAttemptResult => ({ success: false, message, code });

/** To the stored printer with the job's printer id, which also supplies the cloud key that no job holds. */
export async function sendQueuedZpl({ payload, printerId }: QueuedPrintJob): Promise<PrintAttemptResult> {
  if (payload.kind !== 'zpl') return failed('TRANSPORT_ERROR', 'Queued label payload is not ZPL.');
  const printer = (await loadStoredPrinters()).find((stored) => storedPrinterId(stored) === printerId);
  if (!printer) {
    return failed(
      'NO_PRINTER',
      'The original saved Zebra label printer is unavailable. Select the correct label printer and print the label again.',
    );
  }

  const { zpl } = payload;
  const { connectionType, address } = printer;
  const attached = getBrivelEscPosPrinter();
  const cloud = zebraCloudTargetOf(printer);
  if (connectionType === 'ip' && cloud) {
    await sendZplToZebraCloud(zpl, cloud);
  } else if (connectionType === 'ip' && hostOf(printer)) {
    const { ok, error } = await sendZplViaTcp({ host: hostOf(printer), port: portOf(printer), zpl });
    if (!ok) return failed('TRANSPORT_ERROR', error || 'Queued label failed.');
  } else if (connectionType === 'bluetooth') {
    if (!address || !attached?.printBluetoothBase64) {
      return failed('UNSUPPORTED', 'Bluetooth label retry is only available on Android.');
    }
    await sendToBluetoothPrinter(address, zplToUtf8Bytes(zpl));
  } else if (connectionType === 'usb') {
    if (!attached) return failed('UNSUPPORTED', 'USB label retry is only available on Android.');
    const usb = usbIdsOf(printer);
    if (!usb) return failed('NO_PRINTER', 'USB Zebra printer is missing vendor/product IDs.');
    await sendToUsbPrinter(usb, zplToUtf8Bytes(zpl));
  } else {
    return failed('UNSUPPORTED', 'Unsupported queued label printer transport.');
  }
  return SENT;
}
