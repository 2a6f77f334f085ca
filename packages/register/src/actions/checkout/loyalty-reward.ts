import { calculateMobileTicketDraft, rewardFloorIssue } from '@brivel/payments';
import type { LoyaltyRedemption } from '@brivel/records';
import { isCannabisStore } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';

function rewardIssue({ snapshotRef, ticketRef }: RestaurantPosActionContext, reward: LoyaltyRedemption): string | null {
  const snapshot = snapshotRef.current;
  const ticket = ticketRef.current;
  if (ticket.cartDiscount?.totalIncludingTax != null) {
    return 'Remove the total including tax before applying another discount.';
  }
  return snapshot && isCannabisStore(snapshot)
    ? rewardFloorIssue(calculateMobileTicketDraft(snapshot, ticket), ticket.cart, reward.discountAmount)
    : null;
}

/** Null takes the ticket's reward off. */
export function applyLoyaltyReward(context: RestaurantPosActionContext, reward: LoyaltyRedemption | null): void {
  const issue = reward && rewardIssue(context, reward);
  if (issue) return context.setTicketError(issue);
  context.changeTicket({ loyaltyRedemption: reward });
  // Or the refusal of a larger reward would stand beside this one's success.
  context.showReady(
    reward ? `Reward "${reward.rewardName}" applied to this ticket.` : 'Loyalty reward removed from this ticket.',
  );
}
