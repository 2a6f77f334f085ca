import { isRecord, trimmedText } from '@brivel/core/values';

/** Failures of the regulator or of the store's records, never of the customer's right to buy. */
const GAP_ALLOWING_CODES = new Set([
  'SEED_TO_SALE_PROVIDER_UNAVAILABLE',
  'PROVIDER_UNAVAILABLE',
  'INVENTORY_NOT_FOUND',
  'INVENTORY_MISMATCH',
  'INVENTORY_ROOM_MISMATCH',
  'METADATA_REFRESH_REQUIRED',
  'MISSING_COMPLIANCE_METADATA',
  'INTERNAL_CONFIGURATION_ERROR',
  'INTERNAL_AUTHORIZATION_ERROR',
  'RLD_REPORTING_HOLD',
  'RLD_STORE_NOT_READY',
  'RLD_INVENTORY_MAPPING_REQUIRED',
  'RETAIL_DISPENSE_INVENTORY_FAILED',
  'RLD_TRANSPORT_ERROR',
]);

const MAX_CAUSE_DEPTH = 3;

function allowsGap(code: unknown): boolean {
  return GAP_ALLOWING_CODES.has(trimmedText(code).toUpperCase());
}

/** Whether a refused quote may become a gap sale: only when every one of its reasons allows that. */
export function cannabisGapFallbackCodesAllowed(codes: readonly (string | null | undefined)[]): boolean {
  return codes.length > 0 && codes.every(allowsGap);
}

/** Whether a failed request may become a gap sale. The outermost error that names a code decides. */
export function cannabisQuoteFailureAllowsGap(error: unknown): boolean {
  let failure = error;
  for (let depth = 0; depth <= MAX_CAUSE_DEPTH && isRecord(failure); depth += 1) {
    const body = isRecord(failure.responseJson) ? failure.responseJson : failure;
    const { code } = isRecord(body.data) ? body.data : body;
    if (typeof code === 'string') return allowsGap(code);
    failure = failure.cause;
  }
  return false;
}

export const cannabisDispenseFailureAllowsGap = cannabisQuoteFailureAllowsGap;
