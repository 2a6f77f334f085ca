import { isLocalDemoActive, businessEntryKey } from '@brivel/core';
import { asList, isRecord, parseJson, trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import { isPrinterEnabled } from '@brivel/receipts';
import { isSupportedZplLabelPrinter } from '../labels/label-printer';
import type { StoredPrinter } from '../labels/label.types';
import { demoHardwareStorage } from '../settings/demo-hardware-storage';

const PRINTERS_KEY = 'printers';
/** In the secure store: each printer's Zebra cloud key, or null, in the order of the list. */
const API_KEYS_KEY = 'printers:apiKeys';

const isStoredPrinter = (value: unknown): value is StoredPrinter => isRecord(value);

const listIn = async (read: Promise<string | null> | undefined) => asList(parseJson(await read));

async function withCloudKeys(records: readonly unknown[]): Promise<StoredPrinter[]> {
  const keys = await listIn(device.secrets?.getItem(await businessEntryKey(API_KEYS_KEY)));
  const printers = records.flatMap((record, at) => {
    if (!isStoredPrinter(record)) return [];
    const apiKey = keys[at];
    return [!record.apiKey && typeof apiKey === 'string' && apiKey ? { ...record, apiKey } : record];
  });
  if (!isLocalDemoActive() && records.some((record) => isStoredPrinter(record) && record.apiKey)) {
    // A key in the plain list moves to the secure store. Should that fail, the next load tries again.
    await saveStoredPrinters(printers).catch(() => {});
  }
  return printers;
}

async function readPrinters({ needsKeys }: { readonly needsKeys: boolean }): Promise<StoredPrinter[]> {
  const inDemo = isLocalDemoActive();
  const records = await listIn(demoHardwareStorage.getItem(PRINTERS_KEY));
  const withoutKeys = records.filter(isStoredPrinter);
  if (inDemo || withoutKeys.length === 0) return withoutKeys;
  return needsKeys ? withCloudKeys(records) : withCloudKeys(records).catch(() => withoutKeys);
}

/** What can't be read is no printer, or no key: the label then fails with a message that leads to the settings. */
export const loadStoredPrinters = (): Promise<StoredPrinter[]> => readPrinters({ needsKeys: false }).catch(() => []);

/** For a list that is saved again: a key that couldn't be read would be removed. */
export const loadStoredPrintersOrFail = (): Promise<StoredPrinter[]> => readPrinters({ needsKeys: true });

/** Also the one writer of the cloud keys: a printer that is saved without its `apiKey` loses it. */
export async function saveStoredPrinters(printers: readonly StoredPrinter[]): Promise<void> {
  if (isLocalDemoActive()) return demoHardwareStorage.setItem(PRINTERS_KEY, JSON.stringify(printers));

  const keys = printers.map(({ apiKey }) => apiKey || null);
  const keysEntry = await businessEntryKey(API_KEYS_KEY);
  if (keys.some(Boolean)) await device.secrets?.setItem(keysEntry, JSON.stringify(keys));
  else await device.secrets?.removeItem(keysEntry);
  await demoHardwareStorage.setItem(PRINTERS_KEY, JSON.stringify(printers.map(({ apiKey: _, ...rest }) => rest)));
}

export function pickDefaultZebraLabelPrinter(printers: readonly StoredPrinter[]): StoredPrinter | null {
  const usable = printers.filter((printer) => isPrinterEnabled(printer) && isSupportedZplLabelPrinter(printer));
  const isLabelPrinter = ({ printerType }: StoredPrinter) => trimmedText(printerType).toLowerCase() === 'label printer';
  return usable.find(isLabelPrinter) ?? usable[0] ?? null;
}
