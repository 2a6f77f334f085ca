import { randomBase36 } from '@brivel/core';
import { device } from '@brivel/device';
import { isNativeOfflineCardId, mayReleasePreparedCardDraft, prepareNativeOfflineCard } from '@brivel/offline';
import {
  buildCashierCheckoutPayload,
  calculateMobileTicketDraft,
  isNativeDeliveryTicket,
  type CardPaymentMode,
} from '@brivel/payments';
import type { BootstrapSnapshot } from '@brivel/records';
import { plainCents } from '@brivel/sale-rules';
import { NO_CARD_IN_TEST_MODE } from '../../device-flags/test-mode';
import { storeIdOf } from '../../state/store-facts';
import type { RestaurantPosActionContext } from '../action-context.types';
import { captureCheckoutIdentity } from './checkout-identity';
import { cancelPaymentSheets } from './completed-sale';
import { refuseIfPaidOffline } from './earlier-offline-payment';
import type { PaymentAttempt } from './payment-attempt';
import { selectedOption } from './selected-option';

/** For a ticket without one. */
const offlineCardKey = () => `offline-card-${device.clock.now()}-${randomBase36()}`;

/** Fixes the ticket as an intent in the device's card ledger, and opens the reader's sheet for it. */
export async function prepareOfflineReaderPayment(
  context: RestaurantPosActionContext,
  attempt: PaymentAttempt,
  snapshot: BootstrapSnapshot,
  mode: CardPaymentMode,
): Promise<void> {
  const { ticketRef, setTicketError } = context;
  // The mock card is recorded by the service.
  if (ticketRef.current.testMode) return setTicketError(NO_CARD_IN_TEST_MODE);
  if (mode !== 'card_present' || isNativeDeliveryTicket(snapshot, ticketRef.current)) {
    return setTicketError(
      'Offline Stripe requires an eligible connected card reader and a non-delivery restaurant ticket.',
    );
  }
  if (!selectedOption(context)?.supportsCardPresent)
    return setTicketError('Select a Stripe card reader payment method.');

  // The card ledger refuses a second card itself, but knows nothing of cash.
  if (!isNativeOfflineCardId(ticketRef.current.latestOrderId)) await refuseIfPaidOffline(context);
  const clientOrderKey = ticketRef.current.clientOrderKey || offlineCardKey();
  const ticket = await attempt.fixTicket('offline', { clientOrderKey });
  if (!ticket) return;
  const totalCents = plainCents(calculateMobileTicketDraft(snapshot, ticket).total);
  const payload = buildCashierCheckoutPayload(snapshot, ticket);
  const { row, locationId, applicationFeeCents } = await prepareNativeOfflineCard(
    snapshot,
    ticket,
    payload,
    totalCents,
  );
  if (!attempt.isSameSale()) return;

  context.changeTicket({ latestOrderId: row.localId, checkoutStatus: 'review' });
  context.setTerminalPayment({
    mode: 'card_present',
    provider: 'stripe',
    clientSecret: '',
    totalCents: row.intent.amountCents,
    orderId: row.localId,
    storeId: storeIdOf(snapshot) ?? 0,
    locationId,
    merchantDisplayName: snapshot.restaurantName || 'Brivel',
    applicationFeeCents,
    currency: row.intent.currency,
    nativeOfflineIntentId: row.intent.id,
    nativeOfflineCorrelationId: row.intent.correlationId,
  });
  context.showReady('Reader payment will be stored durably and forwarded when connectivity returns.');
}

/** A ticket is free of its offline intent again only if no card was charged for it. */
export async function freeUnchargedTicket(context: RestaurantPosActionContext): Promise<void> {
  const { ticketRef, snapshotRef } = context;
  const { latestOrderId } = ticketRef.current;
  if (latestOrderId === null || !isNativeOfflineCardId(latestOrderId)) return;
  const isSameOperator = captureCheckoutIdentity();
  // A ledger that can't be read doesn't say so, and the ticket keeps its id.
  const isFree = await mayReleasePreparedCardDraft(latestOrderId).catch(() => false);
  if (isFree && isSameOperator() && snapshotRef.current && ticketRef.current.latestOrderId === latestOrderId) {
    context.changeTicket({ latestOrderId: null, checkoutStatus: 'review' });
  }
}

export async function dismissReaderSheet(context: RestaurantPosActionContext): Promise<void> {
  await freeUnchargedTicket(context);
  cancelPaymentSheets(context);
}
