import type { OfflineRuntimeScope } from '@brivel/core';
import { asRecord, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';
import { requireSecureStore } from '../operator/secure-store';
import { isPaymentIntentId } from './card-row';
import { nativeCardLedger } from './owner-ledgers';

const routeKey = (correlationId: string): string => `card-route:${correlationId}`;

/** The reader forwards when it can, whoever is signed in then. The route leads to the ledger that took the card. */
export function saveCardRoute(correlationId: string, scope: OfflineRuntimeScope): Promise<void> {
  return requireSecureStore().setItem(routeKey(correlationId), JSON.stringify(scope));
}

/** Notes that Stripe has the payment. A PaymentIntent that no ledger of this device began is passed over. */
export async function forwardNativeCard(paymentIntent: {
  readonly id?: string | null;
  readonly metadata?: unknown;
}): Promise<void> {
  const { id, metadata } = paymentIntent;
  const correlationId = asRecord(metadata).brivel_offline_correlation_id;
  if (typeof correlationId !== 'string' || !isPaymentIntentId(id)) return;

  const route = await device.secrets?.getItem(routeKey(correlationId));
  if (!route) return;
  const { key, ownerKey } = asRecord(parseJson(route));
  if (typeof key !== 'string' || typeof ownerKey !== 'string') {
    throw new Error('This offline database has no verified owner.');
  }
  await (await nativeCardLedger({ key, ownerKey })).forwarded(correlationId, id);
}
