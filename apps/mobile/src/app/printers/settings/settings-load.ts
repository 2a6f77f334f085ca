import { cashierApi } from '@brivel/api';
import { createLatest } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import {
  getBrivelEscPosPrinter,
  loadLabelSizePreference,
  loadLabelStockProfile,
  loadRoledPrinters,
  loadStoredPrintersOrFail,
} from '@brivel/printing';
import { labelFieldsOf } from './label-fields';
import type { PrintersState, PrintersStore } from './printers-state';
import { readQueue } from './queue-retry';
import { INITIAL_RECEIPT_FIELDS, loadReceiptFields } from './receipt-fields';

/** Printers must be settable without the service, so nothing waits for it. Only the cannabis sample needs the answer. */
async function loadBusinessType(store: PrintersStore): Promise<void> {
  const account = await cashierApi.accountSettings.getBasicInfo().catch(() => null);
  store.setState({ businessType: account?.businessType ?? null });
}

async function fill(store: PrintersStore, update: (change: Partial<PrintersState>) => void): Promise<void> {
  const [[labelPrinter], labelSize, stockProfile, receipt, roledPrinters] = await Promise.all([
    loadStoredPrintersOrFail(),
    loadLabelSizePreference(),
    loadLabelStockProfile(),
    loadReceiptFields(),
    loadRoledPrinters(),
  ]);
  const shown = store.getState();
  update({
    filled: true,
    receipt: { ...shown.receipt, ...receipt },
    savedReceipt: { ...INITIAL_RECEIPT_FIELDS, ...receipt },
    roledPrinters,
    labelSize,
    stockProfile,
    savedStock: stockProfile,
    label: { ...shown.label, bluetooth: '', ...(labelPrinter && labelFieldsOf(labelPrinter)) },
    savedCloudKey: labelPrinter?.apiKey ?? null,
  });

  const hasBuiltIn = getBrivelEscPosPrinter()?.isBuiltInPrinterAvailable;
  // A printer service that doesn't answer won't print either.
  if (hasBuiltIn) update({ builtInAvailable: await hasBuiltIn().catch(() => false) });
  await readQueue(store);
}

/**
 * Fills the page with what is stored, at each return to it. An earlier load that is still waiting is dropped: it would
 * take back what has been typed and saved since. A failure keeps what was filled before it.
 */
export function createSettingsLoad(store: PrintersStore) {
  const loads = createLatest();
  return async (): Promise<void> => {
    const isCurrent = loads.begin();
    function update(change: Partial<PrintersState>): void {
      if (isCurrent()) store.setState(change);
    }
    update({ loading: true, loadError: null });
    void loadBusinessType(store);
    await fill(store, update).catch((error: unknown) => update({ loadError: errorMessage(error, String(error)) }));
    update({ loading: false });
  };
}
