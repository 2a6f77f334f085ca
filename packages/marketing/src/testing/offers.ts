import type { CartLineItem, EmailOfferResolution, MarketingOffer, MarketingOfferTerms } from '@brivel/records';
import type { GroupTicket } from '../register/offer-group';

/** Offer "A": product 1 at 5.00 for guest 9. */
export function offerWith(terms: MarketingOfferTerms = {}, fields: Partial<MarketingOffer> = {}): MarketingOffer {
  const product = { productId: 1, productName: 'Pizza', price: 5 };
  return { code: 'A', customerId: 9, expiresAt: 0, remainingUses: 1, ...product, terms, ...fields };
}

export function resolved(offer: MarketingOffer, fields: Partial<EmailOfferResolution> = {}): EmailOfferResolution {
  const customer = { id: offer.customerId, firstName: 'Ana', lastName: 'Ruiz', emailId: 'ana@example.test' };
  return { offer, customer, product: { id: offer.productId }, ...fields };
}

/** Line "a": one unit of product 1 at 10.00. */
export function lineWith(fields: Partial<CartLineItem> = {}): CartLineItem {
  const product = { productId: 1, categoryId: 1, name: 'Pizza', unitPrice: 10, basePrice: 10 };
  return { lineId: 'a', lineType: 'product', quantity: 1, ...product, ...fields };
}

export function ticketOf(cart: CartLineItem[], guestId?: number): GroupTicket {
  return {
    cart,
    selectedGuest: guestId ? { id: guestId, displayName: 'Guest', loyaltyPoints: null } : null,
    selectedOrderTypeId: 1,
    selectedTableId: null,
    serviceMode: 'dine_in',
    latestOrderId: null,
    checkoutStatus: 'idle',
  };
}
