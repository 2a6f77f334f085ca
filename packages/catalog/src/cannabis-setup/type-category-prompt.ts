import { asRecord, trimmedText } from '@brivel/core/values';

const isAboveZero = (id: unknown): id is number => typeof id === 'number' && id > 0;

/** Names the one offer, for a store and a menu, to sort regulator items into categories. Null while none is due. */
export function rldTypeCategoryAutoPromptKey(
  businessType: string | null | undefined,
  status: string | null | undefined,
  storeId: unknown,
  menuId: unknown,
): string | null {
  if (trimmedText(businessType).toLowerCase() !== 'cannabis' || status !== 'ready') return null;
  return isAboveZero(storeId) && isAboveZero(menuId) ? `${storeId}:${menuId}` : null;
}

export function shouldPromptForRldTypeCategories(status: unknown): boolean {
  return asRecord(status).promptEligible === true;
}
