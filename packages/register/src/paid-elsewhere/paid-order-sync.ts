import { brivelApi, ordersRepository } from '@brivel/api';
import { authStore, connectivityStore, createExclusive, isAppInForeground } from '@brivel/core';
import { isPositiveId, positiveIdOf, type UnknownRecord } from '@brivel/core/values';
import { sentLines } from '@brivel/offline';
import { confirmReplacement } from '@brivel/payments';
import { getDisplayError } from '../display-error';
import { totalsOf } from '../sale-terms/ticket-totals';
import type { Holdings } from '../state/holdings';
import { areSame } from '../state/remember';
import { storeIdOf } from '../state/store-facts';

const POLL_EVERY_MS = 5000;

export interface PaidOrderSyncParts {
  readonly isTokenConfigured: () => boolean;
  readonly onPaidElsewhere: (orderId: number, order: UnknownRecord) => void;
}

async function findOrder(storeId: number, clientOrderKey: string, orderId: number | null): Promise<UnknownRecord> {
  if (orderId !== null) return ordersRepository.getAdminOrder(orderId);
  const lookup = await brivelApi.orders.fetchKdsOrderSync(storeId, clientOrderKey);
  if (!lookup?.found) return {};
  const paidId = lookup.paid === true ? positiveIdOf(lookup.orderId) : null;
  // Only the order itself says what it came to. Its payment counts without that too.
  const paidOrder = paidId === null ? null : await ordersRepository.getAdminOrder(paidId).catch(() => null);
  return { ...paidOrder, id: lookup.orderId, paid: lookup.paid };
}

/**
 * Keeps asking whether the order behind the open ticket has been paid at another station. While the customer is charged, a
 * change of it is shown before the money is counted.
 */
export function watchPaidOrder(register: Holdings, { isTokenConfigured, onPaidElsewhere }: PaidOrderSyncParts): void {
  function readWatch() {
    const { isFocused, status, snapshot, ticket, chargeStep } = register.getState();
    // Also after a failed payment, which the guest may then make at another station.
    const enabled = isFocused && status !== 'loading' && connectivityStore.isConnected() && isTokenConfigured();
    // The service knows nothing of an id that this device gave.
    const orderId = isPositiveId(ticket.latestOrderId) ? ticket.latestOrderId : null;
    const { tenantSlug } = authStore.getState();
    const isCharged = chargeStep !== null;
    return [
      enabled,
      storeIdOf(snapshot),
      ticket.clientOrderKey,
      orderId,
      ticket.cart.length,
      isCharged,
      tenantSlug,
    ] as const;
  }

  async function showIfChanged(order: UnknownRecord, mayAct: () => boolean): Promise<void> {
    const { snapshot, ticket } = register.getState();
    const { clientOrderKey } = ticket;
    // An earlier version noted nothing of what it sent. Then the payment compares the lines.
    if (order.deleted === true || !(await sentLines.hasSent(clientOrderKey))) return;
    try {
      await confirmReplacement(order, { clientOrderKey, totalAmount: totalsOf(snapshot, ticket).total });
    } catch (error) {
      if (!mayAct()) return;
      register.setChargeStep(null);
      register.setTicketError(getDisplayError(error));
    }
  }

  register.reactor.react(readWatch, (run, watched) => {
    const [enabled, storeId, clientOrderKey, orderId, lineCount, isCharged] = watched;
    if (!enabled || storeId === null || lineCount === 0) return;
    const asking = createExclusive();
    const mayAct = () => run.isCurrent() && areSame(readWatch(), watched) && !register.isPaymentInProgress();

    const poll = async () => {
      const release = mayAct() && isAppInForeground() ? asking.take() : null;
      if (!release) return;
      // The next poll asks again.
      const order = await findOrder(storeId, clientOrderKey, orderId).catch(() => null);
      const isWanted = order !== null && mayAct();
      if (isWanted) register.followTable(order);
      if (isWanted && isCharged && orderId !== null && order.paid !== true) await showIfChanged(order, mayAct);
      release();
      const paidOrderId = order?.paid === true ? positiveIdOf(order.id) : null;
      if (isWanted && paidOrderId !== null) onPaidElsewhere(paidOrderId, order);
    };
    void poll();
    run.every(POLL_EVERY_MS, () => void poll());
    run.onForeground(() => void poll());
  });
}
