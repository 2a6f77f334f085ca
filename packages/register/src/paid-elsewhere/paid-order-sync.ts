import { brivelApi, ordersRepository } from '@brivel/api';
import { authStore, connectivityStore, createExclusive, isAppInForeground } from '@brivel/core';
import { asRecord, isPositiveId, positiveIdOf } from '@brivel/core/values';
import type { Holdings } from '../state/holdings';
import { areSame } from '../state/remember';
import { storeIdOf } from '../state/store-facts';

const POLL_EVERY_MS = 5000;

export interface PaidOrderSyncParts {
  readonly isTokenConfigured: () => boolean;
  readonly onPaidElsewhere: (orderId: number) => void;
}

async function findPaidOrder(storeId: number, clientOrderKey: string, orderId: number | null): Promise<number | null> {
  if (orderId !== null) return asRecord(await ordersRepository.getAdminOrder(orderId)).paid === true ? orderId : null;
  const lookup = await brivelApi.orders.fetchKdsOrderSync(storeId, clientOrderKey);
  return lookup?.found && lookup.paid === true ? positiveIdOf(lookup.orderId) : null;
}

/** Keeps asking whether the order behind the open ticket has been paid at another station. */
export function watchPaidOrder(register: Holdings, { isTokenConfigured, onPaidElsewhere }: PaidOrderSyncParts): void {
  function readWatch() {
    const { isFocused, status, snapshot, ticket } = register.getState();
    // Also after a failed payment, which the guest may then make at another station.
    const enabled = isFocused && status !== 'loading' && connectivityStore.isConnected() && isTokenConfigured();
    // The service knows nothing of an id that this device gave.
    const orderId = isPositiveId(ticket.latestOrderId) ? ticket.latestOrderId : null;
    const { tenantSlug } = authStore.getState();
    return [enabled, storeIdOf(snapshot), ticket.clientOrderKey, orderId, ticket.cart.length, tenantSlug] as const;
  }

  register.reactor.react(readWatch, (run, watched) => {
    const [enabled, storeId, clientOrderKey, orderId, lineCount] = watched;
    if (!enabled || storeId === null || lineCount === 0) return;
    const asking = createExclusive();
    const mayAct = () => run.isCurrent() && areSame(readWatch(), watched) && !register.isPaymentInProgress();

    const poll = async () => {
      const release = mayAct() && isAppInForeground() ? asking.take() : null;
      if (!release) return;
      // The next poll asks again.
      const paidOrderId = await findPaidOrder(storeId, clientOrderKey, orderId).catch(() => null);
      release();
      if (paidOrderId !== null && mayAct()) onPaidElsewhere(paidOrderId);
    };
    void poll();
    run.every(POLL_EVERY_MS, () => void poll());
    run.onForeground(() => void poll());
  });
}
