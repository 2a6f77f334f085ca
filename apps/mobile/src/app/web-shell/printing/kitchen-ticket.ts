import { hasText, isFiniteNumber, recordsIn, stringOrAbsent, textOf, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { makePrinterId, printKitchenTicketMobile, printService, type PrinterEntry } from '@brivel/printing';
import { addressOf, protocolOf, required } from './print-members';

function kitchenPrinterOf(entry: UnknownRecord) {
  const transport = { kind: 'tcp', ...addressOf(entry) } as const;
  const printer: PrinterEntry = {
    id: textOf(entry.id) || makePrinterId(transport),
    label: textOf(entry.label),
    role: 'kitchen',
    transport,
    rawProtocol: protocolOf(entry.rawProtocol),
    openDrawer: false,
  };
  return { printer, transport, bytes: entry.base64Escpos };
}

/** The page's own ticket on the printers that it names; without either, the device writes the order's ticket. */
export async function printHostedKitchenTicket(request: UnknownRecord, diagnosticId: string) {
  const targets = recordsIn(request.printerTargets).map(kitchenPrinterOf);
  const plainText = stringOrAbsent(request.plainText) ?? '';
  const manual = request.manual === true;
  device.log.info(`[BrivelPrint][${diagnosticId}] native-bridge-received`, {
    kind: request.kind,
    orderId: request.orderId,
    manual,
    plainTextLength: plainText.length,
    targets: targets.map(({ printer: { label }, transport: { host, port } }) => ({ label, host, port })),
  });

  if (!hasText(plainText) || targets.length === 0) {
    const orderId = required(request.orderId, isFiniteNumber, 'order');
    const restaurantName = stringOrAbsent(request.restaurantName);
    const { ok, message } = await printKitchenTicketMobile({ orderId, restaurantName, manual });
    return { ok, message: message || (ok ? 'Kitchen ticket sent.' : 'Kitchen ticket failed.') };
  }

  const prepared = targets.flatMap(({ printer, bytes }) => (hasText(bytes) ? [[printer.id, bytes] as const] : []));
  const { success, message } = await printService.print({
    type: 'kitchen_ticket',
    plainText,
    targets: targets.map(({ printer }) => printer),
    targetBase64Escpos: Object.fromEntries(prepared),
    diagnosticId,
  });
  return { ok: success, message };
}
