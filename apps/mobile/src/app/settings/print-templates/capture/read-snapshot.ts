/*
 * Gathers how the device prints at present into one snapshot, for labels or receipts.
 * `readSnapshot` checks the session, lets the helper for the kind collect its printer profile and
 * settings, and checks the session again before it returns. A missing printer, size, store or
 * station throws a message that tells the user what to set up first.
 */
import { getActiveCashierSession, type ActiveCashierSession } from '@brivel/core';
import { device } from '@brivel/device';
import {
  buildPlainTextLabelJob,
  getNativeLabelTemplateProfile,
  getNativeReceiptTemplateProfile,
  loadConfiguredReceiptSettings,
  loadLabelSizePreference,
  loadLabelStockProfile,
  loadPrinterPaperConfig,
  type PrintSnapshot,
  type PrintTemplateKind,
} from '@brivel/printing';
import { layoutForPrinter } from '@brivel/receipts';
import { printingConfigRepository } from '../../printing-config-repository';
import { labelPrinterAt } from '../test-print';

/**
 * Also thrown by the capture flow, when the session changes after the reading.
 */
export const SESSION_CHANGED = 'Session changed. Repeat capture.';

export interface CaptureReading {
  readonly snapshot: PrintSnapshot;
  /** Compared by identity: any change of cashier, station or tenant makes a new one. */
  readonly session: ActiveCashierSession;
  readonly storeId: number;
  readonly stationId: number;
}

/**
 * Printer and label size are checked first, as the profile below is asked for with both.
 */
async function labelSetup(stationId: number, tenantCompatibility: string) {
  const printer = await labelPrinterAt(stationId);
  if (!printer) throw new Error('Connect a label printer assigned to this station first.');
  const labelSize = await loadLabelSizePreference();
  if (!labelSize) throw new Error('Select a supported label size first.');
  const stockProfile = await loadLabelStockProfile();
  // The profile lookup takes a whole job, so a small one is built for it; the stock is added last
  // and replaces any that the builder set.
  const job = { ...buildPlainTextLabelJob('capture', labelSize), stockProfile };
  const { profile, targetKey } = await getNativeLabelTemplateProfile(job, printer);
  // With `||`, an empty stored string falls back to normal just as a missing one does.
  const labelTextSize = (await device.storage.getItem('labelTextSize')) || 'normal';
  const label = { labelSize, labelTextSize, stockProfile, tenantCompatibility, modes: ['normal', 'barcode'] };
  return { profile, transport: { targetKey }, label };
}

async function receiptSetup() {
  const { tcpHost, usbVendor, bluetoothAddress, builtinProvider, iosAirPrint } = await loadConfiguredReceiptSettings();
  // Any one of the five ways to connect is enough.
  if (!(tcpHost || usbVendor || bluetoothAddress || builtinProvider || iosAirPrint))
    throw new Error('Connect a receipt printer first.');
  const { profile, targetKey } = await getNativeReceiptTemplateProfile();
  const { layout } = await printingConfigRepository.receipt.fetch();
  // The stored layout is fitted to this printer's paper before it goes into the snapshot.
  return { profile, transport: { targetKey }, receiptLayout: layoutForPrinter(await loadPrinterPaperConfig(), layout) };
}

/** How this device prints now. The snapshot is hashed as JSON, so the order of its fields counts. */
export async function readSnapshot(kind: PrintTemplateKind, storeId: number | null): Promise<CaptureReading> {
  const session = getActiveCashierSession();
  const { stationId, tenantName } = session;
  // Zero and empty text count as missing here, like null. Past this line all three are known to be
  // set.
  if (!storeId || !stationId || !tenantName) throw new Error('Select a store and station before capturing.');
  // The fields of the chosen setup go in before `provenance`. Moving the spread would give the
  // same settings another checksum.
  const snapshot: PrintSnapshot = {
    version: 1,
    kind,
    renderer: 'legacy-v1',
    bindings: 'cannabis-v1',
    ...(kind === 'LABEL' ? await labelSetup(stationId, tenantName) : await receiptSetup()),
    provenance: { source: 'native-manager-reviewed', verification: 'pending' },
  };
  // The settings were loaded over several waits. Without this check, one session's station could
  // be paired with settings read under another.
  if (getActiveCashierSession() !== session) throw new Error(SESSION_CHANGED);
  return { snapshot, session, storeId, stationId };
}
