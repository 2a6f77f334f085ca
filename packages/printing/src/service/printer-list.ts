/*
 * Gathers the built-in, USB and Bluetooth printers that the native module finds into one list for
 * display. Lookups run side by side, and a failure leads to a shorter or empty list, not to a
 * rejection.
 */
import { isLocalDemoActive } from '@brivel/core';
import { errorText } from '@brivel/core/values';
import { defaultLabelForTransport } from '../settings/printer-names';
import { logPrint } from '../transports/diagnostics';
import { getBrivelEscPosPrinter } from '../transports/printer-module';
import type { ListedPrinter } from './service.types';

const listed = (name: string, state: { isDefault: boolean; isConnected: boolean }): ListedPrinter => ({
  name,
  ...state,
  type: 'thermal',
});

const READY_DEFAULT = { isDefault: true, isConnected: true };

/** The printers that the device itself knows of; network printers are not among them. */
export async function listPrinters(): Promise<ListedPrinter[]> {
  if (isLocalDemoActive()) return [listed('Demo Receipt Printer', READY_DEFAULT)];
  const printers = getBrivelEscPosPrinter();
  // Without the native module there is nothing to ask.
  if (!printers) return [];
  try {
    // An older module may lack the optional methods; `bluetooth` then defaults to an empty list.
    // The USB lookup has no catch of its own, so its failure empties the whole list.
    const [usb, bluetooth = [], hasBuiltIn] = await Promise.all([
      printers.listUsbDevices(),
      // Bluetooth that is switched off, or a terminal without a printer, must not hide the others.
      printers.listBluetoothDevices?.().catch(() => []),
      printers.isBuiltInPrinterAvailable?.().catch(() => false),
    ]);
    // The built-in printer and the first USB printer can both be marked as default.
    return [
      ...(hasBuiltIn ? [listed('Built-in thermal printer', READY_DEFAULT)] : []),
      ...usb.map((each, index) =>
        listed(each.label || defaultLabelForTransport({ kind: 'usb', ...each }), {
          isDefault: index === 0,
          isConnected: true,
        }),
      ),
      ...bluetooth.map(({ name, address, bonded }) =>
        listed(name || address, { isDefault: false, isConnected: bonded === true }),
      ),
    ];
  } catch (error) {
    logPrint('warn', undefined, 'list-printers-failed', { error: errorText(error) });
    return [];
  }
}
