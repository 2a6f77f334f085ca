import { beginNativeRegisterOperation } from '@brivel/core';
import { consumePendingGuestForPos, consumePendingGuestUpdateForPos } from '@brivel/guests';
import type { CartLineItem, ProductBundle } from '@brivel/records';
import { applyAutomaticVolumePricing, keepPennyMinimums } from '@brivel/sale-rules';
import { totalsOf } from '../sale-terms/ticket-totals';
import { applyGuestProfileUpdateToTicket, lostRewardNote, patchForGuest } from '../ticket';
import type { Holdings } from './holdings';
import { isCannabisStore } from './store-facts';

/** Prices the cart by the store's volume deals after every change of either. A dispensary's lines keep their cents. */
export function keepLinePrices({ reactor, getState, changeTicket, totalStands }: Holdings): void {
  let priced: { readonly cart: CartLineItem[]; readonly deals: readonly ProductBundle[] } | null = null;
  // The customer pays the total that was shown, so deals that arrive meanwhile wait.
  const dealsInForce = () => (priced && totalStands() ? priced.deals : getState().packDeals);

  reactor.react(
    () => [getState().ticket.cart, dealsInForce()],
    (_, [unpriced, deals]) => {
      // Its own write. A second pass would change nothing, and on a long ticket cost as much as the first.
      if (priced?.cart === unpriced && priced.deals === deals) return;
      const dealt = applyAutomaticVolumePricing(unpriced, deals);
      const cart = isCannabisStore(getState().snapshot) ? keepPennyMinimums(dealt) : dealt;
      priced = { cart, deals };
      if (cart === unpriced) return;
      changeTicket({ cart });
    },
  );
}

/** The ticket's tip is a percentage, and $5 on the first dish are still $5 on five. */
export function keepCustomerTip({ reactor, getState, stampTicket }: Holdings): void {
  reactor.react(
    () => [getState().ticket.cart, getState().ticket.customerTip],
    (_, [, customerTip]) => {
      if (customerTip?.amount == null) return;
      const { subtotal } = totalsOf(getState().snapshot, getState().ticket);
      if (subtotal > 0) stampTicket({ selectedTipPercent: (customerTip.amount / subtotal) * 100 });
    },
  );
}

/** Takes what the guest screens left for the register. */
export function takeGuestHandOffs(register: Holdings): void {
  const { getState, ticketRef, snapshotRef } = register;

  function takeHandOff(): void {
    const guest = consumePendingGuestForPos();
    if (guest) {
      const before = ticketRef.current;
      const next = register.changeTicket(patchForGuest(before, guest));
      // The regulator's lock refuses another guest.
      if (next.checkoutStatus === 'error') return register.setTicketError(next.checkoutError);
      register.setGuestResults([]);
      // The last error may have asked for this guest.
      return register.showReady(`Guest attached to the ticket from guest details.${lostRewardNote(before, next)}`);
    }
    const edited = consumePendingGuestUpdateForPos();
    const ticket = edited && applyGuestProfileUpdateToTicket(ticketRef.current, snapshotRef.current, edited);
    if (!ticket) return;
    if (ticket.checkoutStatus === 'error') return register.setTicketError(ticket.checkoutError);
    const note = lostRewardNote(ticketRef.current, ticket);
    register.setState({ ticket, message: `Customer profile refreshed on this ticket.${note}` });
  }

  register.reactor.react(
    () => [getState().isFocused, getState().snapshot, getState().status],
    (_, [isFocused, snapshot, status]) => {
      if (isFocused && snapshot && status !== 'loading') takeHandOff();
    },
  );
}

/**
 * The inactivity lock waits while a card sheet is open. No reaction, which would come a moment later: a lock that is
 * waiting would slip in between the preparation's hold and this one, and the payment's result would be dropped.
 */
export function holdLockDuringCardPayment({ reactor, getState, subscribe }: Holdings): void {
  let endOperation: (() => void) | null = null;

  function follow(isSheetOpen: boolean): void {
    if (isSheetOpen) {
      endOperation ??= beginNativeRegisterOperation();
    } else {
      const end = endOperation;
      endOperation = null;
      end?.();
    }
  }

  reactor.whileOpen((run) => {
    run.onEnd(subscribe(() => follow(getState().manualCardPayment !== null || getState().terminalPayment !== null)));
    run.onEnd(() => follow(false));
  });
}
