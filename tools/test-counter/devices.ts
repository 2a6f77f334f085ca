import type { CounterCardReader } from './card-reader';
import type { LabelPrinter, PaperPrinter } from './printers';
import type { CounterScale } from './scale';

export interface CounterDevices {
  readonly receiptPrinter: PaperPrinter;
  readonly kitchenPrinter: PaperPrinter;
  readonly labelPrinter: LabelPrinter;
  readonly scale: CounterScale;
  readonly cardReader: CounterCardReader;
}
