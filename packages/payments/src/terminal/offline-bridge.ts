import { type CardReaderNotice, device, type ReaderPaymentIntent, type Stop } from '@brivel/device';
import { forwardNativeCard } from '@brivel/offline';
import type { StripeOfflineReconcileService } from '../reconcile';
import type { StripeTerminalService } from './terminal-service';

interface BridgeParts {
  readonly terminalService: () => StripeTerminalService | null;
  readonly reconcileService: () => StripeOfflineReconcileService;
}

/** Passes the reader's news of payments that it stored offline to all who keep such payments. */
export function startStripeOfflineBridge({ terminalService, reconcileService }: BridgeParts): Stop {
  async function handOver(paymentIntent: ReaderPaymentIntent): Promise<void> {
    // The payment may be the ledger's or the reconcile service's, so one's failure must not keep it from the other.
    await forwardNativeCard(paymentIntent).catch((error: unknown) =>
      device.log.warn('A forwarded card payment could not be noted in its ledger.', error),
    );
    await reconcileService().handleForwardedPaymentIntent(paymentIntent);
  }

  function hear(notice: CardReaderNotice): void {
    const service = terminalService();
    if (notice.type === 'offlineStatusChanged') {
      service?.emit({ type: 'offline_status_changed', offlineStatus: notice.status });
    } else if (notice.type === 'forwardingFailed') {
      service?.emit({ type: 'forwarding_error', error: notice.error?.message || 'Stripe offline forwarding failed.' });
    } else if (notice.type === 'paymentForwarded') {
      const { paymentIntent, error } = notice;
      if (error) return service?.emit({ type: 'forwarding_error', error: error.message, paymentIntent });
      service?.emit({ type: 'payment_forwarded', paymentIntent });
      void handOver(paymentIntent);
    }
  }

  void reconcileService().load();
  return device.cardReader.subscribe(hear);
}
