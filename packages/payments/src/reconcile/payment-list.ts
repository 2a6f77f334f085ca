import { createWriteChain, type OfflineRuntimeScope, scopedOfflineStorageKey } from '@brivel/core';
import { asList, parseJson } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { OfflineDatabase } from '@brivel/offline';
import { isOfflinePayment, type StripeOfflinePayment } from './offline-payment';
import { mirrorPayment } from './payment-mirror';

/** The waiting payments of one scope, of every cashier. Once loaded, the list in memory is the one that counts. */
export function createPaymentList(scope: OfflineRuntimeScope) {
  const key =
    scope.key === 'production'
      ? 'brivel_stripe_offline_reconcile'
      : scopedOfflineStorageKey('stripe_offline_reconcile', scope);
  const inTurn = createWriteChain();
  const warn = (error: unknown) => device.log.warn('The stored list of card payments is out of reach.', error);
  let entries: StripeOfflinePayment[] = [];
  let loading: Promise<void> | undefined;
  let db: OfflineDatabase | null = null;

  async function read(): Promise<void> {
    const stored = asList(parseJson(await device.storage.getItem(key))).filter(isOfflinePayment);
    const isHeld = ({ ownerKey, localPaymentIntentId }: StripeOfflinePayment) =>
      entries.some((held) => held.ownerKey === ownerKey && held.localPaymentIntentId === localPaymentIntentId);
    entries = [...stored.filter((entry) => !isHeld(entry)), ...entries];
  }

  /** A sheet that is open now is gone after a restart, and nobody but the queue will record its card. */
  const storedText = () =>
    JSON.stringify(entries.map((entry) => (entry.status === 'approved' ? { ...entry, status: 'forwarded' } : entry)));

  async function mirror(target: OfflineDatabase): Promise<void> {
    for (const entry of entries) if (entry.status !== 'approved') await mirrorPayment(target, entry);
  }

  /** A read that failed is tried again, so that the next save doesn't write over payments that it has never seen. */
  const load = (): Promise<void> =>
    (loading ??= read().catch((error: unknown) => {
      loading = undefined;
      warn(error);
    }));

  return {
    load,
    all: (): readonly StripeOfflinePayment[] => entries,
    add(entry: StripeOfflinePayment): void {
      entries = [...entries, entry];
    },
    keepOnly(isKept: (entry: StripeOfflinePayment) => boolean): void {
      entries = entries.filter(isKept);
    },
    setDatabase(target: OfflineDatabase | null): void {
      db = target;
    },

    /** Answers whether storage took the list. It never fails: the payments can still be recorded from memory. */
    save: (): Promise<boolean> =>
      inTurn(async () => {
        await load();
        const isStored = await device.storage.setItem(key, storedText()).then(() => true, warn);
        // Storage holds just what memory holds now: there is nothing more to read.
        if (isStored) loading ??= Promise.resolve();
        if (db) await mirror(db).catch(warn);
        return isStored === true;
      }),

    clear: (): Promise<void> =>
      inTurn(async () => {
        await load();
        entries = [];
        await device.storage.removeItem(key);
      }),
  };
}
