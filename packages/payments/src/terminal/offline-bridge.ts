import { tell } from '@brivel/core';
import { type CardReaderNotice, device, type ReaderPaymentIntent, type Stop } from '@brivel/device';
import { forwardNativeCard } from '@brivel/offline';
import { logStripePaymentIssue, normalizeStripePaymentIssue } from '../issues';
import { centsText } from '../money-text';
import type { StripeOfflineReconcileService } from '../reconcile';
import { noteHeldPayments } from './held-payments';
import type { StripeTerminalService } from './terminal-service';

interface BridgeParts {
  readonly terminalService: () => StripeTerminalService | null;
  readonly reconcileService: () => StripeOfflineReconcileService;
}

/**
 * Why Stripe has turned down a card that the reader had stored, or undefined. After any other failure the reader tries
 * the upload again.
 */
function declineOf({ paymentIntent, error }: CardReaderNotice & { readonly type: 'paymentForwarded' }) {
  const fallbackMessage = 'Stripe declined this card when it was uploaded.';
  const issue = normalizeStripePaymentIssue(error, { fallbackMessage, paymentIntent });
  const isOver = paymentIntent.status === 'requiresPaymentMethod' || paymentIntent.status === 'canceled';
  if (!isOver && issue.kind !== 'declined') return undefined;
  logStripePaymentIssue('offline card upload', issue, { brivel_order_id: paymentIntent.metadata?.brivel_order_id });
  return issue.message;
}

/**
 * The customer has left with the goods, and nobody waits for this news. An order that was online takes the card as paid
 * while the reader still holds it.
 */
function tellOfDecline({ amount, metadata }: ReaderPaymentIntent, reason: string): void {
  const order = metadata?.brivel_order_id;
  const card = `Its card${amount ? ` for ${centsText(amount)}` : ''} was stored offline, and declined when it was uploaded.`;
  const whatNow = order ? 'The order may show as paid all the same.' : 'Review device work.';
  void tell(order ? `Order #${order} got no money` : 'An offline sale got no money', `${card} ${reason} ${whatNow}`);
}

/** Passes the reader's news of payments that it stored offline to all who keep such payments. */
export function startStripeOfflineBridge({ terminalService, reconcileService }: BridgeParts): Stop {
  async function handOver(paymentIntent: ReaderPaymentIntent, declinedBecause?: string): Promise<void> {
    const isNoted = await forwardNativeCard(paymentIntent, declinedBecause).catch((error: unknown) =>
      device.log.warn('A forwarded card payment could not be noted in its ledger.', error),
    );
    // What the ledger couldn't note waits there for another try.
    if (!isNoted) await reconcileService().handleForwardedPaymentIntent(paymentIntent, declinedBecause);
  }

  function hear(notice: CardReaderNotice): void {
    const service = terminalService();
    if (notice.type === 'offlineStatusChanged') {
      noteHeldPayments(notice.status);
      service?.emit({ type: 'offline_status_changed', offlineStatus: notice.status });
    } else if (notice.type === 'forwardingFailed') {
      service?.emit({ type: 'forwarding_error', error: notice.error?.message || 'Stripe offline forwarding failed.' });
    } else if (notice.type === 'paymentForwarded') {
      const { paymentIntent, error } = notice;
      const declinedBecause = declineOf(notice);
      if (error || declinedBecause) {
        service?.emit({ type: 'forwarding_error', error: error?.message ?? declinedBecause ?? '', paymentIntent });
      } else service?.emit({ type: 'payment_forwarded', paymentIntent });
      if (declinedBecause) tellOfDecline(paymentIntent, declinedBecause);
      if (declinedBecause || !error) void handOver(paymentIntent, declinedBecause);
    }
  }

  void reconcileService().load();
  return device.cardReader.subscribe(hear);
}
