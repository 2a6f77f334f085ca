import {
  captureOfflineOwner,
  isOfflineRuntimeScopeActive,
  type OfflineOwner,
  type OfflineRuntimeScope,
} from '@brivel/core';
import { device, type ReaderPaymentIntent, type Stop } from '@brivel/device';
import type { StripeTerminalService } from '../terminal/terminal-service';
import type { OfflinePaymentStatus, StripeOfflinePayment, TakenCardPayment } from './offline-payment';
import { createPaymentList } from './payment-list';
import type { ForwardedNotice, UnclaimedNotices } from './unclaimed-notices';

/** True when the service has recorded the payment. */
export type ReconcileSubmitFn = (payment: StripeOfflinePayment) => Promise<boolean>;

/** `forwarded` says that Stripe has the payment already. */
export type PendingPaymentWriter = (payment: TakenCardPayment, forwarded?: boolean) => Promise<void>;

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

const isOutstanding = ({ status }: StripeOfflinePayment) => status === 'pending' || status === 'forwarded';

/** Keeps the cards that a reader took and the service hasn't heard of, until each is recorded on its order. */
export function createStripeOfflineReconcileService(scope: OfflineRuntimeScope, unclaimed: UnclaimedNotices) {
  const list = createPaymentList(scope);
  const underWay = new Set<StripeOfflinePayment>();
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
    underWay.add(entry);
    const isRecorded = await submitter.submit(entry).catch(() => false);
    underWay.delete(entry);
    entry.status = isRecorded ? 'reconciled' : 'failed';
    entry.reconciledAt = device.clock.now();
    // Now, not at the end of a pass: after a kill, what storage still shows as open is sent again.
    await list.save();
    return isRecorded ? 'forwarded' : 'failed';
  }

  /**
   * For a cashier who records a card that may be waiting here too, having resumed it after its sheet was closed.
   * `record` is told whether the payment has reached its order from here; once it succeeds, nothing is sent from here.
   */
  async function recordByHand(paymentIntentId: string, record: (isRecorded: boolean) => Promise<void>): Promise<void> {
    await list.load();
    const entry = list.all().find(({ localPaymentIntentId }) => localPaymentIntentId === paymentIntentId);
    if (!entry || entry.status === 'reconciled') return record(entry !== undefined);
    if (underWay.has(entry)) throw new Error('This payment is still being sent to its order.');

    underWay.add(entry);
    try {
      await record(false);
    } finally {
      underWay.delete(entry);
    }
    entry.status = 'reconciled';
    entry.reconciledAt = device.clock.now();
    await list.save();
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

  /** Take it before the card: the payment stays its taker's, whoever stands at the register when the reader answers. */
  function createPendingPaymentWriter(): PendingPaymentWriter {
    const { ownerKey, scope: ownerScope, assertCurrent } = captureOfflineOwner();
    assertCurrent();
    if (ownerScope.key !== scope.key) throw new Error('Offline payment owner changed.');

    return async (payment, forwarded = false) => {
      await list.load();
      // An entry that has had its id from Stripe meanwhile is still known by its correlation id.
      const names = { id: payment.localPaymentIntentId, correlationId: payment.localPaymentIntentId };
      if (!list.all().some((entry) => entry.ownerKey === ownerKey && matches(entry, names))) {
        const now = device.clock.now();
        const status = forwarded ? 'forwarded' : 'pending';
        list.add({
          ...payment,
          ownerKey,
          status,
          storedAt: now,
          forwardedAt: forwarded ? now : null,
          reconciledAt: null,
        });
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
    createPendingPaymentWriter,
    enqueue: async (payment: TakenCardPayment): Promise<void> => createPendingPaymentWriter()(payment),
    handleForwardedPaymentIntent,
    handleForwarded: (id: string) => handleForwardedPaymentIntent({ id }),
    flushPendingReconciles,
    pruneOld,

    // Of the current owner.
    getPending: () => withStatus('pending'),
    getForwarded: () => withStatus('forwarded'),
    getFailed: () => withStatus('failed'),
    getOutstandingCount: () => entriesOf(captureOfflineOwner()).filter(isOutstanding).length,
  };
}

export type StripeOfflineReconcileService = ReturnType<typeof createStripeOfflineReconcileService>;
