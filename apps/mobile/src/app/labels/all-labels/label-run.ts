import { withRldCannabisAliases } from '@brivel/cannabis';
import { trimmedText } from '@brivel/core/values';
import {
  buildCartLabelJobs,
  groupCartLabelLines,
  type CartLabelJob,
  type CartLabelLine,
  type CartLabelMode,
} from '@brivel/printing';
import type { CannabisRecord } from '@brivel/records';
import {
  bagWeightOf,
  factsOf,
  isPositiveWeight,
  type LabelChoices,
  type ProductFacts,
} from '../sheet-parts/label-choices';

export interface RunChoices extends LabelChoices {
  readonly lines: readonly CartLabelLine[];
  readonly grouping: CartLabelMode;
  /** By the position of the label in the run. */
  readonly overrides: Readonly<Record<number, ProductFacts>>;
}

/** One distinct label of the run. */
export interface PlannedLabel {
  /** Without the quantity that the job's name may carry. */
  readonly productName: string;
  readonly job: CartLabelJob & { readonly productCannabisModel?: CannabisRecord | null };
  /** Only with a cannabis record. */
  readonly settings?: ProductFacts & Pick<LabelChoices, 'labelPrintType' | 'labelTextSize'>;
}

const bagWeight = ({ productCannabisModel, qty }: CartLabelLine) => bagWeightOf(productCannabisModel, qty);

export function planLabels(choices: RunChoices): PlannedLabel[] {
  const { lines, grouping, overrides, labelPrintType, labelTextSize } = choices;
  // What was weighed is one bag, whatever it weighs. Without its product's id it is merged with no other.
  const items = lines.map((line) => (bagWeight(line) ? { ...line, productId: null } : line));
  return groupCartLabelLines(items).flatMap((line, at) => {
    const record = line.productCannabisModel;
    const weight = bagWeight(line);
    const known = factsOf(record);
    const facts = overrides[at] ?? { ...known, weight: weight || known.weight };
    const item = weight && grouping === 'individual' ? { ...line, qty: 1 } : line;
    return buildCartLabelJobs([item], grouping).map((job) => ({
      productName: line.name,
      job: { ...job, productCannabisModel: record },
      settings: record ? { labelPrintType, labelTextSize, ...facts } : undefined,
    }));
  });
}

export const totalOf = (labels: readonly PlannedLabel[]): number =>
  labels.reduce((sum, { job }) => sum + job.quantity, 0);

export function assertPrintable({ productName, job, settings }: PlannedLabel): void {
  if (!settings) return;
  if (!trimmedText(withRldCannabisAliases(job.productCannabisModel)?.barcodeId)) {
    throw new Error(`${productName}: missing RLD/manufacturer barcode.`);
  }
  if (!isPositiveWeight(settings.weight)) throw new Error(`${productName}: enter a positive weight in grams.`);
  if (!settings.manufacturer.trim()) throw new Error(`${productName}: enter a manufacturer.`);
}
