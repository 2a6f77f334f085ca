import { gramsPerUnit, withRldCannabisAliases } from '@brivel/cannabis';
import { numberOr, textOf } from '@brivel/core/values';
import { resolveCannabisLabelWeight, type LabelSize, type LabelStockProfile } from '@brivel/printing';
import type { CannabisRecord } from '@brivel/records';
import { toastMessage } from '@brivel/ui/messages';

export type PrintMode = 'quick' | 'configure';
export type LabelFormat = 'normal' | 'barcode';
export type TextSize = 'small' | 'normal' | 'large' | 'xlarge';
export type Orientation = NonNullable<LabelStockProfile['orientation']>;

/** What both sheets let the cashier choose. Only the size outlasts a sheet. */
export interface LabelChoices {
  readonly labelSize: LabelSize;
  readonly stockProfile: LabelStockProfile;
  readonly labelPrintType: LabelFormat;
  readonly labelTextSize: TextSize;
}

/** The two facts that a cannabis label can't do without, as typed. */
export interface ProductFacts {
  readonly weight: string;
  readonly manufacturer: string;
}

export const CHECKING_PRINTER = 'Checking label printer...';
export const NO_PRINTER = 'No label printer selected';

export function factsOf(record: CannabisRecord | null | undefined): ProductFacts {
  const aliased = withRldCannabisAliases(record);
  return { weight: resolveCannabisLabelWeight(aliased), manufacturer: textOf(aliased?.manufacturer) };
}

/** What the scale put into one bag. Empty for a product that is not sold by weight: its record states the package. */
export function bagWeightOf(record: CannabisRecord | null | undefined, quantity: number): string {
  const grams = gramsPerUnit(record?.rldSaleUnit);
  return grams === null ? '' : String(Number((quantity * grams).toFixed(3)));
}

export const isPositiveWeight = (weight: string): boolean => numberOr(weight, 0) > 0;

export const orientationOf = ({ stockProfile }: LabelChoices): Orientation => stockProfile.orientation ?? 'landscape';

/** The store's profile itself where it agrees: a template is approved for exactly that one. */
export const withOrientation = (stored: LabelStockProfile, orientation: Orientation): LabelStockProfile =>
  (stored.orientation ?? 'landscape') === orientation ? stored : { ...stored, orientation };

/** A compliance label doesn't fit the smallest stock in one piece. */
export const isStickerSet = ({ labelSize, labelPrintType }: LabelChoices): boolean =>
  labelSize === '2x1' && labelPrintType === 'normal';

export const countOfLabels = (count: number): string => `${count} ${count === 1 ? 'label' : 'labels'}`;

/** The sheet closes after a print, and the printer may stand in another room. */
export const confirmPrinted = (count: number): void =>
  toastMessage.successToast(`${countOfLabels(count)} sent to the printer.`);

export function describeLabel(choices: LabelChoices, isCannabis: boolean): string {
  const stock = `${choices.labelSize} inches · ${orientationOf(choices)}`;
  const format = choices.labelPrintType === 'barcode' ? 'Barcode' : 'Compliance';
  return isCannabis ? `${stock} · ${format} · ${choices.labelTextSize} text` : stock;
}
