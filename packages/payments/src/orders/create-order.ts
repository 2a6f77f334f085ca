import { ordersRepository } from '@brivel/api';
import { asRecord, numberOr } from '@brivel/core/values';
import type { CashierCheckoutPayload } from '@brivel/records';
import type { CannabisDispenseOutcome } from '@brivel/regulator';
import { withSavedMobileCheckout } from './checkout-tags';
import { findClientOrder, type KdsOrderSyncRecord, recoverClientOrder } from './client-order';
import { updateRecoveredUnpaidOrder } from './recovered-order';

export interface OrderCreationOutcome {
  readonly orderId: number;
  /** Set when the order was found by its key instead of being created. */
  readonly recovered: KdsOrderSyncRecord | null;
  /** The dispense that a found order already has, so that no second one is submitted. */
  readonly reusedCompliance: CannabisDispenseOutcome;
}

export function parseOrderId(reply: unknown, existingId?: number | null): number | null {
  const { id, orderId } = asRecord(reply);
  const number = numberOr(id ?? orderId ?? existingId, 0);
  return number > 0 ? number : null;
}

function outcomeOf(reply: unknown, existingId?: number): OrderCreationOutcome {
  const orderId = parseOrderId(reply, existingId);
  if (orderId === null) throw new Error('Checkout did not return an order id.');
  return { orderId, recovered: null, reusedCompliance: null };
}

function create(payload: CashierCheckoutPayload, useSaveRoute: boolean): Promise<unknown> {
  const { clientOrderKey } = payload;
  const keyFor = (route: string) => (clientOrderKey ? { idempotencyKey: `${clientOrderKey}:${route}` } : undefined);
  return useSaveRoute
    ? ordersRepository.saveRunningOrder(payload, keyFor('save'))
    : ordersRepository.createCashierCheckout(payload, keyFor('checkout'));
}

const asFound = (recovered: KdsOrderSyncRecord): OrderCreationOutcome => ({
  orderId: recovered.orderId,
  recovered,
  reusedCompliance: null,
});

async function broughtUpToDate(payload: CashierCheckoutPayload, found: KdsOrderSyncRecord) {
  const { orderId } = found;
  const reusedCompliance = await withSavedMobileCheckout(orderId, () => updateRecoveredUnpaidOrder(payload, orderId));
  return { ...asFound(found), reusedCompliance };
}

/** One ticket, one order: however often this is asked, and whatever became of the tries before. */
export async function createOrRecoverOrder(
  payload: CashierCheckoutPayload,
  existingId: number | null,
  useSaveRoute: boolean,
): Promise<OrderCreationOutcome> {
  if (existingId !== null) {
    return outcomeOf(await ordersRepository.saveRunningOrder({ ...payload, id: existingId }), existingId);
  }

  const earlier = await findClientOrder(payload);
  if (earlier?.paid) return asFound(earlier);
  if (earlier) return broughtUpToDate(payload, useSaveRoute ? { ...earlier, kdsTicketState: 'COMMITTED' } : earlier);

  try {
    return outcomeOf(await create(payload, useSaveRoute));
  } catch (error) {
    const found = await recoverClientOrder(error, payload.storeId, payload.clientOrderKey);
    return found.paid || useSaveRoute ? asFound(found) : broughtUpToDate(payload, found);
  }
}
