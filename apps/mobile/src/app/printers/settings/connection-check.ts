import {
  getBrivelEscPosPrinter,
  type PrinterProbeResult,
  type PrinterProbeTarget,
  probePrinter,
  resolvePrinterProbeTransport,
} from '@brivel/printing';
import { toastMessage } from '@brivel/ui';
import { portOf, usbConfigOf } from './connection-fields';
import type { PrintersState, PrintersStore, PrinterTarget } from './printers-state';
import { receiptPrinterOf } from './receipt-fields';

function typedTransport({ receipt, label }: PrintersState, target: PrinterTarget): PrinterProbeTarget | null {
  const attached = getBrivelEscPosPrinter();
  const { usb, builtInProvider, rawProtocol } = receiptPrinterOf(receipt);
  return resolvePrinterProbeTransport({
    platform: 'android',
    target,
    hasNativeEscPos: attached !== null,
    hasBluetoothPrint: Boolean(attached?.printBluetoothBase64),
    receiptUsb: usb,
    receiptBluetoothAddress: receipt.bluetooth,
    receiptBuiltInProvider: builtInProvider,
    receiptTcpHost: receipt.ip,
    receiptTcpPort: portOf(receipt),
    receiptRawProtocol: rawProtocol,
    labelConnectionType: label.connection,
    labelUsb: usbConfigOf(label),
    labelBluetoothAddress: label.bluetooth,
    labelTcpHost: label.ip,
    labelTcpPort: portOf(label),
  });
}

/** The last check's outcome, unless the fields have come to name a printer that it says nothing of. */
export function standingCheckOf(state: PrintersState, target: PrinterTarget): PrinterProbeResult | undefined {
  const check = state.checks[target];
  return check?.about.includes(JSON.stringify(typedTransport(state, target))) ? check : undefined;
}

/** Without a transport it checks what the fields say, saved or not. */
export async function probeCurrentPrinter(
  store: PrintersStore,
  target: PrinterTarget,
  transport = typedTransport(store.getState(), target),
): Promise<PrinterProbeResult> {
  const about = [typedTransport(store.getState(), target), transport].map((each) => JSON.stringify(each));
  store.setState({ checking: target });
  const result = await probePrinter(transport);
  store.setState({ checking: null, checks: { ...store.getState().checks, [target]: { ...result, about } } });
  const confirmation = target === 'receipt' ? 'Receipt printer selected.' : 'Label printer selected.';
  if (result.ok) toastMessage.successToastWithClose(confirmation);
  else toastMessage.warningToastWithClose(result.message);
  return result;
}
