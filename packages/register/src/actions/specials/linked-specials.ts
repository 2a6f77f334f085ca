import {
  assertNativeEmailOfferFulfillmentAvailable,
  marketingOfferProductForSelection,
  revalidateMarketingOffer,
  stageNativeEmailOfferGroupLine,
} from '@brivel/marketing';
import type { CartLineItem, EmailOfferGroup, TableId } from '@brivel/records';
import { getDisplayError } from '../../display-error';
import type { RestaurantPosActionContext } from '../action-context.types';
import { refuseInSheet } from '../cart-writes';
import { completeConfiguredEmailOffers } from './commit-specials';
import { isGroupCurrent, offerResolver, orderTypesOf } from './offer-context';
import { raisesMenuPrice, raisesPriceOf } from './raised-price';

const isFullyStaged = (group: EmailOfferGroup) => group.index === group.members.length;

/** Makes the group the open one, and shows the product that is to be configured next, if there is one. */
export function showGroup(context: RestaurantPosActionContext, group: EmailOfferGroup, message: string): void {
  const member = group.members[group.index];
  const record = member ? marketingOfferProductForSelection(member.product, member.offer) : null;
  context.emailOfferGroupRef.current = group;
  context.setProductDetail({ record, loading: false, editingLineId: null, emailOfferGroup: group });
  context.setMessage(message);
}

/** What the product sheet does while a group of specials is open. The ticket is untouched until all are ready. */
export function createLinkedSpecials(context: RestaurantPosActionContext) {
  const { emailOfferGroupRef, ticketRef } = context;

  async function stageLine(open: EmailOfferGroup, cart: CartLineItem[]): Promise<boolean> {
    // After a refused commit the sheet still shows the last special, whose options may have been corrected since.
    const step = isFullyStaged(open) ? context.productDetailRef.current?.emailOfferGroup : open;
    const member = step?.members[step.index];
    const isCurrent = () => isGroupCurrent(context, open);
    if (!step || !member || !isCurrent() || open.awaitingFulfillment || context.orderMutationInFlightRef.isTaken()) {
      throw new Error('The ticket, guest, store, or order type changed. Cancel and scan again.');
    }

    const resolve = offerResolver(step.orderTypeId, true);
    const fresh = await revalidateMarketingOffer(member.offer, step.storeId, resolve, isCurrent);
    const group = stageNativeEmailOfferGroupLine(step, cart, fresh);
    const added = group.stagedCart.find((line) => !step.stagedCart.includes(line));
    if (added && raisesMenuPrice(added, member.product, ticketRef.current.cannabisSaleMode)) throw raisesPriceOf(added);
    if (!isFullyStaged(group)) {
      showGroup(context, group, `Choose options for special ${group.index + 1} of ${group.members.length}.`);
      return false;
    }

    const eligible = assertNativeEmailOfferFulfillmentAvailable(group, ticketRef.current, orderTypesOf(context));
    const own = eligible.find(({ id }) => id === group.orderTypeId);
    if (own) {
      emailOfferGroupRef.current = group;
      return completeConfiguredEmailOffers(context, group, own.id, ticketRef.current.selectedTableId);
    }
    showGroup(
      context,
      { ...group, awaitingFulfillment: true },
      'All options are ready. Confirm an eligible order type to add the specials together.',
    );
    return false;
  }

  return {
    /** True only when this line was the last, and the ticket has the whole group now. */
    async stage(group: EmailOfferGroup, cart: CartLineItem[]): Promise<boolean> {
      if (group.committing) return false;
      try {
        return await stageLine(group, cart);
      } catch (error) {
        // Cancelled meanwhile, it concerns nobody.
        if (emailOfferGroupRef.current === group) refuseInSheet(context, getDisplayError(error));
        return false;
      }
    },

    async confirmOrderType(orderTypeId: number, tableId: TableId | null): Promise<boolean> {
      const group = emailOfferGroupRef.current;
      if (!group?.awaitingFulfillment || !isFullyStaged(group)) return false;
      return completeConfiguredEmailOffers(context, group, orderTypeId, tableId);
    },

    cancel(): void {
      emailOfferGroupRef.current = null;
      context.setProductDetail(null);
      context.setMessage('Linked specials canceled. The ticket was not changed.');
    },
  };
}
