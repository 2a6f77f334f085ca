import { createWriteChain, type OfflineRuntimeScope, scopedOfflineStorageKey } from '@brivel/core';
import { asList, parseJson, textOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { OfflineDatabase } from '@brivel/offline';
import { isOfflinePayment, type StripeOfflinePayment } from './card-record';
import { mirrorPayment } from './payment-mirror';

const NAME = 'stripe_offline_reconcile';

/** Older versions marked a card that may be on its order beside its status. */
const withOneStatus = (card: StripeOfflinePayment & { inDoubt?: boolean }): StripeOfflinePayment =>
  card.inDoubt && card.status === 'forwarded' ? { ...card, status: 'failed' } : card;

const cardsIn = (text: string | null) => asList(parseJson(text)).filter(isOfflinePayment).map(withOneStatus);

/** Service, business and store of an owner: whoever shares them has the same orders. */
function storeOf(ownerKey: string): string {
  const [service, business, , store] = asList(parseJson(ownerKey.split(':register:')[0]));
  return JSON.stringify([service, business, store]);
}

const unreadable = () => new Error("This device can't read its card payments now. Try again in a moment.");

/** The card records of one account at one store, of every cashier. Once loaded, the list in memory is the one that counts. */
export function createPaymentList(scope: OfflineRuntimeScope) {
  const key = scope.key === 'production' ? `brivel_${NAME}` : scopedOfflineStorageKey(NAME, scope);
  const inTurn = createWriteChain();
  const warn = (error: unknown): false => {
    device.log.warn('The stored list of card payments is out of reach.', error);
    return false;
  };
  let entries: StripeOfflinePayment[] = [];
  let loading: Promise<boolean> | undefined;
  let db: OfflineDatabase | null = null;

  async function read(): Promise<boolean> {
    const stored = cardsIn(await device.storage.getItem(key));
    const isHeld = ({ ownerKey, localPaymentIntentId }: StripeOfflinePayment) =>
      entries.some((held) => held.ownerKey === ownerKey && held.localPaymentIntentId === localPaymentIntentId);
    entries = [...stored.filter((entry) => !isHeld(entry)), ...entries];
    return true;
  }

  /** Answers whether the list is whole. A read that failed is tried again. */
  const load = (): Promise<boolean> =>
    (loading ??= read().catch((error: unknown) => {
      loading = undefined;
      return warn(error);
    }));

  /** Fails when storage can't tell: unknown is not none. */
  async function loadWhole(): Promise<void> {
    if (!(await load())) throw unreadable();
  }

  const storedText = () => JSON.stringify(entries, (name, value: unknown) => (name === 'inHandOf' ? undefined : value));

  async function mirror(target: OfflineDatabase): Promise<void> {
    const isWaiting = ({ status, inHandOf }: StripeOfflinePayment) => status !== 'asked' && inHandOf !== 'sheet';
    for (const entry of entries.filter(isWaiting)) await mirrorPayment(target, entry);
  }

  /** They were left there by a sign-in that expired, or after the service had refused them. */
  async function cardsOfOtherAccounts(): Promise<StripeOfflinePayment[]> {
    const { ownerKey } = scope;
    if (!ownerKey) return [];
    const keys = await device.storage.getAllKeys();
    const others = keys.filter((other) => other.endsWith(`_${NAME}`) && other !== key);
    const texts = await Promise.all(others.map((other) => device.storage.getItem(other)));
    return texts.flatMap(cardsIn).filter((card) => storeOf(textOf(card.ownerKey)) === storeOf(ownerKey));
  }

  return {
    load,
    all: (): readonly StripeOfflinePayment[] => entries,

    loadWhole,

    /** Every account at this store charges the same orders. */
    async ofOrder(orderId: number): Promise<readonly StripeOfflinePayment[]> {
      await loadWhole();
      const others = await cardsOfOtherAccounts().catch(warn);
      if (!others) throw unreadable();
      const cards = [...entries, ...others].filter((card) => card.orderId === orderId);
      const isOnOrder = ({ localPaymentIntentId }: StripeOfflinePayment) =>
        cards.some((card) => card.status === 'reconciled' && card.localPaymentIntentId === localPaymentIntentId);
      return cards.filter((card) => !isOnOrder(card));
    },

    add(entry: StripeOfflinePayment): StripeOfflinePayment {
      entries = [...entries, entry];
      return entry;
    },
    keepOnly(isKept: (entry: StripeOfflinePayment) => boolean): void {
      entries = entries.filter(isKept);
    },
    setDatabase(target: OfflineDatabase | null): void {
      db = target;
    },

    /**
     * Answers whether storage took the list. It never fails: what has been charged can still be recorded from memory. A
     * list that couldn't be read is not written over.
     */
    save: (): Promise<boolean> =>
      inTurn(async () => {
        const isWritten = (await load()) && (await device.storage.setItem(key, storedText()).then(() => true, warn));
        if (db) await mirror(db).catch(warn);
        return isWritten;
      }),

    clear: (): Promise<void> =>
      inTurn(async () => {
        await load();
        entries = [];
        await device.storage.removeItem(key);
      }),
  };
}

export type PaymentList = ReturnType<typeof createPaymentList>;
