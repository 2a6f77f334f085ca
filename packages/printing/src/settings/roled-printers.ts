import { asList, parseJson } from '@brivel/core/values';
import { demoHardwareStorage as storage } from './demo-hardware-storage';
import { isValidPrinterEntry } from './printer-entries';
import type { PrinterEntry } from './printer.types';
import { PRINTER_SETTING_KEYS as KEYS } from './setting-keys';
import { notifyPrinterSettingsChanged } from './settings-changed';

export async function loadRoledPrinters(): Promise<PrinterEntry[]> {
  return asList(parseJson(await storage.getItem(KEYS.ROLED_PRINTERS))).filter(isValidPrinterEntry);
}

export async function saveRoledPrinters(entries: readonly PrinterEntry[]): Promise<void> {
  await storage.setItem(KEYS.ROLED_PRINTERS, JSON.stringify(entries.filter(isValidPrinterEntry)));
  notifyPrinterSettingsChanged();
}
