import type { OfflineRuntimeScope } from '@brivel/core';
import { asRecord, parseJson } from '@brivel/core/values';
import { device, type ReaderPaymentIntent } from '@brivel/device';
import { requireSecureStore } from '../operator/secure-store';
import { isPaymentIntentId } from './card-row';
import { nativeCardLedger } from './owner-ledgers';

const routeKey = (correlationId: string): string => `card-route:${correlationId}`;

/** The reader forwards when it can, whoever is signed in then. The route leads to the ledger that took the card. */
export function saveCardRoute(correlationId: string, scope: OfflineRuntimeScope): Promise<void> {
  return requireSecureStore().setItem(routeKey(correlationId), JSON.stringify(scope));
}

type ForwardedIntent = Pick<ReaderPaymentIntent, 'stripeId' | 'id'> & { readonly metadata?: unknown };

/**
 * Notes that Stripe has the payment or, with `declinedBecause`, that it never will. Answers false for a PaymentIntent that
 * no ledger of this device began.
 */
export async function forwardNativeCard(
  { stripeId, id: plainId, metadata }: ForwardedIntent,
  declinedBecause?: string,
): Promise<boolean> {
  const id = stripeId || plainId;
  const correlationId = asRecord(metadata).brivel_offline_correlation_id;
  if (typeof correlationId !== 'string') return false;
  if (!isPaymentIntentId(id) && !declinedBecause) return false;

  const route = await device.secrets?.getItem(routeKey(correlationId));
  if (!route) return false;
  const { key, ownerKey } = asRecord(parseJson(route));
  if (typeof key !== 'string' || typeof ownerKey !== 'string') {
    throw new Error('This offline database has no verified owner.');
  }
  const ledger = await nativeCardLedger({ key, ownerKey });
  if (declinedBecause) await ledger.declined(correlationId, declinedBecause);
  else if (isPaymentIntentId(id)) await ledger.forwarded(correlationId, id);
  return true;
}
