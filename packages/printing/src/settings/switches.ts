import type { BusinessEntry } from '@brivel/core';
import { demoHardwareStorage as storage } from './demo-hardware-storage';
import { PRINTER_SETTING_KEYS as KEYS } from './setting-keys';

async function loadSwitch(key: BusinessEntry): Promise<boolean> {
  const text = await storage.getItem(key);
  return text === '1' || text === 'true';
}

const saveSwitch = (key: BusinessEntry, on: boolean) => storage.setItem(key, on ? '1' : '0');

export const loadIosAirPrintEnabled = () => loadSwitch(KEYS.IOS_AIRPRINT);
export const saveIosAirPrintEnabled = (on: boolean) => saveSwitch(KEYS.IOS_AIRPRINT, on);

export const loadAutoPrintEnabled = () => loadSwitch(KEYS.AUTO_PRINT);
export const saveAutoPrintEnabled = (on: boolean) => saveSwitch(KEYS.AUTO_PRINT, on);

export const loadOpenDrawerOnCash = () => loadSwitch(KEYS.OPEN_DRAWER_CASH);
export const saveOpenDrawerOnCash = (on: boolean) => saveSwitch(KEYS.OPEN_DRAWER_CASH, on);

export const loadOpenDrawerOnTestReceipt = () => loadSwitch(KEYS.OPEN_DRAWER_TEST_RECEIPT);
export const saveOpenDrawerOnTestReceipt = (on: boolean) => saveSwitch(KEYS.OPEN_DRAWER_TEST_RECEIPT, on);

export const loadPrinterHostedScannerEnabled = async () =>
  (await storage.getItem(KEYS.PRINTER_HOSTED_SCANNER_ENABLED)) === '1';
export const savePrinterHostedScannerEnabled = (on: boolean) => saveSwitch(KEYS.PRINTER_HOSTED_SCANNER_ENABLED, on);
