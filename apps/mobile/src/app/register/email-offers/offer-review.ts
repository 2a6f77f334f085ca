import {
  marketingOfferLineEligible,
  marketingOfferPriceAdvisories,
  nativeEmailOfferDineInOnly,
  nativeEmailOfferGroupMembers,
  nativeOfferLine,
} from '@brivel/marketing';
import type { CartLineItem, EmailOfferResolution } from '@brivel/records';

function membersOf(resolution: EmailOfferResolution): EmailOfferResolution[] {
  try {
    return nativeEmailOfferGroupMembers(resolution);
  } catch {
    // The sheet has one sentence for a group that doesn't add up, whatever is wrong with it.
    return [];
  }
}

/** What the review sheet has to know of an offer and the ticket. */
export function reviewOffer(resolution: EmailOfferResolution, cart: readonly CartLineItem[]) {
  const { offer } = resolution;
  const members = membersOf(resolution);
  const isGroup = members.length > 1;
  const isSingle = members.length === 1;
  const choices = resolution.productChoices ?? [];
  const hasGifts = choices.length > 1;
  const mayTake = (line: CartLineItem) =>
    marketingOfferLineEligible(nativeOfferLine(line), offer) && (!hasGifts || line.productId === offer.productId);

  return {
    members,
    isGroup,
    groupError:
      members.length === 0 ? 'The linked specials could not be verified. Close this view and scan again.' : null,
    isOnTicket: isGroup && cart.some((line) => members.some((member) => member.offer.code === line.marketingOfferCode)),
    dineInOnly: nativeEmailOfferDineInOnly(members),
    advisories: marketingOfferPriceAdvisories(resolution),
    gifts: isSingle && hasGifts ? choices : [],
    eligibleLines: isSingle ? cart.filter(mayTake) : [],
  };
}
