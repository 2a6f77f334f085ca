import {
  assertNativeEmailOfferFulfillmentAvailable,
  marketingOfferPriceAdvisories,
  marketingOfferPriceAdvisoryText,
  nativeEmailOfferGroupMembers,
  startNativeEmailOfferGroup,
  validateNativeEmailOfferRedemption,
} from '@brivel/marketing';
import type { CartLineItem, EmailOfferResolution, OfferPriceAdvisory } from '@brivel/records';
import { getDisplayError } from '../../display-error';
import { storeIdOf } from '../../state/store-facts';
import { lostRewardNote } from '../../ticket';
import type { RestaurantPosActionContext } from '../action-context.types';
import type { RestaurantPosCartActions } from '../actions.types';
import { writeCart } from '../cart-writes';
import { showGroup } from './linked-specials';
import { completeOfferGuest, isCheckoutUnderWay, offerResolver, orderTypesOf } from './offer-context';
import { raisesPrice, raisesPriceOf } from './raised-price';

type Redeem = RestaurantPosCartActions['onRedeemMarketingOffer'];

const advisoryKey = ({ specialProductId, productId, specialPrice, offerPrice }: OfferPriceAdvisory) =>
  [specialProductId, productId, specialPrice, offerPrice].join(':');

/** The guest chose this offer knowing only of the cheaper specials that were shown with it. */
function assertNothingCheaper(previewed: EmailOfferResolution, fresh: EmailOfferResolution): void {
  const known = new Set(marketingOfferPriceAdvisories(previewed).map(advisoryKey));
  const unseen = marketingOfferPriceAdvisories(fresh).filter((advisory) => !known.has(advisoryKey(advisory)));
  if (unseen.length === 0) return;
  const texts = unseen.map(marketingOfferPriceAdvisoryText).join(' ');
  throw new Error(
    `A lower-priced special became available. ${texts} Close this view and scan the email again to review your options.`,
  );
}

function assertNotOnTicket(members: readonly EmailOfferResolution[], cart: readonly CartLineItem[]): void {
  const mayRepeat = members.length === 1 && members[0]?.offer.terms?.quantityEach;
  if (!mayRepeat && cart.some((line) => members.some(({ offer }) => offer.code === line.marketingOfferCode))) {
    throw new Error(
      'A linked special is already on this ticket. Edit or remove those offered items before scanning again.',
    );
  }
}

export function createOfferRedemption(context: RestaurantPosActionContext): Redeem {
  const { snapshotRef, ticketRef } = context;

  const redeem: Redeem = async (previewed, lineId, expectedCustomerId, isStillWanted = () => true) => {
    const storeId = storeIdOf(snapshotRef.current);
    const orderTypeId = ticketRef.current.selectedOrderTypeId;
    const assertNoCheckout = () => {
      if (isCheckoutUnderWay(context)) {
        throw new Error('Finish the current checkout before configuring this email special.');
      }
    };
    assertNoCheckout();
    if (!isStillWanted()) throw new Error('The email offer changed. Review it again.');

    const { resolution, update } = await validateNativeEmailOfferRedemption(
      () => ticketRef.current,
      previewed,
      lineId,
      expectedCustomerId,
      storeId,
      offerResolver(orderTypeId, !lineId),
      () =>
        storeIdOf(snapshotRef.current) === storeId &&
        ticketRef.current.selectedOrderTypeId === orderTypeId &&
        isStillWanted(),
    );
    assertNoCheckout();
    assertNothingCheaper(previewed, resolution);

    const ticket = ticketRef.current;
    const members = nativeEmailOfferGroupMembers(resolution);
    if (members.length === 1 && lineId) {
      const lineIn = (cart: readonly CartLineItem[]) => cart.find((line) => line.lineId === lineId);
      const [regular, offered] = [lineIn(ticket.cart), lineIn(update.cart)];
      if (regular && offered && raisesPrice(offered, regular)) throw raisesPriceOf(offered);
      if (!writeCart(context, update.cart, update)) return false;
      context.emailOfferGroupRef.current = null;
      const note = lostRewardNote(ticket, ticketRef.current);
      context.showReady(`Customer added · ${resolution.offer.productName} special applied.${note}`);
      void completeOfferGuest(context);
      return true;
    }

    assertNotOnTicket(members, ticket.cart);
    if (storeId === null) throw new Error('Linked offer configuration is unavailable.');
    const group = startNativeEmailOfferGroup(ticket, resolution, expectedCustomerId, storeId);
    assertNativeEmailOfferFulfillmentAvailable(group, ticket, orderTypesOf(context));
    showGroup(
      context,
      group,
      `Choose options for all ${members.length} linked specials. The ticket updates when every item is ready.`,
    );
    return true;
  };

  return (...offer) =>
    redeem(...offer).catch((error: unknown) => {
      context.setTicketError(getDisplayError(error));
      return false;
    });
}
