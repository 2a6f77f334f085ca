import type { EmailOfferResolution, MarketingOffer } from '@brivel/records';

/** Asks the service for a code, optionally for one of the offer's products. */
export type OfferResolver = (code: string, storeId: number, productId?: number) => Promise<EmailOfferResolution>;

/** Asks the service again just before an offer changes the ticket. `isCurrent` is asked once the answer is in. */
export async function revalidateMarketingOffer(
  offer: MarketingOffer,
  storeId: number | null | undefined,
  resolve: OfferResolver,
  isCurrent: () => boolean,
): Promise<EmailOfferResolution> {
  if (!storeId) throw new Error('Select a store before redeeming this email offer.');
  const hasChoice = Boolean(offer.terms?.productChoices?.length) || (offer.eligibleProductIds?.length ?? 0) > 1;
  const fresh = await (hasChoice ? resolve(offer.code, storeId, offer.productId) : resolve(offer.code, storeId));
  if (!isCurrent()) throw new Error('The ticket customer, store, or offer changed. Review the email offer again.');

  const isSame =
    fresh.offer.code === offer.code &&
    fresh.offer.customerId === offer.customerId &&
    fresh.offer.productId === offer.productId &&
    fresh.customer.id === offer.customerId;
  if (!isSame) throw new Error('This email offer changed. Review it again.');
  return fresh;
}
