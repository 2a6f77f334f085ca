import { cashierApi, type StationRecord } from '@brivel/api';
import { currentRegisterScope } from '@brivel/core';
import { numberOr, trimmedText } from '@brivel/core/values';
import {
  DEFAULT_PRINTER_PORT,
  loadRoledPrinters,
  makePrinterId,
  saveRoledPrinters,
  selectPrintersForJob,
  upsertPrinter,
  type PrinterEntry,
  type PrinterRole,
} from '@brivel/printing';
import type { StationPrinterRecord } from '@brivel/records';

const NAME_ENDINGS = { both: 'Printer', kitchen: 'Kitchen', receipt: 'Receipt' } as const;

interface NetworkPrinter extends Pick<PrinterEntry, 'role' | 'rawProtocol'> {
  readonly host: string;
  readonly port: number | null | undefined;
  readonly names: readonly unknown[];
}

function entryOf(station: StationRecord, { host, port, role, names, rawProtocol }: NetworkPrinter): PrinterEntry {
  const stated = numberOr(port, 0);
  const transport = { kind: 'tcp', host, port: stated > 0 ? stated : DEFAULT_PRINTER_PORT } as const;
  const stationName = station.stationName || `Station ${station.id}`;
  const label = names.map(trimmedText).find(Boolean) ?? `${stationName} ${NAME_ENDINGS[role]}`;
  return { id: makePrinterId(transport), label, role, transport, rawProtocol, openDrawer: false };
}

function roleOf(record: StationPrinterRecord): PrinterRole {
  if (record.useForBothReceiptAndKitchen === true) return 'both';
  return record.isKitchenPrinter === true ? 'kitchen' : 'receipt';
}

function networkPrinterOf(record: StationPrinterRecord): NetworkPrinter[] {
  const host = trimmedText(record.ipAddress);
  if (!host || !['ip', 'tcp'].includes(trimmedText(record.connectionType).toLowerCase())) return [];
  const names = [record.displayName, record.name, record.deviceName];
  const rawProtocol = record.rawProtocol === 'starline' ? 'starline' : 'escpos';
  return [{ host, port: record.port, role: roleOf(record), names, rawProtocol }];
}

function kitchenPrinterOf({ kitchenPrinter }: StationRecord): NetworkPrinter[] {
  const host = trimmedText(kitchenPrinter?.host);
  if (!host) return [];
  return [{ host, port: kitchenPrinter?.port, role: 'kitchen', names: [kitchenPrinter?.label], rawProtocol: 'escpos' }];
}

/** A list for receipts alone doesn't tell where the kitchen's tickets go. */
function withKitchen(listed: readonly PrinterEntry[], kitchen: readonly PrinterEntry[]): readonly PrinterEntry[] {
  if (selectPrintersForJob(listed, 'kitchen_ticket').length > 0) return listed;
  return kitchen.reduce((list, printer) => {
    const shared = listed.find(({ id }) => id === printer.id);
    return upsertPrinter(list, shared ? { ...shared, role: 'both' } : { ...printer, role: 'kitchen' });
  }, listed);
}

/**
 * The station's network printers take the place of the device's. Where it has none, the device keeps its own. At a
 * restart only its list is read, and the kitchen's printer is the one that the device knows.
 */
export async function seedStationPrinters(station: StationRecord, isRestart = false): Promise<void> {
  const place = currentRegisterScope();
  // Unread, the station's own kitchen printer or the device's present list still serves.
  const records = await cashierApi.settingsManagement.getPrintersForStation(station.id).catch(() => null);
  const toEntry = (printer: NetworkPrinter) => entryOf(station, printer);
  const listed = Array.isArray(records) ? records.flatMap(networkPrinterOf).map(toEntry) : [];
  const own = kitchenPrinterOf(station).map(toEntry);
  // The device's list is by now that of whoever has signed in meanwhile.
  if (listed.length + own.length === 0 || currentRegisterScope() !== place) return;

  const present = await loadRoledPrinters();
  const attached = present.filter(({ transport }) => transport.kind !== 'tcp');
  const known = selectPrintersForJob(present, 'kitchen_ticket').filter((printer) => !attached.includes(printer));
  await saveRoledPrinters(withKitchen(listed, isRestart ? known : own).reduce(upsertPrinter, attached));
}
