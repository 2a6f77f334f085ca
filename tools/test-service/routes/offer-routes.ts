import { route } from '@brivel/demo';
import type { MarketingOffer } from '@brivel/records';
import type { StaffRequest, StaffRoute } from '../demo-bridge';

const isOpen = ({ expiresAt, remainingUses }: MarketingOffer) => expiresAt > Date.now() && remainingUses !== 0;

function resolutionOf({ state }: StaffRequest, offer: MarketingOffer) {
  const guest = state.guests.find(({ id }) => id === offer.customerId);
  const product = state.products.find(({ id }) => id === offer.productId);
  if (!guest || !product) throw new Error('This offer is not available at this store.');
  const { id, firstName, lastName, emailId, mobileNumber } = guest;
  return { offer, customer: { id, firstName, lastName, emailId, mobileNumber }, product };
}

function resolve(request: StaffRequest) {
  const open = request.business.offers.filter(isOpen);
  const offer = open.find(({ code }) => code === request.body.code);
  if (!offer) throw new Error('This offer is unknown, expired or used up.');
  const group = offer.terms?.redemptionGroup;
  const linked = open.filter(
    (other) => other.customerId === offer.customerId && other.terms?.redemptionGroup === group,
  );
  return {
    ...resolutionOf(request, offer),
    ...(group && { relatedOffers: linked.map((member) => resolutionOf(request, member)) }),
  };
}

/** The demo has no personal offers. */
export const offerRoutes: readonly StaffRoute[] = [
  route('POST', 'marketing/offers/resolve', resolve),
  route('GET', 'marketing/offers/guest/{n}', ({ business }, guestId) =>
    business.offers.filter((offer) => offer.customerId === Number(guestId) && isOpen(offer)),
  ),
];
