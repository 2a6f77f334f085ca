import { centsText } from '../money-text';
import { isInDoubt, type StripeOfflinePayment } from './card-record';
import { getStripeOfflineReconcileService } from './reconcile-services';

const nameOf = ({ amountCents, orderId }: StripeOfflinePayment) => `${centsText(amountCents)} for order #${orderId}`;
const namesOf = (cards: readonly StripeOfflinePayment[]) => cards.map(nameOf).join(', ');

/** What a sign-out would leave behind: only this account's cashiers can record their cards. */
export interface SignOutReview {
  /** Why it must wait, or null. */
  readonly blocker: string | null;
  /** What a person has to settle, since the service won't take it. */
  readonly warning: string | null;
}

/** Tries to record every approved card first. */
export async function reviewCardsBeforeSignOut(): Promise<SignOutReview> {
  const cards = await getStripeOfflineReconcileService().findLeftBehind();
  const isOpen = (card: StripeOfflinePayment) => card.status !== 'failed' || isInDoubt(card);
  const open = cards.filter(isOpen);
  const refused = cards.filter((card) => !isOpen(card));
  return {
    blocker:
      open.length > 0
        ? `A card payment is not on its order yet: ${namesOf(open)}. Go online with the cashier who took it at this register, or have an administrator confirm it on the order. Then sign out.`
        : null,
    warning:
      refused.length > 0
        ? `The service has refused a card payment that the customer has made: ${namesOf(refused)}. Settle it on the order, and do not charge the card again.`
        : null,
  };
}
