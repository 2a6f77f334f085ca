import { catalogRepository } from '@brivel/catalog';
import { getActiveCashierSession, subscribeToForeground } from '@brivel/core';
import type { Stop } from '@brivel/device';
import type { CartLineItem } from '@brivel/records';
import { createCannabisCartProfileRefresh } from '@brivel/regulator';
import { isCannabisBusiness } from '@brivel/sale-rules';
import type { RegisterCore } from '../register-core';
import { menuIdOf, storeIdOf } from '../state/store-facts';

function subscribeCannabisProfileResume(listener: () => void): Stop {
  return subscribeToForeground(listener);
}

/** Keeps the cannabis facts of the lines current until the ticket is saved or paid. */
export function keepLineProfilesCurrent(core: RegisterCore): void {
  const { reactor, getState } = core;
  const refresh = createCannabisCartProfileRefresh();

  function isTicketOpen(): boolean {
    const { latestOrderId, rldCheckoutLockedOrderId, checkoutStatus } = getState().ticket;
    return !latestOrderId && !rldCheckoutLockedOrderId && checkoutStatus !== 'submitting';
  }

  function isEnabled(): boolean {
    const { isFocused, snapshot, cashConfirmation, manualCardPayment, terminalPayment } = getState();
    if (cashConfirmation || manualCardPayment || terminalPayment) return false;
    return isFocused && core.isNetworkOnline() && isCannabisBusiness(snapshot?.businessType) && isTicketOpen();
  }

  function updateLines(change: (lines: CartLineItem[]) => CartLineItem[]): void {
    // A preflight or a payment would find another cart than it began with, and drop its result.
    if (!isTicketOpen() || core.isPaymentInProgress()) return;
    core.updateTicket((ticket) => {
      const cart = change(ticket.cart);
      return cart === ticket.cart ? ticket : { ...ticket, cart };
    });
  }

  reactor.react(
    () => [isEnabled(), getActiveCashierSession().tenantName, storeIdOf(getState().snapshot), getState().ticket.cart],
    (_, [enabled, tenantName, storeId, lines]) =>
      refresh.update({
        enabled,
        scopeKey: `${tenantName}:${storeId}`,
        lines,
        updateLines,
        // As the product's sheet reads it: with the edits that its reading may have missed.
        fetchProduct: (productId) => catalogRepository.getProductById(productId, menuIdOf(getState().snapshot)),
        subscribeResume: subscribeCannabisProfileResume,
      }),
  );
  reactor.whileOpen((run) => run.onEnd(refresh.stop));
}
