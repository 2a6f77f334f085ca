import { errorMessage } from '@brivel/core/values';
import { device } from '@brivel/device';
import {
  buildCannabisZplPreview,
  buildFoodPrepPreviewContent,
  buildLabelZplPreview,
  DEFAULT_FOOD_PREP_LABEL_SETTINGS,
  DEFAULT_FOOD_PREP_SHELF_LIFE_DAYS,
  DEFAULT_LABEL_STOCK_PROFILE,
  exactFoodPrepItemMatch,
  formatFoodPrepPreview,
  formatLabelDate,
  sampleCannabisFields,
  type FoodPrepDefaults,
  type LabelSize,
  type LabelStockProfile,
  type LabelTextSize,
  type StoredPrinter,
} from '@brivel/printing';

export type CannabisFields = ReturnType<typeof sampleCannabisFields>;

/** `shelfLifeDays` is the tenant's default, and `itemDays` that of the item in the form. */
export interface DesignerState extends FoodPrepDefaults {
  readonly mode: 'plain' | 'foodPrep' | 'cannabis';
  readonly isLoading: boolean;
  readonly isBusy: boolean;
  readonly isSavingStock: boolean;
  /** Until then the form holds defaults, which must not be saved over the business's own settings. */
  readonly areSettingsRead: boolean;
  readonly error: string | null;
  readonly sellerName: string;
  readonly printer: StoredPrinter | null;
  readonly stockProfile: LabelStockProfile;
  /** As last loaded or saved. */
  readonly savedStock: LabelStockProfile;

  readonly plainText: string;
  readonly plainCopies: string;

  readonly itemName: string;
  readonly employeeName: string;
  readonly itemDays: number;
  readonly foodPrepCopies: string;

  readonly productName: string;
  readonly cannabisLabelSize: LabelSize;
  readonly cannabisTextSize: LabelTextSize;
  readonly cannabisKind: 'compliance' | 'barcode';
  readonly cannabisFields: CannabisFields;
}

export const INITIAL_DESIGNER: DesignerState = {
  mode: 'plain',
  isLoading: true,
  isBusy: false,
  isSavingStock: false,
  areSettingsRead: false,
  error: null,
  sellerName: 'Brivel',
  printer: null,
  stockProfile: DEFAULT_LABEL_STOCK_PROFILE,
  savedStock: DEFAULT_LABEL_STOCK_PROFILE,
  shelfLifeRow: null,
  labelSettingsRow: null,
  shelfLifeDays: DEFAULT_FOOD_PREP_SHELF_LIFE_DAYS,
  labelSettings: DEFAULT_FOOD_PREP_LABEL_SETTINGS,
  itemDefaults: [],
  plainText: 'Sample label',
  plainCopies: '1',
  itemName: 'House sauce',
  employeeName: 'Alex',
  itemDays: DEFAULT_FOOD_PREP_SHELF_LIFE_DAYS,
  foodPrepCopies: '1',
  productName: 'Blue Dream 3.5g',
  cannabisLabelSize: '2x3',
  cannabisTextSize: 'normal',
  cannabisKind: 'compliance',
  cannabisFields: sampleCannabisFields(),
};

export const matchedItem = ({ itemDefaults, itemName }: DesignerState) =>
  exactFoodPrepItemMatch(itemDefaults, itemName);

function textLabelOf({ mode, plainText, itemName, employeeName, itemDays, labelSettings }: DesignerState) {
  return {
    mode,
    plainText,
    itemName,
    employeeName,
    // Somebody may well stick the test label on the food.
    preparedAt: device.clock.now(),
    shelfLifeDays: itemDays,
    settings: labelSettings,
  };
}

export const foodPrepContent = (state: DesignerState) => buildFoodPrepPreviewContent(textLabelOf(state));

export function textPreview(state: DesignerState): string {
  if (state.mode === 'plain') return state.plainText || 'Sample label';
  if (state.mode === 'foodPrep') return formatFoodPrepPreview(foodPrepContent(state));
  const { barcodeId, thc, cbd, weight, manufacturer, harvestDate, expirationDate } = state.cannabisFields;
  return [
    state.productName,
    `Barcode: ${barcodeId}`,
    `THC: ${thc}  CBD: ${cbd}`,
    `Weight: ${weight}`,
    `Mfg: ${manufacturer}`,
    `Harvest: ${formatLabelDate(harvestDate)}`,
    `Expires: ${formatLabelDate(expirationDate)}`,
  ].join('\n');
}

function buildZpl(state: DesignerState): string {
  const { printer, stockProfile } = state;
  if (state.mode !== 'cannabis') return buildLabelZplPreview(textLabelOf(state), printer, stockProfile);
  return buildCannabisZplPreview({
    name: state.productName,
    labelSize: state.cannabisLabelSize,
    labelTextSize: state.cannabisTextSize,
    barcode: state.cannabisKind === 'barcode',
    restaurantName: state.sellerName,
    productCannabisModel: state.cannabisFields,
    printer,
    stockProfile,
  });
}

/** What is being typed may well not fit the label. */
export function zplPreview(state: DesignerState): { readonly zpl: string; readonly refusal: string | null } {
  try {
    return { zpl: buildZpl(state), refusal: null };
  } catch (error) {
    return { zpl: '', refusal: errorMessage(error, 'The label could not be rendered.') };
  }
}
