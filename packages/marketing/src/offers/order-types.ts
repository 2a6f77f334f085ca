/**
 * Holds the labels of the order types that an offer may name; the keys, in this order, form the
 * exported list.
 */
const LABELS = new Map([
  ['DINE_IN', 'Dine-in'],
  ['PICKUP', 'Pickup'],
  ['TAKEOUT', 'Takeout'],
  ['TO_GO', 'To go'],
  ['DRIVE_THRU', 'Drive thru'],
  ['PHONE_PICKUP', 'Phone pickup'],
  ['DELIVERY', 'Delivery'],
  ['CURBSIDE', 'Curbside pickup'],
  ['ONLINE_PICKUP', 'Online pickup'],
  ['THIRD_PARTY_PICKUP', 'Third party pickup'],
  ['KIOSK_DRIVE_THRU', 'Kiosk drive thru'],
  ['RETAIL', 'Retail'],
  ['OTHER', 'Other'],
]);

/** The order types that an offer may be limited to. */
export const MARKETING_OFFER_ORDER_TYPES: readonly string[] = [...LABELS.keys()];

export function marketingOfferOrderTypeLabel(orderType: string): string {
  // A code without a label stays readable: "SELF_SERVE" becomes "self serve".
  return LABELS.get(orderType) ?? orderType.toLowerCase().replaceAll('_', ' ');
}
