import { isPositiveId, statedNumber, trimmedText, withoutAbsent, type UnknownRecord } from '@brivel/core/values';
import { auditReason } from './audit-reason';
import { productPriceTierId } from './product-editor';
import { withCannabisFields } from './product-update-payload';

/** Not used in the app. */
export const CANNABIS_BULK_EDITABLE_FIELDS = [
  'manufacturer',
  'strain',
  'cannabisQuantity',
  'uom',
  'type',
  'thc',
  'thcA',
  'cbd',
  'cbdA',
  'lotNumber',
  'harvestDate',
  'expirationDate',
  'weight',
  'defaultLabelWeight',
  'medicalOnly',
] as const;

const TEXT_FIELDS = ['manufacturer', 'strain', 'uom', 'type', 'lotNumber', 'defaultLabelWeight'] as const;
const NUMBER_FIELDS = ['cannabisQuantity', 'thc', 'thcA', 'cbd', 'cbdA', 'weight'] as const;
const DATE_FIELDS = ['harvestDate', 'expirationDate'] as const;

/** A number, or the text of a form field that holds one. */
type Amount = number | string;

/** The fields of a product's cannabis record that a bulk edit sets; null clears one. A date is milliseconds or a text. */
export type BulkCannabisCompliancePatch = Partial<
  Record<(typeof TEXT_FIELDS)[number], string | null> &
    Record<(typeof NUMBER_FIELDS)[number], Amount | null> &
    Record<(typeof DATE_FIELDS)[number], number | string | null> & { medicalOnly: boolean | null }
>;

export interface CannabisQuantityUpdateRequest {
  /** The amount of cannabis in each package. */
  readonly cannabisQuantity?: Amount;
  readonly availableQuantity?: Amount;
  readonly reason: string;
  readonly requestKey: string;
}

export interface BulkUpdateCannabisProductsRequest {
  readonly productIds: readonly number[];
  readonly storeId: number | null;
  readonly basePrice?: Amount | null;
  readonly medicalPrice?: Amount | null;
  readonly compliance?: BulkCannabisCompliancePatch | null;
  readonly availableQuantity?: Amount;
  /** Null removes the strain tag. */
  readonly strainTagId?: number | null;
  readonly reason: string;
  readonly requestKey: string;
}

export function normalizeCannabisQuantityUpdateRequest(
  request: CannabisQuantityUpdateRequest,
): CannabisQuantityUpdateRequest | null {
  const cannabisQuantity = numberIfPresent(request.cannabisQuantity);
  const availableQuantity = numberIfPresent(request.availableQuantity);
  const reason = auditReason(request.reason);
  const requestKey = trimmedText(request.requestKey);
  if (reason === null || !requestKey) return null;
  if (cannabisQuantity === undefined && availableQuantity === undefined) return null;
  if (cannabisQuantity === 0 || [cannabisQuantity, availableQuantity].some(isUnusableAmount)) return null;
  return withoutAbsent({ cannabisQuantity, availableQuantity, reason, requestKey });
}

export function normalizeBulkUpdateCannabisProductsRequest(
  request: BulkUpdateCannabisProductsRequest,
): BulkUpdateCannabisProductsRequest | null {
  const productIds = [...new Set(request.productIds.filter(isPositiveId))];
  const basePrice = numberIfPresent(request.basePrice);
  const medicalPrice = request.medicalPrice === null ? null : numberIfPresent(request.medicalPrice);
  const availableQuantity = numberIfPresent(request.availableQuantity);
  const compliance = normalizeCompliancePatch(request.compliance ?? {});
  const reason = auditReason(request.reason);
  const requestKey = trimmedText(request.requestKey);
  const { strainTagId } = request;

  if (productIds.length === 0 || compliance === null || reason === null || !requestKey) return null;
  if ([basePrice, medicalPrice, availableQuantity].some(isUnusableAmount)) return null;
  if (strainTagId != null && !isPositiveId(strainTagId)) return null;
  const changes = [basePrice, medicalPrice, availableQuantity, strainTagId, ...Object.values(compliance)];
  if (changes.every((change) => change === undefined)) return null;

  return withoutAbsent({
    ...request,
    productIds,
    basePrice,
    medicalPrice,
    availableQuantity,
    compliance,
    reason,
    requestKey,
  });
}

/** The whole product as the service returned it, with the request's prices and cannabis fields written over it. */
export function buildBulkCannabisProductUpdatePayload(
  product: Readonly<UnknownRecord>,
  {
    basePrice,
    medicalPrice,
    compliance,
  }: Pick<BulkUpdateCannabisProductsRequest, 'basePrice' | 'medicalPrice' | 'compliance'>,
): UnknownRecord {
  const payload = { ...product };
  if (basePrice !== undefined) {
    payload.basePrice = basePrice;
    if (productPriceTierId(product) !== null) payload.priceTierUpdate = false;
  }
  if (medicalPrice !== undefined) payload.medicalPrice = medicalPrice;
  return compliance && Object.keys(compliance).length > 0 ? withCannabisFields(payload, compliance) : payload;
}

/** The known fields in their stored form, or null when any one of them can't be stored. */
function normalizeCompliancePatch(given: BulkCannabisCompliancePatch): BulkCannabisCompliancePatch | null {
  const patch: BulkCannabisCompliancePatch = {};
  for (const field of TEXT_FIELDS) {
    const text = given[field];
    patch[field] = text == null ? text : trimmedText(text);
  }
  for (const field of NUMBER_FIELDS) {
    const amount = given[field] === null ? null : numberIfPresent(given[field]);
    if (isUnusableAmount(amount)) return null;
    patch[field] = amount;
  }
  if (patch.cannabisQuantity === 0) return null;
  for (const field of DATE_FIELDS) {
    const date = given[field];
    if (typeof date === 'string' ? !date.trim() : isUnusableAmount(date)) return null;
    patch[field] = typeof date === 'string' ? date.trim() : date;
  }
  const { medicalOnly } = given;
  if (medicalOnly != null && typeof medicalOnly !== 'boolean') return null;
  return withoutAbsent({ ...patch, medicalOnly });
}

/** A blank field states no amount: read as 0 it would give the product away, or empty its stock. */
function numberIfPresent(value: Amount | null | undefined): number | undefined {
  if (value === undefined) return undefined;
  return value === null ? 0 : (statedNumber(value) ?? NaN);
}

function isUnusableAmount(amount: number | null | undefined): boolean {
  return amount != null && !(Number.isFinite(amount) && amount >= 0);
}
