/*
 * Holds the checks that a ticket must pass before money is taken. An issue travels as the text to
 * show, and null means that nothing stands in the way. The gate asks for the first issue among the
 * checkout fields, cash on delivery and the cannabis rules, and puts it on the ticket. The
 * cannabis rules use the service's quote when connected and a local calculation when not.
 */
import { serviceClock } from '@brivel/api';
import { connectivityStore } from '@brivel/core';
import { device } from '@brivel/device';
import { nativeCashOnDelivery, nativeCheckoutFieldsIssue, POS_COD_REGISTER_MESSAGE } from '@brivel/payments';
import type { RestaurantPosTicket } from '@brivel/records';
import {
  calculateCannabisCompliance,
  cannabisClassificationBlockingMessage,
  requiresCannabisCompliance,
} from '@brivel/sale-rules';
import { toastMessage } from '@brivel/ui/messages';
import { getDisplayError } from '../../display-error';
import { isCannabisStore } from '../../state/store-facts';
import { isHeldByRegulator } from '../../ticket';
import type { RestaurantPosCannabisCompliance } from '../../view-model/compliance.types';
import type { RestaurantPosActionContext } from '../action-context.types';

const VALIDATION_REQUIRED = 'Cannabis purchase-limit validation is required.';

export function purchaseBlock({ checkoutAllowed, blockedMessage }: RestaurantPosCannabisCompliance): string | null {
  return checkoutAllowed ? null : (blockedMessage ?? VALIDATION_REQUIRED);
}

/** The driver takes that money, never the register. */
export function cashOnDeliveryIssue({ snapshotRef, ticketRef }: RestaurantPosActionContext): string | null {
  // A delivery mode that makes the call throw becomes an issue too, so that the ticket is refused
  // and not taken for an ordinary one.
  try {
    return nativeCashOnDelivery(snapshotRef.current, ticketRef.current) ? POS_COD_REGISTER_MESSAGE : null;
  } catch (invalidMode) {
    return getDisplayError(invalidMode);
  }
}

function purchaseLimitIssue(ticket: RestaurantPosTicket, compliance: RestaurantPosCannabisCompliance): string | null {
  const now = device.clock.now();
  // Without a connection the quote is not consulted. The limits are worked out on the device, by
  // its own clock, and the first violation is the one shown.
  if (!connectivityStore.isConnected()) {
    const { allowed, violations } = calculateCannabisCompliance(ticket, false, false, true, now);
    return allowed ? null : (violations[0]?.message ?? 'Local cannabis checks failed.');
  }
  // For a ticket held by the regulator, neither the expiry nor the block of the quote counts. This
  // applies only when connected, as the offline branch has returned already.
  if (isHeldByRegulator(ticket)) return null;
  // Compared by the service's clock, not the device's. A quote that expires at 1000 is refused
  // from 1000 on, not from 1001.
  if (compliance.quote && compliance.quote.expiresAt <= serviceClock.now()) {
    return 'The purchase-limit quote expired. Wait for the cart to revalidate.';
  }
  return purchaseBlock(compliance);
}

function cannabisIssue(context: RestaurantPosActionContext): string | null {
  const ticket = context.ticketRef.current;
  const compliance = context.cannabisCompliance;
  if (isCannabisStore(context.snapshotRef.current)) {
    if (ticket.anonymousGuest && !context.anonymousGuestEnabled) {
      return 'Anonymous Guest is disabled for this store. Select a guest before checkout.';
    }
    const unclassified = cannabisClassificationBlockingMessage(ticket);
    if (unclassified) return unclassified;
    // A cart that needs no compliance passes here, even when no result has arrived. One that needs
    // it and has none is refused below.
    if (!requiresCannabisCompliance(ticket)) return null;
    if (!compliance) return VALIDATION_REQUIRED;
  }
  // Outside a cannabis store a missing result means no issue, but one that is present is still
  // enforced.
  return compliance && purchaseLimitIssue(ticket, compliance);
}

/** The gate before every payment, in every kind of store. False when the ticket may not be paid; the reason is shown. */
export function requireCurrentCannabisQuote(context: RestaurantPosActionContext): boolean {
  const issue =
    nativeCheckoutFieldsIssue(context.snapshotRef.current, context.ticketRef.current) ??
    cashOnDeliveryIssue(context) ??
    cannabisIssue(context);
  if (issue === null) return true;
  context.setTicketError(issue);
  // The screen shows this one by a grey Charge alone. Here the cashier has pressed, and may hold the customer's cash.
  if (issue === context.cannabisCompliance?.blockedMessage) toastMessage.warningToastWith10Seconds(issue);
  return false;
}
