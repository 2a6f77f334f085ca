import {
  captureOfflineOwner,
  connectivityStore,
  isOfflineRuntimeScopeActive,
  type OfflineOwner,
  type OfflineRuntimeScope,
} from '@brivel/core';
import { device, type ReaderPaymentIntent, type Stop } from '@brivel/device';
import { forgetRecordedCard } from '../terminal/reader-attempts';
import { type StripeTerminalService, TERMINAL_OFFLINE_LIMITS } from '../terminal/terminal-service';
import type { OfflinePaymentStatus, StripeOfflinePayment, TakenCardPayment } from './offline-payment';
import { createPaymentList } from './payment-list';
import type { ForwardedNotice, UnclaimedNotices } from './unclaimed-notices';

/** Answers whether the payment is on its order. `inDoubt` says that an earlier call or another road may have put it there. */
export type ReconcileSubmitFn = (payment: StripeOfflinePayment, inDoubt: boolean) => Promise<boolean>;

/** `forwarded` says that Stripe has the payment already. */
export type PendingPaymentWriter = (payment: TakenCardPayment, forwarded?: boolean) => Promise<void>;

/** An approved card whose sheet is still open. It is on the device already: else a kill would leave the order unpaid. */
export interface KeptApproval {
  /** `record` has the payment put on its order. When it fails it may be called again. */
  handOver(record: () => unknown): Promise<void>;
  /** The sheet is gone. What it hasn't handed over is recorded from here. */
  giveUp(): void;
}

/** What became of a payment that was sent from the queue. One that failed may have reached its order all the same. */
export type QueueOutcome = 'not sent' | 'failed' | 'recorded';

export interface ReconcileFlushResult {
  /** Recorded in this pass. */
  forwarded: number;
  failed: number;
  skipped: number;
}

const RECONCILED_KEPT_MS = 7 * 86_400_000;

function matches(entry: StripeOfflinePayment, { id, correlationId }: ForwardedNotice): boolean {
  const localId = entry.localPaymentIntentId;
  if (id && id === localId) return true;
  return correlationId !== '' && [entry.metadata.brivel_offline_correlation_id, localId].includes(correlationId);
}

function newEntry(
  payment: TakenCardPayment,
  ownerKey: string,
  status: 'approved' | 'pending' | 'forwarded',
): StripeOfflinePayment {
  const now = device.clock.now();
  const forwardedAt = status === 'pending' ? null : now;
  return { ...payment, ownerKey, status, storedAt: now, forwardedAt, reconciledAt: null };
}

function isUnrecorded({ status, storedAt }: StripeOfflinePayment): boolean {
  // What a reader couldn't upload for so long is lost, and the order is owed again.
  if (status === 'pending') return storedAt > device.clock.now() - TERMINAL_OFFLINE_LIMITS.maxDurationHours * 3_600_000;
  return status !== 'reconciled';
}

const isOutstanding = ({ status }: StripeOfflinePayment) => status === 'pending' || status === 'forwarded';

