import { brivelApi, type NativeCardSaleRecord } from '@brivel/api';
import { captureOfflineOwner, connectivityStore, createExclusive, type OfflineOwner } from '@brivel/core';
import { asRecord, errorMessage, isPositiveId, textOf } from '@brivel/core/values';
import { type NativeCardIntent, nativeCardLedger } from '../ledgers';
import { hasLedgers } from '../ledgers/owner-ledgers';
import { readOfflineGrant } from '../operator';

const saleRecord = (intent: NativeCardIntent, paymentIntentId: string): NativeCardSaleRecord => ({
  ...intent.evidence.episode,
  clientSaleId: intent.id,
  capturedAt: intent.capturedAt,
  amountCents: intent.amountCents,
  idempotencyKey: intent.clientOrderKey,
  stripePaymentIntentId: paymentIntentId,
  paymentCorrelationId: intent.correlationId,
  currencyCode: intent.currency,
  processingFeeCents: 0,
  payload: intent.payload,
  evidence: intent.evidence,
});

/** Answers the service's order id. */
async function recordSale(intent: NativeCardIntent, paymentIntentId: string, owner: OfflineOwner): Promise<number> {
  const { authorizationToken } = await readOfflineGrant(intent.evidence.grantId);
  owner.assertCurrent();
  // The cash pass runs beside this one and may not have sent the episode yet.
  await brivelApi.nativeOffline.acknowledge(intent.evidence.episode, authorizationToken);
  owner.assertCurrent();
  const reply = await brivelApi.nativeOffline.recordCard(saleRecord(intent, paymentIntentId), authorizationToken);

  const { financialStatus, orderId, lastErrorCode } = asRecord(reply);
  if (financialStatus !== 'CARD_RECORDED' || !isPositiveId(orderId)) {
    throw new Error(textOf(lastErrorCode) || 'The captured card requires server review. Do not collect payment again.');
  }
  owner.assertCurrent();
  return orderId;
}

async function runPass(owner: OfflineOwner): Promise<void> {
  const ledger = await nativeCardLedger(owner.scope);
  for (const { intent, paymentIntentId } of await ledger.inStates('FORWARDED')) {
    if (!paymentIntentId) continue;
    owner.assertCurrent();
    try {
      await ledger.reconciled(intent.id, await recordSale(intent, paymentIntentId, owner));
    } catch (error) {
      await ledger.issue(intent.id, errorMessage(error, 'Card reconciliation requires review.'));
    }
  }
}

export function createCardSync() {
  const passes = createExclusive();

  /** Records with the service the sales whose payment Stripe has. One that fails keeps its error for the next pass. */
  return async function synchronizeNativeCards(): Promise<void> {
    const owner = captureOfflineOwner();
    const release = connectivityStore.isConnected() && hasLedgers(owner.scope) ? passes.take() : null;
    if (release) await runPass(owner).finally(release);
  };
}

export const synchronizeNativeCards = createCardSync();
