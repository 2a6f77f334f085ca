import { rldProductName } from '@brivel/cannabis';
import { authStore, getActiveCashierSession } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';
import { getCachedCannabisReceiptLicense } from '@brivel/regulator';
import { countedAddonName } from '@brivel/sale-rules';
import { completeCannabisLabelRecord } from '../labels/jobs/cannabis-defaults';
import { buildCannabisLabelJob, buildRestaurantLabelJob } from '../labels/jobs/label-jobs';
import type {
  CannabisLabelContent,
  CannabisLabelPrintSettings,
  LabelStockProfile,
  RestaurantLabelContent,
  StoredPrinter,
} from '../labels/label.types';
import { applyTenantCannabisLabelDefaults } from '../labels/stock/tenant-rules';
import { buildZplForPrinter } from '../labels/zpl-for-printer';

/** What a label reads of a ticket's line. */
export interface LabelCartLine {
  readonly name: string;
  /** Copies. */
  readonly quantity?: number;
  readonly variants?: readonly { readonly name: string }[];
  readonly addons?: readonly { readonly name: string; readonly quantity?: number | null }[];
  readonly productCannabisModel?: CannabisRecord | null;
  /** Where older lines have the record. */
  readonly productCannabis?: CannabisRecord | null;
}

export function restaurantContentOf({ name, variants = [], addons = [] }: LabelCartLine): RestaurantLabelContent {
  return {
    businessType: 'restaurant',
    productModel: { name },
    cartDetailsVariantModelList: variants.map((variant) => ({ childVariantModel: { variantName: variant.name } })),
    cartDetailsAddOnModelList: addons.map((addon) => ({ addOnModel: { addOnName: countedAddonName(addon) } })),
  };
}

/** Null for a line that gets the restaurant label. */
export function cannabisContentOf(
  line: LabelCartLine,
  businessType: string | null | undefined,
  restaurantName: string | null | undefined,
  settings: CannabisLabelPrintSettings | null | undefined,
): CannabisLabelContent | null {
  const record = line.productCannabisModel ?? line.productCannabis;
  if (!record || trimmedText(businessType).toLowerCase() !== 'cannabis') return null;
  const { cannabis } = completeCannabisLabelRecord(record, settings);
  return {
    businessType: 'cannabis',
    name: rldProductName(cannabis, line.name),
    labelPrintType: settings?.labelPrintType,
    labelTextSize: settings?.labelTextSize,
    productCannabisModel: cannabis,
    basicInfo: { restaurantName },
  };
}

/** For previews: what prints where no template is active, in one copy and with the licence number as far as it is known. */
export function buildCartLineLabelZpl(
  line: LabelCartLine,
  businessType: string | null | undefined,
  restaurantName: string | null | undefined,
  labelSize: string,
  printer?: StoredPrinter | null,
  stockProfile?: LabelStockProfile | null,
  settings?: CannabisLabelPrintSettings | null,
): string {
  const cannabis = cannabisContentOf(line, businessType, restaurantName, settings);
  const licenseNumber = getCachedCannabisReceiptLicense(authStore.getState().storeId);
  const job = cannabis
    ? buildCannabisLabelJob({ ...cannabis, basicInfo: { ...cannabis.basicInfo, licenseNumber } }, labelSize)
    : buildRestaurantLabelJob(restaurantContentOf(line), labelSize);
  const { tenantName } = getActiveCashierSession();
  return buildZplForPrinter(applyTenantCannabisLabelDefaults({ ...job, stockProfile }, tenantName), printer);
}
