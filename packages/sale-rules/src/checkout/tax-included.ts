import { recordsIn, trimmedText } from '@brivel/core/values';

/** Whether a dispensary's prices hold their taxes, by its cannabis settings. */
export function readTaxIncludedPricing(settings: unknown): boolean {
  const setting = recordsIn(settings).find(({ name }) => name === 'taxIncluded');
  return ['1', 'true'].includes(trimmedText(setting?.value).toLowerCase());
}
