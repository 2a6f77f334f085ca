import {
  apiRuntimeConfig,
  captureOfflineOwner,
  connectivityStore,
  isOfflineRuntimeScopeActive,
  type OfflineOwner,
  type OfflineRuntimeScope,
} from '@brivel/core';
import { waitAtMost } from '@brivel/api';
import { device, type ReaderPaymentIntent, type Stop } from '@brivel/device';
import { forwardNativeCard, sellerHeaders } from '@brivel/offline';
import { plainCents } from '@brivel/sale-rules';
import { countCardPayments, getOrderPaymentSummary, type OrderAmounts } from '../balance';
import { idOf } from '../terminal/intent-status';
import { forgetAttempt } from '../terminal/reader-attempts';
import type { StripeTerminalService } from '../terminal/terminal-service';
import { askStripe } from './ask-stripe';
import { createCardAtSheet } from './card-at-sheet';
import {
  cardMoves,
  isForgettable,
  isUndecided,
  isUnrecorded,
  type OfflinePaymentStatus,
  type StripeOfflinePayment,
  type TakenCardPayment,
  wasApproved,
} from './card-record';
import { createPaymentList } from './payment-list';
import { recordOnOrder, type SendCard } from './record-on-order';
import type { ForwardedNotice, UnclaimedNotices } from './unclaimed-notices';

/** Puts a payment on its order. One that answers false has not. `takenBy` names whose it is, if somebody else sends it. */
export type ReconcileSubmitFn = (
  payment: StripeOfflinePayment,
  idempotencyKey: string,
  takenBy?: Record<string, string>,
) => Promise<unknown>;

/** `forwarded` says that Stripe has the payment already. */
export type PendingPaymentWriter = (payment: TakenCardPayment, forwarded?: boolean) => Promise<void>;

/** What somebody who records a card by hand may do with it. */
export interface CardByHand {
  readonly card: StripeOfflinePayment;
  /** Does nothing for a card that is on its order. */
  readonly send: (send: SendCard) => Promise<void>;
}

export interface ReconcileFlushResult {
  /** Recorded in this pass. */
  forwarded: number;
  failed: number;
  skipped: number;
}

/** Somebody waits to sign out. What is under way then counts as in doubt. */
const LONGEST_LAST_TRY_MS = 10_000;

function matches(entry: StripeOfflinePayment, { id, correlationId }: ForwardedNotice): boolean {
  const localId = entry.localPaymentIntentId;
  if (id && id === localId) return true;
  return correlationId !== '' && [entry.metadata.brivel_offline_correlation_id, localId].includes(correlationId);
}

function newCard(payment: TakenCardPayment, ownerKey: string): StripeOfflinePayment {
  const storedAt = device.clock.now();
  return { ...payment, ownerKey, status: 'pending', storedAt, forwardedAt: null, reconciledAt: null };
}

const isOutstanding = ({ status, inHandOf }: StripeOfflinePayment) =>
  (status === 'pending' || status === 'forwarded') && inHandOf !== 'sheet';

