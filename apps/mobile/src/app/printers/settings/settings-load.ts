import { cashierApi } from '@brivel/api';
import { errorMessage } from '@brivel/core/values';
import {
  getBrivelEscPosPrinter,
  loadLabelSizePreference,
  loadLabelStockProfile,
  loadRoledPrinters,
  loadStoredPrintersOrFail,
} from '@brivel/printing';
import { labelFieldsOf } from './label-fields';
import { type PrintersStore, whileBusy } from './printers-state';
import { readQueue } from './queue-retry';
import { INITIAL_RECEIPT_FIELDS, loadReceiptFields } from './receipt-fields';

/** Printers must be settable without the service, so nothing waits for it. Only the cannabis sample needs the answer. */
async function loadBusinessType(store: PrintersStore): Promise<void> {
  const account = await cashierApi.accountSettings.getBasicInfo().catch(() => null);
  store.setState({ businessType: account?.businessType ?? null });
}

async function fill(store: PrintersStore): Promise<void> {
  const [[labelPrinter], labelSize, stockProfile, receipt, roledPrinters] = await Promise.all([
    loadStoredPrintersOrFail(),
    loadLabelSizePreference(),
    loadLabelStockProfile(),
    loadReceiptFields(),
    loadRoledPrinters(),
  ]);
  const shown = store.getState();
  store.setState({
    filled: true,
    receipt: { ...shown.receipt, ...receipt },
    savedReceipt: { ...INITIAL_RECEIPT_FIELDS, ...receipt },
    roledPrinters,
    labelSize,
    stockProfile,
    label: { ...shown.label, bluetooth: '', ...(labelPrinter && labelFieldsOf(labelPrinter)) },
    savedCloudKey: labelPrinter?.apiKey ?? null,
  });

  const hasBuiltIn = getBrivelEscPosPrinter()?.isBuiltInPrinterAvailable;
  // A printer service that doesn't answer won't print either.
  if (hasBuiltIn) store.setState({ builtInAvailable: await hasBuiltIn().catch(() => false) });
  await readQueue(store);
}

/** Fills the page with what is stored. A failure keeps what was filled before it. */
export function loadPrinterSettings(store: PrintersStore): Promise<void> {
  const showFailure = (error: unknown) => store.setState({ loadError: errorMessage(error, String(error)) });
  store.setState({ loadError: null });
  void loadBusinessType(store);
  return whileBusy(store, 'loading', showFailure, () => fill(store));
}
