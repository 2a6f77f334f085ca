/*
 * Writes a card payment as a row of the device's `stripe_offline_payments` table, narrowing the
 * list's finer statuses to synced, failed or pending.
 */
import type { OfflineDatabase } from '@brivel/offline';
import { FEE_SNAPSHOT_FIELDS, type OfflinePaymentStatus, type StripeOfflinePayment } from './card-record';

/**
 * A status missing here is written as 'pending', and that goes for the list's own 'failed' too: a
 * 'failed' row stands for a declined card.
 */
const MIRRORED_STATUS: Readonly<Partial<Record<OfflinePaymentStatus, string>>> = {
  forwarded: 'synced',
  reconciled: 'synced',
  told: 'synced',
  declined: 'failed',
};

/** Copies an entry into the device's database. Its `amount` column holds cents. */
export async function mirrorPayment(db: OfflineDatabase, entry: StripeOfflinePayment): Promise<void> {
  // A null fee becomes undefined, so JSON.stringify leaves its key out.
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
      MIRRORED_STATUS[entry.status] ?? 'pending',
      entry.storedAt,
      entry.reconciledAt ?? entry.forwardedAt ?? entry.storedAt,
      JSON.stringify({ ...entry.metadata, ...fees }),
    ],
  );
}
