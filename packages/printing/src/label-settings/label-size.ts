import { getActiveCashierSession } from '@brivel/core';
import type { LabelSize } from '../labels/label.types';
import { isLabelSize } from '../labels/stock/label-stock';
import { isCorbelleTenant } from '../labels/stock/tenant-rules';
import { readStoredRow, writeConfigurationValue } from '../server-config/configuration-rows';
import { orAbsent } from '../server-config/kept-settings';
import { demoHardwareStorage as storage } from '../settings/demo-hardware-storage';

/** On the device and on the service. */
const LABEL_SIZE_KEY = 'labelSize';

// One tenant changed its stock. Its devices follow once; whoever picks the former size after that means it.
const FORMER_SIZE: LabelSize = '2.25x4';
const LARGE_SIZE: LabelSize = '2.5x4';
const MOVED_KEY = 'corbelle_label_size_2_5_migrated';

const usesLargeStock = () => isCorbelleTenant(getActiveCashierSession().tenantName);
const hasMoved = async () => (await storage.getItem(MOVED_KEY)) === '1';

async function saveOnService(size: LabelSize | ''): Promise<void> {
  try {
    const row = await readStoredRow(LABEL_SIZE_KEY);
    await writeConfigurationValue(row, row?.parameter || LABEL_SIZE_KEY, size);
  } catch {
    // Labels print with the device's size, so the service's copy may lag behind.
  }
}

/** The device's own; empty when none is saved. Never fails. */
export async function loadLabelSize(): Promise<LabelSize | ''> {
  const isLarge = usesLargeStock();
  const fallback = isLarge ? LARGE_SIZE : '';
  try {
    const stored = await storage.getItem(LABEL_SIZE_KEY);
    if (!isLarge || stored !== FORMER_SIZE || (await hasMoved())) return isLabelSize(stored) ? stored : fallback;
    await storage.setItem(LABEL_SIZE_KEY, LARGE_SIZE);
    await storage.setItem(MOVED_KEY, '1');
    void saveOnService(LARGE_SIZE);
    return LARGE_SIZE;
  } catch {
    // A label on the default size is better than none.
    return fallback;
  }
}

/** The service's size where it has one, which the device then keeps. */
export async function loadLabelSizePreference(): Promise<LabelSize | ''> {
  const local = await loadLabelSize();
  const shared = (await orAbsent(readStoredRow(LABEL_SIZE_KEY)))?.value;
  if (!isLabelSize(shared)) return local;
  if (usesLargeStock() && shared === FORMER_SIZE && local === LARGE_SIZE && (await hasMoved())) return local;
  await storage.setItem(LABEL_SIZE_KEY, shared);
  return shared;
}

/** The empty size stands for the tenant's default. */
export async function saveLabelSize(size: LabelSize | ''): Promise<void> {
  await storage.setItem(LABEL_SIZE_KEY, size);
  if (usesLargeStock()) await storage.setItem(MOVED_KEY, '1');
  await orAbsent(saveOnService(size));
}
