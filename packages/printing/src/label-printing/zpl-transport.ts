import { isLocalDemoActive } from '@brivel/core';
import { device } from '@brivel/device';
import { uint8ToBase64 } from '@brivel/receipts';
import type { StoredPrinter } from '../labels/label.types';
import { DEFAULT_PRINTER_PORT } from '../settings/default-port';
import { sendToBluetoothPrinter, sendToUsbPrinter } from '../transports/attached-printers';
import { getBrivelEscPosPrinter } from '../transports/printer-module';
import { outcomeOf, PRINTED, refused, type LabelPrintResult } from './label-result';
import { hostOf, portOf, usbIdsOf, zebraCloudTargetOf } from './printer-address';
import { sendZplToZebraCloud } from './zebra-cloud';

export const zplToUtf8Bytes = (zpl: string): Uint8Array => new TextEncoder().encode(zpl);
/** No caller in the app. */
export const zplToBase64 = (zpl: string): string => uint8ToBase64(zplToUtf8Bytes(zpl));

export interface ZplTcpRequest {
  readonly host: string;
  readonly port?: number;
  readonly zpl: string;
  readonly timeoutMs?: number;
}

function explainFailure(host: string, wasConnected: boolean, reason: string | undefined): string {
  const what = wasConnected
    ? `The connection to the label printer at ${host} broke off. Check whether a label came out.`
    : `Brivel couldn’t reach the label printer at ${host}, so this label wasn’t sent. Check its power, its network and its address in Settings → Printers.`;
  return `${what} (${reason}.)`;
}

/** On a connection of its own: a label doesn't wait for the receipt printers' turn, nor after it is written. */
export async function sendZplViaTcp(request: ZplTcpRequest): Promise<LabelPrintResult> {
  if (isLocalDemoActive()) return PRINTED;
  const { host, port = DEFAULT_PRINTER_PORT, zpl, timeoutMs = 12_000 } = request;
  let deadline: ReturnType<typeof setTimeout> | undefined;
  let close = () => {};
  let wasConnected = false;

  const written = new Promise<void>((resolve, reject) => {
    // Armed before the socket's own time-out of the same length, so that this is the message that people see.
    const timedOut = `TCP connect/send timed out after ${timeoutMs}ms (android)`;
    deadline = setTimeout(() => reject(new Error(timedOut)), timeoutMs);
    const socket = device.tcp.connect({ host, port, timeoutMs });
    socket.on('error', reject);
    const stopListening = socket.on('connect', () => {
      wasConnected = true;
      try {
        socket.write(zplToUtf8Bytes(zpl), (error) => (error ? reject(error) : resolve()));
      } catch (error) {
        reject(error);
      }
    });
    close = () => {
      stopListening();
      socket.destroy();
    };
  });

  const { ok, error } = await outcomeOf(written);
  clearTimeout(deadline);
  close();
  return ok ? PRINTED : refused(explainFailure(host, wasConnected, error));
}

/** Through Zebra's cloud where the printer has an account there, else to its address; null when it has neither. */
function sendZplOverNetwork(zpl: string, printer: StoredPrinter): Promise<LabelPrintResult> | null {
  const cloud = zebraCloudTargetOf(printer);
  if (cloud) return outcomeOf(sendZplToZebraCloud(zpl, cloud));
  const host = hostOf(printer);
  return host ? sendZplViaTcp({ host, port: portOf(printer), zpl }) : null;
}

export async function transportZpl(zpl: string, printer: StoredPrinter): Promise<LabelPrintResult> {
  if (isLocalDemoActive()) return PRINTED;
  const attached = getBrivelEscPosPrinter();
  switch (printer.connectionType ?? '') {
    case 'ip':
      return sendZplOverNetwork(zpl, printer) ?? refused('IP printer missing address or Zebra Cloud credentials.');
    case 'usb': {
      const usb = usbIdsOf(printer);
      if (!usb || !attached) return refused('USB label printer is missing vendor/product IDs.');
      return outcomeOf(sendToUsbPrinter(usb, zplToUtf8Bytes(zpl)));
    }
    case 'bluetooth':
      if (!printer.address || !attached?.printBluetoothBase64) {
        return refused('Bluetooth printer is missing a saved address.');
      }
      return outcomeOf(sendToBluetoothPrinter(printer.address, zplToUtf8Bytes(zpl)));
    case 'zebra_sdk':
      return refused('Zebra SDK transport is only configured for iOS in this app.');
    default:
      return refused('Unsupported printer connection type.');
  }
}
