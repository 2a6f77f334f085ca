/*
 * Builds the sale records that tests start from: a store, its payment methods, a cart line, a
 * ticket and a guest. Every builder returns a new object with plain defaults and spreads the
 * caller's fields last, so a test names just what it is about. The defaults fit each other: the
 * ticket picks order type 1 and payment method 1, both of which the store has. With the store's 8
 * % tax, the default ticket comes to 10.80.
 */
import type {
  BootstrapSnapshot,
  CartLineItem,
  GuestOtherInfo,
  GuestRecord,
  PaymentCapability,
  PosGuest,
  PricingPolicy,
  RestaurantPosTicket,
  StoreContext,
} from '@brivel/records';

/**
 * Shared by the store context and the snapshot around it, so both show the same policy by default.
 * Being one object, it must not be changed by a test.
 */
const CASH_PRICES: PricingPolicy = {
  displayMode: 'CASH_ONLY',
  showCardPrices: false,
  cardPriceStrategy: 'NONE',
  defaultCardSurchargeBps: null,
  disclaimer: '',
};

/** A method that can do nothing, unless the fields say otherwise. */
export function paymentCapability(
  id: number,
  label: string,
  fields: Partial<PaymentCapability> = {},
): PaymentCapability {
  // The merge is shallow and comes last: { supportsCash: true } switches on that one ability and
  // leaves the others off.
  return {
    id,
    label,
    rawLabel: label,
    active: true,
    supportsCash: false,
    supportsCardPresent: false,
    supportsManualCard: false,
    supportsTapToPay: false,
    ...fields,
  };
}

/** Store 3, a restaurant with 8 % tax, table 5 ("12"), order types 1 to 3, cash (1) and a card reader (2). */
export function storeSnapshot(fields: Partial<StoreContext> = {}): BootstrapSnapshot {
  // Overrides replace whole values. A test that passes orderTypes: [] gets a store without order
  // types, not the three below.
  const storeContext: StoreContext = {
    id: 3,
    name: 'Mesa Cafe',
    menuId: 7,
    businessType: 'restaurant',
    currencyCode: 'USD',
    taxRate: 0.08,
    taxIncluded: false,
    tables: [{ id: 5, label: '12', seats: 4, roomId: 0 }],
    orderTypes: [
      { id: 1, rawType: 'Dine In', label: 'Dine In', kind: 'DINE_IN', active: true },
      { id: 2, rawType: 'To Go', label: 'To Go', kind: 'TO_GO', active: true },
      { id: 3, rawType: 'Delivery', label: 'Delivery', kind: 'DELIVERY', active: true },
    ],
    paymentCapabilities: [
      paymentCapability(1, 'Cash', { supportsCash: true }),
      paymentCapability(2, 'Card Reader', { supportsCardPresent: true }),
    ],
    pricingPolicy: CASH_PRICES,
    ...fields,
  };
  // Name and business type are read back from the merged context, so storeSnapshot({ businessType:
  // 'cannabis' }) changes both levels at once.
  return {
    restaurantName: storeContext.name,
    businessType: storeContext.businessType,
    storeContext,
    categories: [{ id: 1, name: 'Mains', sequence: 1 }],
    initialProducts: [],
    stripeProcessingFeeEnabled: false,
    pricingPolicy: CASH_PRICES,
  };
}

/** One unit of product 1 at 10.00, unless the fields say otherwise. */
export function cartLine(fields: Partial<CartLineItem> = {}): CartLineItem {
  // Read before the merge so that basePrice follows an overridden price: unitPrice 3 gives
  // basePrice 3 as well, unless the test sets basePrice itself.
  const unitPrice = fields.unitPrice ?? 10;
  const product = { productId: 1, categoryId: 1, name: 'Taco', unitPrice, basePrice: unitPrice };
  return { lineId: 'a', lineType: 'product', quantity: 1, ...product, ...fields };
}

/** One such line, to dine in, without a tip. */
export function ticketWith(fields: Partial<RestaurantPosTicket> = {}): RestaurantPosTicket {
  // A cart passed in replaces the default line instead of adding to it.
  return {
    clientOrderKey: 'pos:test',
    serviceMode: 'dine_in',
    selectedTableId: null,
    selectedOrderTypeId: 1,
    activeCategoryId: 1,
    searchQuery: '',
    guestSearchQuery: '',
    pageIndex: 0,
    pageSize: 25,
    cart: [cartLine()],
    selectedGuest: null,
    loyaltyRedemption: null,
    checkoutFields: [],
    checkoutFieldValues: {},
    selectedTipPercent: 0,
    taxExempt: false,
    selectedPaymentCapabilityId: 1,
    checkoutStatus: 'idle',
    checkoutError: null,
    latestOrderId: null,
    latestPaymentIntentId: null,
    testMode: false,
    cannabisSaleMode: 'ADULT_USE',
    cannabisRoomType: 'retail',
    ...fields,
  };
}

/** Guest 9, to whom a dispensary may sell. */
export function adultGuest(otherInfo: GuestOtherInfo = {}, fields: Partial<GuestRecord> = {}): PosGuest {
  // Noon UTC keeps both dates on the same calendar day in any zone from UTC-12 to UTC+11. Details
  // for userOtherInfoModel belong in otherInfo, which is merged; the same key in fields would
  // replace the whole model.
  const rawGuest: GuestRecord = {
    id: 9,
    firstName: 'Ana',
    lastName: 'Ruiz',
    mobileNumber: '5755550100',
    dateOfBirth: Date.UTC(1990, 0, 15, 12),
    dateOfBirthUnit: 'MILLIS',
    licenceNumber: 'TEST-9',
    licenceExpiryDate: Date.UTC(2099, 0, 1, 12),
    userOtherInfoModel: { customerType: 'Recreational', street: '1 Elm St', city: 'Taos', state: 'NM', ...otherInfo },
    ...fields,
  };
  // The id follows an override in fields, while the display name is fixed.
  return { id: rawGuest.id, displayName: 'Ana Ruiz', loyaltyPoints: null, rawGuest };
}
