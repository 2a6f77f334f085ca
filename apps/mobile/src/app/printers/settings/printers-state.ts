import { type Store, tell } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import {
  DEFAULT_LABEL_STOCK_PROFILE,
  type LabelSize,
  type LabelStockProfile,
  type NativeBluetoothDevice,
  type NativeUsbDevice,
  type PrinterEntry,
  type PrinterProbeResult,
  type PrintQueueSummary,
  summarizePrintQueue,
} from '@brivel/printing';
import { INITIAL_LABEL_FIELDS, type LabelFields } from './label-fields';
import { INITIAL_RECEIPT_FIELDS, type ReceiptFields, storedFormOf } from './receipt-fields';

export type PrinterTarget = 'receipt' | 'label';

interface PrinterCheck extends PrinterProbeResult {
  /** The printer that was checked and the one that the fields named then, each as a text to compare. */
  readonly about: readonly string[];
}

export interface PrintersState {
  readonly loading: boolean;
  /** Until then the fields are blank, and saving them would remove the stored printers. */
  readonly filled: boolean;
  readonly loadError: string | null;
  /** Either printer's save: both buttons wait for it. */
  readonly saving: boolean;
  readonly businessType: string | null;

  readonly checking: PrinterTarget | null;
  readonly checks: Readonly<Partial<Record<PrinterTarget, PrinterCheck>>>;

  readonly pickerVisible: boolean;
  readonly pickerTarget: PrinterTarget;
  readonly usbDevices: readonly NativeUsbDevice[];
  readonly bluetoothDevices: readonly NativeBluetoothDevice[];
  readonly discovering: boolean;

  readonly queue: PrintQueueSummary;
  readonly retrying: boolean;

  readonly roledPrinters: readonly PrinterEntry[];
  readonly receipt: ReceiptFields;
  /** As last loaded or saved. Sales print by these. */
  readonly savedReceipt: ReceiptFields;
  /** Null until the device has been asked. */
  readonly builtInAvailable: boolean | null;
  readonly testingReceipt: boolean;
  readonly testingDrawer: boolean;

  readonly label: LabelFields;
  /** As last loaded or saved, whatever the field holds now. */
  readonly savedCloudKey: string | null;
  /** Empty for the tenant's default. */
  readonly labelSize: LabelSize | '';
  readonly stockProfile: LabelStockProfile;
  /** As last loaded or saved. */
  readonly savedStock: LabelStockProfile;
  readonly savingStock: boolean;
}

export type PrintersStore = Store<PrintersState>;

export const INITIAL_PRINTERS_STATE: PrintersState = {
  loading: true,
  filled: false,
  loadError: null,
  saving: false,
  businessType: null,
  checking: null,
  checks: {},
  pickerVisible: false,
  pickerTarget: 'receipt',
  usbDevices: [],
  bluetoothDevices: [],
  discovering: false,
  queue: summarizePrintQueue([]),
  retrying: false,
  roledPrinters: [],
  receipt: INITIAL_RECEIPT_FIELDS,
  savedReceipt: INITIAL_RECEIPT_FIELDS,
  builtInAvailable: null,
  testingReceipt: false,
  testingDrawer: false,
  label: INITIAL_LABEL_FIELDS,
  savedCloudKey: null,
  labelSize: '',
  stockProfile: DEFAULT_LABEL_STOCK_PROFILE,
  savedStock: DEFAULT_LABEL_STOCK_PROFILE,
  savingStock: false,
};

export const isReceiptSaved = ({ receipt, savedReceipt }: PrintersState): boolean =>
  storedFormOf(receipt) === storedFormOf(savedReceipt);

type BusyFlag = 'saving' | 'discovering' | 'retrying' | 'testingReceipt' | 'testingDrawer' | 'savingStock';
type OnFailure = (error: unknown) => void;

export const NOT_SAVED = 'Could not save printer settings';

export function tellFailure(title: string): OnFailure {
  return (error) => void tell(title, errorMessage(error, String(error)));
}

export async function whileBusy(
  store: PrintersStore,
  flag: BusyFlag,
  onFailure: OnFailure,
  work: () => Promise<void>,
): Promise<void> {
  store.setState({ [flag]: true });
  await work().catch(onFailure);
  store.setState({ [flag]: false });
}