/** Keeps the cards that a reader took and the service hasn't heard of, until each is recorded on its order. */
export function createStripeOfflineReconcileService(scope: OfflineRuntimeScope, unclaimed: UnclaimedNotices) {
  const list = createPaymentList(scope);
  const underWay = new Set<StripeOfflinePayment>();
  /** Orders whose card is with Stripe, while the reader waits for the answer. */
  const confirming = new Set<number>();
  let submitter: { readonly submit: ReconcileSubmitFn; readonly owner: OfflineOwner } | null = null;

  const isActive = (owner: OfflineOwner) => owner.isCurrent() && isOfflineRuntimeScopeActive(scope);
  const entriesOf = (owner: OfflineOwner) =>
    isActive(owner) ? list.all().filter(({ ownerKey }) => ownerKey === owner.ownerKey) : [];
  const withStatus = (wanted: OfflinePaymentStatus) =>
    entriesOf(captureOfflineOwner()).filter(({ status }) => status === wanted);

  const canSubmit = (entry: StripeOfflinePayment): boolean =>
    submitter !== null && isActive(submitter.owner) && entry.ownerKey === submitter.owner.ownerKey;

  /** Every notice comes twice and a flush may run beside it, so the entry is tested at the very last moment. */
  async function submit(
    entry: StripeOfflinePayment,
    ...due: OfflinePaymentStatus[]
  ): Promise<keyof ReconcileFlushResult> {
    if (!submitter || !canSubmit(entry) || !due.includes(entry.status) || underWay.has(entry)) return 'skipped';
    const { submit: send } = submitter;
    const inDoubt = entry.inDoubt === true;
    underWay.add(entry);
    // Before it is sent: after a kill nobody else knows that it was.
    entry.inDoubt = true;
    await list.save();
    if (!canSubmit(entry)) {
      entry.inDoubt = inDoubt;
      underWay.delete(entry);
      return 'skipped';
    }
    const isRecorded = await send(entry, inDoubt).catch(() => false);
    underWay.delete(entry);
    // Also after a refusal: until the next try, the order may be settled in another way.
    entry.inDoubt = !isRecorded;
    entry.status = isRecorded ? 'reconciled' : 'failed';
    entry.reconciledAt = device.clock.now();
    // Now, not at the end of a pass: after a kill, what storage still shows as open is sent again.
    await list.save();
    return isRecorded ? 'forwarded' : 'failed';
  }

  /**
   * For a cashier who records a card that may be waiting here too, having resumed it after its sheet was closed.
   * Once `record` succeeds, nothing is sent from here.
   */
  async function recordByHand(
    paymentIntentId: string,
    record: (fromQueue: QueueOutcome) => Promise<void>,
  ): Promise<void> {
    await list.load();
    const entry = list.all().find(({ localPaymentIntentId }) => localPaymentIntentId === paymentIntentId);
    if (entry && underWay.has(entry)) throw new Error('This payment is still being sent to its order.');

    if (!entry || entry.status === 'reconciled') {
      await record(entry ? 'recorded' : 'not sent');
    } else {
      underWay.add(entry);
      try {
        await record(entry.reconciledAt === null ? 'not sent' : 'failed');
      } finally {
        underWay.delete(entry);
      }
      entry.status = 'reconciled';
      entry.reconciledAt = device.clock.now();
      await list.save();
    }
    await forgetRecordedCard(paymentIntentId);
  }

  function markForwarded(owner: OfflineOwner, notice: ForwardedNotice): StripeOfflinePayment | undefined {
    const entry = entriesOf(owner).find((candidate) => isOutstanding(candidate) && matches(candidate, notice));
    if (entry) {
      entry.localPaymentIntentId = notice.id || entry.localPaymentIntentId;
      entry.status = 'forwarded';
      entry.forwardedAt = device.clock.now();
    }
    return entry;
  }

  async function handleForwardedPaymentIntent({ id, stripeId, metadata }: ReaderPaymentIntent): Promise<void> {
    const notice = { id: id || stripeId || '', correlationId: metadata?.brivel_offline_correlation_id ?? '' };
    const owner = captureOfflineOwner();
    await list.load();
    const entry = markForwarded(owner, notice);
    if (entry) {
      await list.save();
      await submit(entry, 'forwarded');
    } else if (notice.id && !entriesOf(owner).some((settled) => matches(settled, notice))) {
      await unclaimed.remember(notice);
    }
  }

  /**
   * For an order to which the service has matched its card by itself: from here it would be recorded again. It can't have
   * found one that is still on the reader.
   */
  async function settleOrder(orderId: number): Promise<void> {
    await list.load();
    const settled = { status: 'reconciled', reconciledAt: device.clock.now() };
    for (const entry of list.all().filter((one) => one.orderId === orderId && one.status !== 'pending')) {
      Object.assign(entry, settled);
      await forgetRecordedCard(entry.localPaymentIntentId);
    }
    await list.save();
  }

  async function pruneOld(): Promise<void> {
    const oldest = device.clock.now() - RECONCILED_KEPT_MS;
    list.keepOnly(({ status, reconciledAt }) => status !== 'reconciled' || (reconciledAt ?? 0) > oldest);
    await list.save();
  }

  async function flushPendingReconciles(): Promise<ReconcileFlushResult> {
    const owner = captureOfflineOwner();
    await list.load();
    await unclaimed.offer(async (notice) => markForwarded(owner, notice) !== undefined && list.save());

    const result = { forwarded: 0, failed: 0, skipped: 0 };
    for (const entry of list.all()) {
      if (entry.status !== 'reconciled') result[await submit(entry, 'forwarded', 'failed')] += 1;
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
      const known = list.all().find((entry) => matches(entry, names));
      if (!known) list.add(newEntry(payment, ownerKey, forwarded ? 'forwarded' : 'pending'));
      // Handed back by its sheet's caller, who found nobody to record it.
      else if (known.status === 'approved') Object.assign(known, { ownerKey, status: 'forwarded', inDoubt: false });
      await list.save();
    };
  }

  function keptApproval(entry: StripeOfflinePayment): KeptApproval {
    let handingOver = Promise.resolve();

    async function handOver(record: () => unknown): Promise<void> {
      entry.inDoubt = true;
      await list.save();
      await record();
      // Unless the caller has handed it back through the writer.
      if (entry.status === 'approved') entry.status = 'reconciled';
      if (entry.status === 'reconciled') list.keepOnly((other) => other !== entry);
      await list.save();
    }

    async function recordFromHere(): Promise<void> {
      if (entry.status !== 'approved') return;
      entry.status = 'forwarded';
      await list.save();
      if (connectivityStore.isConnected()) await submit(entry, 'forwarded');
    }

    return {
      handOver: (record) => (handingOver = handOver(record)),
      // The caller of `handOver` has heard of its failure.
      giveUp: () => void handingOver.catch(() => undefined).then(recordFromHere),
    };
  }

  /** Take it before the card, like the writer. */
  function createApprovalKeeper(): (payment: TakenCardPayment) => Promise<KeptApproval> {
    const ownerKey = currentOwnerKey();
    return async (payment) => {
      await list.load();
      // A resumed card may be waiting here already, also as another cashier's.
      const known = list.all().find((entry) => entry.localPaymentIntentId === payment.localPaymentIntentId);
      const entry = known ?? newEntry(payment, ownerKey, 'approved');
      if (!known) list.add(entry);
      else if (known.status !== 'reconciled' && !underWay.has(known)) known.status = 'approved';
      await list.save();
      return keptApproval(entry);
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
    createApprovalKeeper,
    enqueue: async (payment: TakenCardPayment): Promise<void> => createPendingPaymentWriter()(payment),
    handleForwardedPaymentIntent,
    handleForwarded: (id: string) => handleForwardedPaymentIntent({ id }),
    flushPendingReconciles,
    pruneOld,

    /** Runs a card's confirmation. To close its sheet doesn't end it: the card may be approved all the same. */
    async whileConfirming<Answer>(orderId: number, confirm: () => Promise<Answer>): Promise<Answer> {
      confirming.add(orderId);
      try {
        return await confirm();
      } finally {
        confirming.delete(orderId);
      }
    },
    isConfirming: (orderId: number): boolean => confirming.has(orderId),

    /**
     * Whether a card of this order was accepted and isn't known to be on it, whoever took it. `resumedIntentId` will not
     * be charged again, unless only the reader knows of it so far.
     */
    async hasUnrecordedCard(orderId: number, resumedIntentId?: string): Promise<boolean> {
      await list.load();
      const isResumed = ({ status, localPaymentIntentId }: StripeOfflinePayment) =>
        status !== 'pending' && localPaymentIntentId === resumedIntentId;
      return list.all().some((entry) => entry.orderId === orderId && isUnrecorded(entry) && !isResumed(entry));
    },

    // Of the current owner.
    getPending: () => withStatus('pending'),
    getForwarded: () => withStatus('forwarded'),
    getFailed: () => withStatus('failed'),
    getOutstandingCount: () => entriesOf(captureOfflineOwner()).filter(isOutstanding).length,
  };
}

export type StripeOfflineReconcileService = ReturnType<typeof createStripeOfflineReconcileService>;
