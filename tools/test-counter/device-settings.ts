import { openDataFolder } from '@brivel/device/host';
import { makePrinterId, PRINTER_SETTING_KEYS as KEYS, type PrinterEntry, type StoredPrinter } from '@brivel/printing';
import type { CounterDevices } from './devices';

interface Address {
  readonly host: string;
  readonly port: number;
}

function entryOf(role: 'receipt' | 'kitchen', label: string, { host, port }: Address): PrinterEntry {
  const transport = { kind: 'tcp', host, port } as const;
  return {
    id: makePrinterId(transport),
    label,
    role,
    transport,
    rawProtocol: 'escpos',
    openDrawer: role === 'receipt',
  };
}

/** Sets up a device that isn't running: the counter's three printers, a receipt after each sale, the drawer for cash. */
export async function storeCounterPrinters(counter: CounterDevices, dataDir: string): Promise<void> {
  const { receiptPrinter, kitchenPrinter, labelPrinter } = counter;
  const zebra: StoredPrinter = {
    id: 1,
    deviceName: 'Counter labels',
    printerType: 'Label Printer',
    brand: 'Zebra',
    connectionType: 'ip',
    ipAddress: labelPrinter.host,
    port: labelPrinter.port,
    connected: true,
    status: 'ACTIVE',
  };
  const settings = {
    [KEYS.ROLED_PRINTERS]: JSON.stringify([
      entryOf('receipt', 'Counter receipts', receiptPrinter),
      entryOf('kitchen', 'Counter kitchen', kitchenPrinter),
    ]),
    // A sale's receipt goes to the single printer, whatever the printers with roles are.
    [KEYS.TCP_HOST]: receiptPrinter.host,
    [KEYS.TCP_PORT]: String(receiptPrinter.port),
    [KEYS.AUTO_PRINT]: '1',
    [KEYS.OPEN_DRAWER_CASH]: '1',
    printers: JSON.stringify([zebra]),
  };

  const folder = await openDataFolder(dataDir);
  try {
    for (const [key, value] of Object.entries(settings)) await folder.storage.setItem(key, value);
  } finally {
    await folder.close();
  }
}
