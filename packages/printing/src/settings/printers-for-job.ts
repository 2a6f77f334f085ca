import { loadStoredPrinters, pickDefaultZebraLabelPrinter } from '../label-settings/stored-printers';
import type { StoredPrinter } from '../labels/label.types';
import { chooseTransport } from '../transports/transport-choice';
import { selectDrawerPrinters, selectPrintersForJob } from './printer-entries';
import type { PrinterEntry, PrintJobType, TcpPrinterConfig } from './printer.types';
import { loadRoledPrinters } from './roled-printers';
import { loadSinglePrinterSettings, singleToTransportConfig, type SinglePrinterSettings } from './single-printer';

/** A `sale_receipt` is a customer's; a `receipt` is any other text that prints as one. */
export type PrinterJob = PrintJobType | 'sale_receipt' | 'drawer';

export interface JobPrinters {
  /** Those of the printers with roles that take the job. Null where the single printer takes it. */
  readonly roled: readonly PrinterEntry[] | null;
  readonly single: SinglePrinterSettings;
}

export interface LabelPrinters {
  readonly printer: StoredPrinter | null;
  /** The receipt printer, when it is the one model that can stand in for a label printer. */
  readonly standIn: TcpPrinterConfig | null;
}

function takersOf(job: PrinterJob, list: readonly PrinterEntry[], single: SinglePrinterSettings) {
  // Once printers have roles, their drawer switches alone decide, even when all are off.
  if (job === 'drawer') return list.length > 0 ? selectDrawerPrinters(list) : null;
  const takers = selectPrintersForJob(list, job === 'sale_receipt' ? 'receipt' : job);
  if (takers.length === 0) return null;
  if (job !== 'sale_receipt') return takers;
  // The customer waits at the counter, for one receipt.
  const isSingleUsable = chooseTransport(single.rawProtocol, singleToTransportConfig(single)).target !== null;
  return isSingleUsable ? null : takers.slice(0, 1);
}

async function labelPrinters(): Promise<LabelPrinters> {
  const [printers, { tcp, receiptNetworkModel }] = await Promise.all([
    loadStoredPrinters(),
    loadSinglePrinterSettings(),
  ]);
  return {
    printer: pickDefaultZebraLabelPrinter(printers),
    standIn: receiptNetworkModel === 'mC-Print3' ? tcp : null,
  };
}

/** Which of the device's printers does what. `named` printers take the place of those with roles, also when none is named. */
export function printersForJob(job: 'label'): Promise<LabelPrinters>;
export function printersForJob(job: PrinterJob, named?: readonly PrinterEntry[]): Promise<JobPrinters>;
export async function printersForJob(
  job: PrinterJob | 'label',
  named?: readonly PrinterEntry[],
): Promise<LabelPrinters | JobPrinters> {
  if (job === 'label') return labelPrinters();
  const [list, single] = await Promise.all([named ?? loadRoledPrinters(), loadSinglePrinterSettings()]);
  return { roled: takersOf(job, list, single), single };
}
