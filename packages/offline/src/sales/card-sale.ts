import { hasTicketOrder } from '@brivel/api';
import { captureOfflineOwner, sha256Namespace } from '@brivel/core';
import { device } from '@brivel/device';
import type { BootstrapSnapshot, CashierCheckoutPayload } from '@brivel/records';
import {
  isNativeOfflineCardId,
  type NativeCardIntent,
  nativeCardLedger,
  type NativeCardRow,
  scrubReceiptCredentials,
} from '../ledgers';
import { isSameRecord } from '../ledgers/canonical-json';
import { saveCardRoute } from '../ledgers/card-routes';
import { preparedOfflineOperator } from '../operator';
import { preparedCardPolicy, sellsCannabis } from '../preparation/card-policy';
import { applicationFeeOf, assertRoomForCard, policyAllows, requireFeeTerms } from './card-terms';
import { ensureOfflineEpisode, requireOperator } from './episode';
import { ringUpAgain } from './ring-up-again';
import type { OfflineSaleTicket } from './sale-ticket';
import { cardSaleIdOf } from './ticket-payment';

export interface PreparedOfflineCard {
  /** In the state "PREPARED". Its local id becomes the ticket's order id. */
  readonly row: NativeCardRow;
  readonly locationId: string;
  readonly applicationFeeCents: number;
}

const termsOf = ({ amountCents, currency, payload }: NativeCardIntent) => [amountCents, currency, payload];

function assertReusable(earlier: NativeCardRow, intent: NativeCardIntent, ticketOrderId: number | null): void {
  if (earlier.state !== 'PREPARED' || (ticketOrderId ?? earlier.localId) !== earlier.localId) {
    throw new Error('This card attempt already started. Review its original payment; do not charge again.');
  }
  if (!isSameRecord(termsOf(earlier.intent), termsOf(intent))) {
    throw new Error('The prepared card has different original totals. Review it before taking another payment.');
  }
}

/** Decides whether a card may be taken without a connection, and fixes the sale's facts before the card is read. */
export async function prepareNativeOfflineCard(
  snapshot: BootstrapSnapshot,
  ticket: Pick<OfflineSaleTicket, 'clientOrderKey' | 'latestOrderId' | 'paymentTried'>,
  payload: CashierCheckoutPayload,
  amountCents: number,
): Promise<PreparedOfflineCard> {
  if (sellsCannabis(snapshot)) throw new Error('Cannabis does not support Stripe.');
  const owner = captureOfflineOwner();
  const { clientOrderKey, latestOrderId = null } = ticket;
  const isDeviceOwned = (latestOrderId === null || isNativeOfflineCardId(latestOrderId)) && !((payload.id ?? 0) > 0);
  if (!isDeviceOwned || !clientOrderKey || (await hasTicketOrder(clientOrderKey))) {
    throw new Error(`Only a new device-owned ticket can start an offline card payment.${ringUpAgain(ticket)}`);
  }

  const [operator, record] = await Promise.all([preparedOfflineOperator(), preparedCardPolicy(owner.scope)]);
  owner.assertCurrent();
  const capturedAt = device.clock.now();
  const currency = snapshot.storeContext?.currencyCode.toUpperCase();
  if (!operator || !record || !currency || !policyAllows(record, amountCents, currency, capturedAt)) {
    throw new Error(
      'The prepared Stripe offline policy is missing, expired, or does not allow this amount. Reconnect to prepare the reader.',
    );
  }
  const feeTerms = requireFeeTerms(operator.grant, amountCents);
  const applicationFeeCents = applicationFeeOf(feeTerms, amountCents);

  const episode = await ensureOfflineEpisode();
  // The grant may have run out while the acknowledgement stood open.
  await requireOperator(owner);

  const intent: NativeCardIntent = {
    id: cardSaleIdOf(clientOrderKey),
    clientOrderKey,
    correlationId: `brivel-${sha256Namespace(clientOrderKey)}`,
    storeId: operator.storeId,
    cashierId: operator.cashierId,
    capturedAt,
    amountCents,
    currency,
    payload: { ...scrubReceiptCredentials(payload), currencyCode: currency },
    evidence: {
      episode,
      grantId: episode.grantId,
      deviceId: operator.deviceId,
      stationId: operator.stationId,
      businessType: 'restaurant',
      currencyCode: currency,
      processingFeeCents: 0,
      applicationFeeCents,
      feePolicyVersion: feeTerms.policyVersion,
      policySnapshotId: record.policy.policySnapshotId,
    },
  };

  const ledger = await nativeCardLedger(owner.scope);
  const [unforwarded, earlier] = await Promise.all([ledger.inStates('COLLECTING', 'STORED'), ledger.find(intent.id)]);
  owner.assertCurrent();
  assertRoomForCard(unforwarded, amountCents);
  if (earlier) assertReusable(earlier, intent, latestOrderId);

  const row = earlier ?? (await ledger.prepare(intent));
  owner.assertCurrent();
  await saveCardRoute(intent.correlationId, owner.scope);
  owner.assertCurrent();
  // A reused intent may date from another grant. The card must carry the fee that will be reported with it.
  return { row, locationId: record.locationId, applicationFeeCents: row.intent.evidence.applicationFeeCents };
}
