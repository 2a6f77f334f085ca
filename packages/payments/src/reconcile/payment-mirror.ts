import type { OfflineDatabase } from '@brivel/offline';
import { FEE_SNAPSHOT_FIELDS, type StripeOfflinePayment } from './offline-payment';

/** Copies an entry into the device's database. Its `amount` column holds cents. */
export async function mirrorPayment(db: OfflineDatabase, entry: StripeOfflinePayment): Promise<void> {
  const fees = Object.fromEntries(FEE_SNAPSHOT_FIELDS.map((field) => [field, entry[field] ?? undefined]));
  await db.executeSql(
    `INSERT OR REPLACE INTO stripe_offline_payments
       (id, order_local_id, payment_intent_id, amount, currency, status, stored_offline, created_at, updated_at,
        offline_details_json)
     VALUES (?, ?, ?, ?, ?, ?, 1, ?, ?, ?)`,
    [
      `stripe_${entry.localPaymentIntentId}`,
      entry.orderId ?? 0,
      entry.localPaymentIntentId,
      entry.amountCents,
      entry.currency,
      entry.status === 'reconciled' || entry.status === 'forwarded' ? 'synced' : 'pending',
      entry.storedAt,
      entry.reconciledAt ?? entry.forwardedAt ?? entry.storedAt,
      JSON.stringify({ ...entry.metadata, ...fees }),
    ],
  );
}
