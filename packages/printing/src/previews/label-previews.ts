// Previews go through the same builders as real labels, so that what they show is what a printer gets.
import { trimmedText } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';
import {
  buildRestaurantFoodPrepLabelContent,
  FOOD_PREP_DAY_CODES,
  formatFoodPrepDate,
  formatFoodPrepTime,
  resolveFoodPrepDayCode,
} from '../labels/jobs/food-prep';
import {
  buildCannabisLabelJob,
  buildPlainTextLabelJob,
  buildRestaurantFoodPrepLabelJob,
} from '../labels/jobs/label-jobs';
import type {
  CannabisLabelContent,
  DateValue,
  FoodPrepLabelContent,
  LabelStockProfile,
  StoredPrinter,
} from '../labels/label.types';
import { buildZplForPrinter } from '../labels/zpl-for-printer';
import { parseShelfLifeDays, type FoodPrepLabelSettings } from '../server-config/food-prep-settings';

export interface LabelPreviewInput {
  /** "plain", or a food-prep label. */
  readonly mode: string;
  readonly plainText?: string;
  readonly itemName?: string;
  readonly employeeName?: string;
  readonly preparedAt?: DateValue | null;
  readonly shelfLifeDays?: number | string;
  readonly settings: FoodPrepLabelSettings;
}

export interface CannabisPreviewInput {
  readonly name: string;
  /** The barcode label in place of the compliance label. */
  readonly barcode: boolean;
  readonly labelSize: string;
  readonly labelTextSize?: string;
  readonly productUrl?: string | null;
  readonly restaurantName?: string | null;
  readonly productCannabisModel: CannabisRecord;
  readonly stockProfile?: LabelStockProfile | null;
  readonly printer?: StoredPrinter | null;
}

/** Not the present time, so that a preview changes only with what is typed. */
const SAMPLE_PREPARED_AT = '2026-06-08T15:30:00.000Z';

const ASPECT_RATIOS = new Map([
  ['2x1', 2],
  ['2.25x4', 2.25 / 4],
  ['2.25 x 4', 2.25 / 4],
  ['2.5x4', 2.5 / 4],
]);

/** Width by height. No caller in the app. */
export const labelAspectRatio = (size: string): number => ASPECT_RATIOS.get(size) ?? 2 / 3;

export function sampleCannabisFields() {
  return {
    barcodeId: 'BC-2026-0001',
    thc: '21.4',
    thcA: '0.8',
    cbd: '0.2',
    cbdA: '0.1',
    weight: '3.5g',
    manufacturer: 'Brivel Cultivation',
    harvestDate: '2026-05-15',
    expirationDate: '2027-05-15',
  };
}

export function buildFoodPrepPreviewContent(input: Omit<LabelPreviewInput, 'mode'>): FoodPrepLabelContent {
  return buildRestaurantFoodPrepLabelContent({
    itemName: trimmedText(input.itemName) || 'Sample item',
    employeeName: trimmedText(input.employeeName) || 'Employee',
    preparedAt: input.preparedAt ?? new Date(SAMPLE_PREPARED_AT),
    shelfLifeDays: parseShelfLifeDays(input.shelfLifeDays),
    labelTextSize: input.settings.foodPrep.labelTextSize,
  });
}

export function formatFoodPrepPreview(content: FoodPrepLabelContent): string {
  return [
    'FOOD PREP LABEL',
    `Item: ${content.itemName}`,
    `Emp: ${content.employeeName}`,
    `Prepared Date: ${formatFoodPrepDate(content.preparedAt)}`,
    `Prepared Time: ${formatFoodPrepTime(content.preparedAt)}`,
    `Use By Date: ${formatFoodPrepDate(content.useByAt)}`,
    `Use By Time: ${formatFoodPrepTime(content.useByAt)}`,
    `Days: ${FOOD_PREP_DAY_CODES.join(' ')} (${resolveFoodPrepDayCode(content) ?? ''})`,
  ].join('\n');
}

/** Like the builders, this throws a sentence for the user when the content doesn't fit the label. */
export function buildLabelZplPreview(
  input: LabelPreviewInput,
  printer: StoredPrinter | null,
  stockProfile: LabelStockProfile | null,
): string {
  const { plain, foodPrep } = input.settings;
  const job =
    input.mode === 'plain'
      ? buildPlainTextLabelJob(trimmedText(input.plainText) || 'Sample label', plain.labelSize, plain.labelTextSize)
      : buildRestaurantFoodPrepLabelJob(buildFoodPrepPreviewContent(input), foodPrep.labelSize);
  return buildZplForPrinter({ ...job, stockProfile }, printer);
}

/** Throws as `buildLabelZplPreview` does. */
export function buildCannabisZplPreview(input: CannabisPreviewInput): string {
  const content: CannabisLabelContent = {
    businessType: 'cannabis',
    name: trimmedText(input.name) || 'Sample cannabis product',
    labelPrintType: input.barcode ? 'barcode' : undefined,
    labelTextSize: input.labelTextSize,
    productUrl: trimmedText(input.productUrl) || undefined,
    basicInfo: { restaurantName: input.restaurantName ?? 'Brivel Cannabis' },
    productCannabisModel: input.productCannabisModel,
  };
  const job = buildCannabisLabelJob(content, input.labelSize);
  return buildZplForPrinter({ ...job, stockProfile: input.stockProfile }, input.printer);
}
