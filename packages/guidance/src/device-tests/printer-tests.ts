import { cashierApi } from '@brivel/api';
import { device } from '@brivel/device';
import { printService } from '@brivel/printing';
import type { GuidanceDeviceResult, StationPrinterRecord } from '@brivel/records';

const RAW_PRINTING_PORT = 9100;

/** The printer that was asked for, else the only default, else the only one. Among several nothing is guessed. */
export function chooseGuidancePrinter(
  printers: readonly StationPrinterRecord[],
  printerId?: unknown,
): StationPrinterRecord | null {
  if (printerId != null) return printers.find(({ id }) => id === printerId) ?? null;
  const defaults = printers.filter(({ isDefault }) => isDefault);
  return [defaults, printers].find(({ length }) => length === 1)?.[0] ?? null;
}

async function findPrinter(stationId: number, printerId: unknown, forDrawer: boolean) {
  const saved = await cashierApi.settingsManagement.getPrintersForStation(stationId);
  const candidates = (saved ?? [])
    .filter((printer) => !printer.isKitchenPrinter || printer.useForBothReceiptAndKitchen)
    .filter((printer) => !forDrawer || printer.openCashDrawerWithReceipt);
  const printer = chooseGuidancePrinter(candidates, printerId);
  if (!printer?.ipAddress || (printer.stationId && printer.stationId !== stationId)) return null;
  const rawProtocol = printer.rawProtocol === 'starline' ? 'starline' : 'escpos';
  return { printer, host: printer.ipAddress, port: printer.port || RAW_PRINTING_PORT, rawProtocol } as const;
}

export async function testPrint(stationId: number, printerId: unknown): Promise<GuidanceDeviceResult> {
  const found = await findPrinter(stationId, printerId, false);
  if (!found) {
    return {
      outcome: 'MANUAL',
      message:
        'This device-local printer cannot be safely matched to the selected saved register printer. Run the existing Printers settings test for the selected register, then confirm the observed output here.',
    };
  }
  const { printer, host, port, rawProtocol } = found;
  const label = printer.displayName || printer.deviceName || 'Receipt printer';
  const time = new Date(device.clock.now()).toLocaleString();
  const { success, message } = await printService.print({
    type: 'receipt',
    plainText: `*** BRIVEL GUIDED TEST ***\n\nConfirm this test receipt printed.\n\n${time}\n\n\n`,
    targets: [
      {
        id: `guided:${printer.id}`,
        label,
        role: 'receipt',
        transport: { kind: 'tcp', host, port },
        rawProtocol,
        openDrawer: false,
      },
    ],
  });
  return {
    outcome: success ? 'SUCCESS' : 'FAILED',
    message: `${label} (${printer.id}): ${message || 'Check the test receipt before confirming.'}`,
  };
}

export async function testDrawer(stationId: number, printerId: unknown): Promise<GuidanceDeviceResult> {
  const found = await findPrinter(stationId, printerId, true);
  if (!found) {
    return {
      outcome: 'MANUAL',
      message:
        'Use the existing Printers settings drawer test. This device-local drawer cannot be safely matched to a saved printer for the selected register.',
    };
  }
  const { printer, ...target } = found;
  const { success, message } = await printService.openCashDrawer(printer.deviceName ?? undefined, target);
  return { outcome: success ? 'SUCCESS' : 'FAILED', message: message || 'Check whether the drawer opened.' };
}

export async function probePrinters(): Promise<GuidanceDeviceResult> {
  const { length } = await printService.listPrinters();
  return {
    outcome: 'MANUAL',
    message: `${length} locally exposed printer(s). Network and AirPrint printers may require manual configuration. Enumeration does not prove physical output.`,
  };
}