/** Keeps the record of every card that was asked for, until its order has it. */
export function createStripeOfflineReconcileService(scope: OfflineRuntimeScope, unclaimed: UnclaimedNotices) {
  const list = createPaymentList(scope);
  let submitter: { readonly submit: ReconcileSubmitFn; readonly owner: OfflineOwner } | null = null;

  const isActive = (owner: OfflineOwner) => owner.isCurrent() && isOfflineRuntimeScopeActive(scope);
  const entriesOf = (owner: OfflineOwner) =>
    isActive(owner) ? list.all().filter(({ ownerKey }) => ownerKey === owner.ownerKey) : [];
  /** The reader reports an upload once, whichever cashier stands there. */
  const findReported = (owner: OfflineOwner, notice: ForwardedNotice) =>
    isActive(owner) ? list.all().filter((card) => matches(card, notice)) : [];
  const withStatus = (wanted: OfflinePaymentStatus) =>
    entriesOf(captureOfflineOwner()).filter(({ status, inHandOf }) => status === wanted && inHandOf !== 'sheet');

  const isOwn = ({ ownerKey }: StripeOfflinePayment) => ownerKey === submitter?.owner.ownerKey;
  /** Where there is a hosted page, whoever took a card may never come back to the device's own register. */
  const canSubmit = (entry: StripeOfflinePayment): boolean =>
    submitter !== null && isActive(submitter.owner) && (isOwn(entry) || apiRuntimeConfig.webAppBaseUrl !== '');

  /** Every notice comes twice and a flush may run beside it, so the entry is tested at the very last moment. */
  async function submit(entry: StripeOfflinePayment): Promise<keyof ReconcileFlushResult> {
    const isDue = (entry.status === 'forwarded' || entry.status === 'failed') && !entry.inHandOf;
    if (!submitter || !canSubmit(entry) || !isDue) return 'skipped';
    const { submit: send } = submitter;
    const takenBy = isOwn(entry) ? undefined : sellerHeaders(entry);
    const sendOrFail: SendCard = async (key) => {
      const reply = await send(entry, key, takenBy);
      if (reply === false) throw new Error('The payment was not recorded.');
      return reply;
    };
    entry.inHandOf = 'request';
    if (!entry.orderId) cardMoves.refuse(entry, 'It was taken for no order.');
    // Its failure is kept with the card.
    else await recordOnOrder(list, entry, sendOrFail, takenBy).catch(() => undefined);
    entry.inHandOf = undefined;
    if (entry.status === 'reconciled') return 'forwarded';
    return entry.status === 'failed' ? 'failed' : 'skipped';
  }

  /** For a cashier, who has more to do than the payment. The card may have been waiting here, or is recorded already. */
  async function recordByHand(payment: TakenCardPayment, steps: (byHand: CardByHand) => Promise<void>): Promise<void> {
    const ownerKey = currentOwnerKey();
    await list.load();
    const known = list.all().find(({ localPaymentIntentId: id }) => id === payment.localPaymentIntentId);
    const card = known ?? list.add(newCard(payment, ownerKey));
    const { inHandOf } = card;
    if (inHandOf === 'request') throw new Error('This payment is still being sent to its order.');
    cardMoves.approve(card);
    card.inHandOf = 'request';
    try {
      await steps({ card, send: (send) => recordOnOrder(list, card, send) });
    } finally {
      card.inHandOf = inHandOf;
    }
  }

  function markForwarded(owner: OfflineOwner, notice: ForwardedNotice): StripeOfflinePayment | undefined {
    // Whatever was thought of the card before: the app may have ended before it heard that the reader had stored it.
    const entry = findReported(owner, notice).find(({ status }) => status !== 'reconciled');
    if (entry) {
      entry.localPaymentIntentId = notice.id || entry.localPaymentIntentId;
      if (notice.declinedBecause) cardMoves.decline(entry, notice.declinedBecause);
      else cardMoves.approve(entry);
    }
    return entry;
  }

  /** It may be a card of the offline register, whose ledger couldn't be written when the reader reported it. */
  async function claim(owner: OfflineOwner, notice: ForwardedNotice): Promise<boolean> {
    if (markForwarded(owner, notice)) return list.save();
    const { id, correlationId, declinedBecause } = notice;
    const metadata = { brivel_offline_correlation_id: correlationId };
    return forwardNativeCard({ id, metadata }, declinedBecause).catch(() => false);
  }

  /** `declinedBecause` is given for a card that Stripe has turned down at its upload. */
  async function handleForwardedPaymentIntent(
    paymentIntent: ReaderPaymentIntent,
    declinedBecause?: string,
  ): Promise<void> {
    const correlationId = paymentIntent.metadata?.brivel_offline_correlation_id ?? '';
    const notice = { id: idOf(paymentIntent) ?? '', correlationId, declinedBecause };
    const owner = captureOfflineOwner();
    await list.load();
    const entry = markForwarded(owner, notice);
    if (entry) {
      await list.save();
      await submit(entry);
    } else if (notice.id && findReported(owner, notice).length === 0) {
      await unclaimed.remember(notice);
    }
  }

  /** Cards whose answer was lost. Those of other accounts are only looked at: their own list follows when they are back. */
  async function settleAsked(cards: readonly StripeOfflinePayment[]): Promise<void> {
    const asked = cards.filter((card) => isUndecided(card) && !card.inHandOf);
    for (const card of asked) {
      const { storedAt } = card;
      const outcome = await askStripe(card).catch(() => 'unknown');
      // A sheet may have taken it up again meanwhile, and may have lost that answer too.
      if (!isUndecided(card) || card.inHandOf || card.storedAt !== storedAt) continue;
      if (outcome === 'approved') cardMoves.approve(card);
      else if (outcome === 'turned down') cardMoves.decline(card, 'Stripe has not charged it.');
    }
    if (asked.length > 0) await list.save();
  }

  /**
   * For an order to which the service has matched its card by itself: from here it would be recorded again. It can't have
   * found one that is still on the reader.
   */
  async function settleOrder(orderId: number): Promise<void> {
    const cards = (await list.ofOrder(orderId)).filter(({ status }) => status !== 'pending');
    for (const card of cards) {
      // Another account's is noted here, since its own list can't be written from this one.
      cardMoves.record(list.all().includes(card) ? card : list.add(card));
      await forgetAttempt(card.localPaymentIntentId);
    }
    await list.save();
  }

  async function pruneOld(): Promise<void> {
    list.keepOnly((card) => !isForgettable(card));
    await list.save();
  }

  async function flushPendingReconciles(): Promise<ReconcileFlushResult> {
    const owner = captureOfflineOwner();
    await list.load();
    await unclaimed.offer((notice) => claim(owner, notice));
    await settleAsked(list.all());

    const result = { forwarded: 0, failed: 0, skipped: 0 };
    for (const entry of list.all()) {
      if (entry.status !== 'reconciled' && entry.status !== 'declined') result[await submit(entry)] += 1;
    }
    // Every sign-in flushes. An owner without such payments leaves nothing behind, and an unreadable list stays as it is.
    if (list.all().length > 0) await pruneOld();
    return result;
  }

  function currentOwnerKey(): string {
    const { ownerKey, scope: ownerScope, assertCurrent } = captureOfflineOwner();
    assertCurrent();
    if (ownerScope.key !== scope.key) throw new Error('Offline payment owner changed.');
    return ownerKey;
  }

  /** Take it before the card: the payment stays its taker's, whoever stands at the register when the reader answers. */
  function createPendingPaymentWriter(): PendingPaymentWriter {
    const ownerKey = currentOwnerKey();
    return async (payment, forwarded = false) => {
      await list.load();
      // An entry that has had its id from Stripe meanwhile is still known by its correlation id. It may be another
      // cashier's: a second one would put the same card on its order twice.
      const names = { id: payment.localPaymentIntentId, correlationId: payment.localPaymentIntentId };
      if (!list.all().some((entry) => matches(entry, names))) {
        const card = list.add(newCard(payment, ownerKey));
        if (forwarded) cardMoves.approve(card);
      }
      await list.save();
    };
  }

  return {
    load: list.load,
    save: list.save,
    clear: list.clear,
    setDatabase: list.setDatabase,

    /** Also fixes the owner whose payments may be submitted. */
    setSubmitFn(submitFn: ReconcileSubmitFn): void {
      submitter = { submit: submitFn, owner: captureOfflineOwner() };
    },

    /** A forwarding error changes nothing here: the reader keeps the payment and tries again. */
    connect(terminalService: Pick<StripeTerminalService, 'addListener'>): Stop {
      const owner = captureOfflineOwner();
      return terminalService.addListener((event) => {
        if (event.type === 'payment_forwarded' && isActive(owner))
          void handleForwardedPaymentIntent(event.paymentIntent);
      });
    },

    canSubmit,
    recordByHand,
    settleOrder,
    createPendingPaymentWriter,
    enqueue: async (payment: TakenCardPayment): Promise<void> => createPendingPaymentWriter()(payment),
    handleForwardedPaymentIntent,
    handleForwarded: (id: string) => handleForwardedPaymentIntent({ id }),
    flushPendingReconciles,
    pruneOld,

    openCard: () =>
      createCardAtSheet({
        list,
        ownerKey: currentOwnerKey(),
        newCard,
        recordFromQueue: async (card) => connectivityStore.isConnected() && submit(card),
      }),

    /**
     * A card that has paid this order, or may have, and isn't known to be on it, whoever took it. The card of
     * `resumedIntentId` will not be charged again, unless the reader still has it.
     */
    async findUnrecordedCard(orderId: number, resumedIntentId?: string): Promise<StripeOfflinePayment | null> {
      const cards = await list.ofOrder(orderId);
      const isResumed = ({ status, inHandOf, localPaymentIntentId }: StripeOfflinePayment) =>
        status !== 'pending' && inHandOf !== 'reader' && localPaymentIntentId === resumedIntentId;
      const others = cards.filter((card) => !isResumed(card));
      await settleAsked(others);
      return others.find(isUnrecorded) ?? null;
    },

    /**
     * The hosted page may reload before it has recorded a card that it was told of, or fail to. One that `order` lacks, and
     * that pays all it owes, is recorded from here. The service refuses a smaller one. Sent again after the page has
     * recorded it, it might pay the rest too. Answers how many card payments the order lists.
     */
    async takeBackTold(order: OrderAmounts): Promise<number> {
      await list.loadWhole();
      const owedCents = plainCents(getOrderPaymentSummary(order).remainingAmount);
      const told = list.all().filter(({ orderId, status }) => orderId === order.id && status === 'told');
      const listed = countCardPayments(order);
      // Another register's card, or one of hours ago, is none of these.
      const recorded = Math.max(0, listed - (told[0]?.earlierCards ?? 0));
      const lost = told.slice(recorded).filter(({ amountCents }) => amountCents >= owedCents);
      for (const card of lost) cardMoves.approve(card);
      if (lost.length > 0) await list.save();
      return listed;
    },

    /** Whether a card is known to have paid with this PaymentIntent. */
    async wasApproved(paymentIntentId: string | null): Promise<boolean> {
      await list.load();
      return list.all().some((card) => card.localPaymentIntentId === paymentIntentId && wasApproved(card));
    },

    /** Whether a card has paid with this PaymentIntent, or may have, as far as the list knows. Stripe isn't asked. */
    mayHavePaid: (paymentIntentId: string | null): boolean =>
      list
        .all()
        .some((card) => card.localPaymentIntentId === paymentIntentId && (isUnrecorded(card) || wasApproved(card))),

    /** Whether this card is on its order, or on its way there from here. */
    isOnOrder: (paymentIntentId: string): boolean =>
      list
        .all()
        .some(
          ({ localPaymentIntentId: id, status, inHandOf }) =>
            id === paymentIntentId && (status === 'reconciled' || inHandOf === 'request'),
        ),

    /** The next account would know of none of these. What the reader holds reaches its order whoever is signed in. */
    async findLeftBehind(): Promise<readonly StripeOfflinePayment[]> {
      await list.loadWhole();
      if (connectivityStore.isConnected()) {
        await waitAtMost(LONGEST_LAST_TRY_MS, flushPendingReconciles()).catch(() => undefined);
      }
      return list.all().filter((card) => isUnrecorded(card) && card.status !== 'pending');
    },

    // Of the current owner.
    getPending: () => withStatus('pending'),
    getForwarded: () => withStatus('forwarded'),
    getFailed: () => withStatus('failed'),
    getOutstandingCount: () => entriesOf(captureOfflineOwner()).filter(isOutstanding).length,
  };
}

export type StripeOfflineReconcileService = ReturnType<typeof createStripeOfflineReconcileService>;
