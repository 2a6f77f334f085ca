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

/** Several bags of one product have no one weight, and neither has a label for each item. */
function bagWeight({ lines, grouping }: RunChoices, { productId, qty, productCannabisModel }: CartLabelLine): string {
  const isOneBag = grouping === 'product' && lines.filter((line) => line.productId === productId).length === 1;
  return isOneBag ? bagWeightOf(productCannabisModel, qty) : '';
}

export function planLabels(choices: RunChoices): PlannedLabel[] {
  const { lines, grouping, overrides, labelPrintType, labelTextSize } = choices;
  return groupCartLabelLines(lines).flatMap((line, at) => {
    const record = line.productCannabisModel;
    const known = factsOf(record);
    const facts = overrides[at] ?? { ...known, weight: known.weight || bagWeight(choices, line) };
    return buildCartLabelJobs([line], grouping).map((job) => ({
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
