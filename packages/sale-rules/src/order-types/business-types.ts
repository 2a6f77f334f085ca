/**
 * Answers yes-or-no questions about a store's business type and an order type's label, and picks
 * default wording from the answers. Business types are compared without regard to case but are not
 * trimmed, so "Cannabis" matches and " cannabis" does not. A missing type counts as a restaurant,
 * while an unlisted one such as "bar" is none of the three kinds.
 */
type BusinessType = string | null | undefined;

export function isCannabisBusiness(businessType: BusinessType): boolean {
  return businessType?.toLowerCase() === 'cannabis';
}

export function isRetailBusiness(businessType: BusinessType): boolean {
  return businessType?.toLowerCase() === 'retail';
}

/** A business that names no type is a restaurant. */
export function isRestaurantBusiness(businessType: BusinessType): boolean {
  return !businessType || businessType.toLowerCase() === 'restaurant';
}

export function restrictsToSingleRetailNamedOrderType(businessType: BusinessType): boolean {
  return isCannabisBusiness(businessType) || isRetailBusiness(businessType);
}

export function requiresCannabisDeliveryManifest(businessType: BusinessType, orderTypeLabel?: string | null): boolean {
  // The word may stand anywhere in the label, so "Curbside Delivery" counts here, though
  // `isDeliveryOrderTypeLabel` accepts only the word itself.
  return isCannabisBusiness(businessType) && (orderTypeLabel ?? '').toLowerCase().includes('delivery');
}

export function isDeliveryOrderTypeLabel(label: string | null | undefined): boolean {
  return label?.trim().toUpperCase() === 'DELIVERY';
}

/** No caller in the app. */
export function getDefaultOrderTypeName(businessType: BusinessType): string {
  return restrictsToSingleRetailNamedOrderType(businessType) ? 'Retail' : 'Dine In';
}

/** No caller in the app. */
export function getPhonePickupLabel(businessType: BusinessType): string {
  return isCannabisBusiness(businessType) ? 'Pickup' : 'Phone Pickup';
}

/** No caller in the app. */
export function getDeliveryLabel(_businessType?: BusinessType): string {
  return 'Delivery';
}
