import { errorText } from '@brivel/core/values';

const MAPPING_FAILURE =
  /cannot be mapped to a purchase-limit bucket|RLD could not map this product|map this RLD product type to a compliance category/i;

const MAPPING_ADVICE =
  'RLD could not map this product to a purchase-limit bucket. Use Connect RLD product type to review the RLD product type mapping and package quantity, then try again.';
const SETUP_FAILED = 'RLD setup could not be completed. Check your connection and try again.';

/** Whether the service could not tell which purchase limit the regulator's product type counts against. */
export function isRldTypeMappingError(error: unknown): boolean {
  return MAPPING_FAILURE.test(errorText(error));
}

/** What the cashier reads after a failed setup. Never empty. */
export function rldCartSetupError(error: unknown): string {
  return isRldTypeMappingError(error) ? MAPPING_ADVICE : errorText(error) || SETUP_FAILED;
}
