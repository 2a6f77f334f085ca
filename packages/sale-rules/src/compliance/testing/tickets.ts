import type { CannabisTicketContext, CartLineItem, GuestOtherInfo } from '@brivel/records';

export const NOW = Date.parse('2026-06-15T18:00:00Z');

/** An eighth of flower: 3.5 g a unit, $10 for adult use and $8 for patients. */
export function eighth(changes: Partial<CartLineItem> = {}): CartLineItem {
  return {
    lineId: 'L',
    productId: 7,
    categoryId: 1,
    name: 'Gelato',
    quantity: 2,
    lineType: 'product',
    unitPrice: 10,
    basePrice: 10,
    adultUseUnitPrice: 10,
    medicalUnitPrice: 8,
    productCannabisModel: { type: 'Flower', barcodeId: 'B7', cannabisQuantity: 3.5, uom: 'g' },
    ...changes,
  };
}

/** A medical ticket of a verified patient of 36 with 100 units left. */
export function patientTicket(cart: CartLineItem[], info: GuestOtherInfo = {}): CannabisTicketContext {
  const userOtherInfoModel = {
    mmjStateIDNumber: 'M1',
    mmjStateIDExpDate: NOW + 1000,
    medicalCardValidationStatus: 'valid',
    medicalCardValidationProvider: 'rld',
    medicalBalanceAuthoritative: true,
    medicalUnitsRemaining: 100,
    ...info,
  };
  const rawGuest = { id: 5, dateOfBirth: 631195200000, dateOfBirthUnit: 'MILLIS', userOtherInfoModel };
  return {
    cart,
    cannabisSaleMode: 'MEDICAL',
    selectedGuest: { id: 5, displayName: 'Ana', loyaltyPoints: null, rawGuest },
  };
}
