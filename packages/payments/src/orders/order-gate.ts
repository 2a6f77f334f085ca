import { cashierApi, ordersRepository, wasCarriedOut } from '@brivel/api';
import { askToConfirm } from '@brivel/core';
import { device } from '@brivel/device';
import { positiveIdOf, type UnknownRecord } from '@brivel/core/values';
import { readOrder, sendCreation, sentLines } from '@brivel/offline';
import type { CashierCheckoutPayload } from '@brivel/records';
import { orderContents, parseOrderIdFromSaveResponse, plainCents, plainCentsOf, soldText } from '@brivel/sale-rules';
import { getOrderPaymentSummary } from '../balance';
import { refuseIfCardApproved, refuseNewTotalOfPaidOrder } from '../checkout/earlier-approval';
import { dollarText } from '../money-text';
import { assertAsShown, isSameOrder, LookAgainError } from './shown-order';

/** By whom can't be told: also on this device, an order can be changed under Orders while its ticket is open. */
const ELSEWHERE = 'under Orders or at another station';

const wasDeleted = (orderId: number) =>
  new Error(`Order #${orderId} was deleted ${ELSEWHERE}. Restore it under Orders, or clear this ticket.`);
const hasChanged = (orderId: number) =>
  new Error(`Order #${orderId} was changed ${ELSEWHERE}, and was left as it is. Review it under Orders.`);

/** The order as it stands at the service. One that was deleted takes neither lines nor money. */
export async function readKeptOrder(orderId: number): Promise<UnknownRecord> {
  const order = await readOrder(orderId);
  if (order.deleted === true) throw wasDeleted(orderId);
  return order;
}

/** Shows an order that was changed elsewhere, and goes on only if the cashier wants to lose that. */
async function confirmTouchedOrder(
  order: UnknownRecord,
  ticket: Pick<CashierCheckoutPayload, 'clientOrderKey'>,
  { question, confirm }: { readonly question: string; readonly confirm: string },
): Promise<void> {
  if (await sentLines.isOurs(order, ticket)) return;
  const orderId = Number(order.id);
  const isConfirmed = await askToConfirm({
    title: `Order #${orderId} was changed`,
    message: `It was changed ${ELSEWHERE}. It now holds:\n${orderContents(order)}\n\n${question}`,
    confirm,
    destructive: true,
  });
  if (!isConfirmed) throw hasChanged(orderId);
  // The question may have stood there for minutes.
  const now = await readOrder(orderId);
  assertAsShown({ id: orderId }, now, () => isSameOrder(order, now));
  await sentLines.note({ ...order, clientOrderKey: ticket.clientOrderKey });
}

/** False for an order that is gone already. Fails for one that is or may be paid, or that was changed elsewhere. */
export async function confirmOrderDeletion(orderId: number, clientOrderKey: string): Promise<boolean> {
  const order = await readOrder(orderId);
  if (order.deleted === true) return false;
  if (order.paid === true) throw new Error(`Order #${orderId} was already paid. Refresh before clearing this cart.`);
  if (getOrderPaymentSummary(order).hasRecordedPayment) {
    throw new Error(
      `Order #${orderId} was paid in part. Take the rest or delete it under Orders before clearing this cart.`,
    );
  }
  // Its payment would have no order to go to.
  await refuseIfCardApproved(orderId);
  await confirmTouchedOrder(order, { clientOrderKey }, { question: 'Delete it with the cart?', confirm: 'Delete' });
  return true;
}

/** An unchanged total is what the card has paid. */
async function assertMayWrite(orderId: number, order: UnknownRecord, { totalAmount }: CashierCheckoutPayload) {
  if (plainCentsOf(order.totalAmount) !== plainCents(totalAmount)) await refuseNewTotalOfPaidOrder(orderId);
}

interface PricedCoupon {
  readonly couponId: number;
  readonly amount: number;
}

/** Discounts a ticket's order. Fails for one whose total must stay as it is: it is or may be paid. */
export async function putCouponOn(
  orderId: number,
  clientOrderKey: string | undefined,
  { couponId, amount }: PricedCoupon,
  isWanted: () => boolean,
): Promise<void> {
  const order = await readKeptOrder(orderId);
  if (order.paid === true) throw new Error(`Order #${orderId} was already paid. Refresh before applying a coupon.`);
  await refuseNewTotalOfPaidOrder(orderId);
  const wasOurs = await sentLines.isOurs(order, { clientOrderKey });
  if (!isWanted()) return;
  try {
    await cashierApi.orderManagement.applyDiscount(orderId, couponId, amount);
  } finally {
    // The new total is this ticket's, also when only the answer was lost. If it can't be read, the cashier is asked once
    // more than is needed.
    const now = wasOurs && (await readOrder(orderId).catch(() => null));
    // Repeated, the request may have taken minutes, and new lines or another tip aren't this ticket's.
    const isOtherwiseSame =
      now && soldText(now) === soldText(order) && plainCentsOf(now.tips) === plainCentsOf(order.tips);
    if (isOtherwiseSame) await sentLines.note({ ...now, clientOrderKey });
  }
}

async function saveOver(
  orderId: number,
  payload: CashierCheckoutPayload,
  isWanted = async () => true,
): Promise<unknown> {
  await sentLines.note({ ...payload, id: orderId });
  const isUntouchedSince = sentLines.mayRetry(orderId, payload);
  const mayRetry = async () => (await isWanted()) && isUntouchedSince();
  try {
    return await ordersRepository.saveRunningOrder({ ...payload, id: orderId }, { mayRetry });
  } catch (error) {
    // It arrived, though its first answer was lost.
    if (wasCarriedOut(error)) return undefined;
    throw error;
  }
}

/**
 * For a save that nobody asked for: it never writes over what was paid, deleted or changed elsewhere. `isWanted` is asked
 * before one that got no answer is sent again.
 */
export async function saveUnlessTouched(
  payload: CashierCheckoutPayload,
  isWanted: () => Promise<boolean>,
): Promise<unknown> {
  const orderId = positiveIdOf(payload.id);
  if (orderId === null) {
    const creation = { route: 'save', idempotencyKey: device.randomUUID(), order: payload } as const;
    const isRepeated = await sentLines.hasSent(payload.clientOrderKey);
    const reply = await sendCreation(creation, ordersRepository, isWanted);
    const id = parseOrderIdFromSaveResponse(reply);
    return isRepeated && id !== null ? saveUnlessTouched({ ...payload, id }, isWanted) : reply;
  }
  const order = await readKeptOrder(orderId);
  if (order.paid === true) throw hasChanged(orderId);
  if (!(await sentLines.isOurs(order, payload))) {
    throw new LookAgainError(
      `Order #${orderId} was changed ${ELSEWHERE}. The kitchen gets new items once you save this ticket.`,
    );
  }
  await assertMayWrite(orderId, order, payload);
  return saveOver(orderId, payload, isWanted);
}

/** Fails unless the order holds what this device has sent, or the cashier gives up the rest. */
export function confirmReplacement(
  order: UnknownRecord,
  ticket: Pick<CashierCheckoutPayload, 'clientOrderKey' | 'totalAmount'>,
): Promise<void> {
  const question = `Replace it with this ticket (${dollarText(ticket.totalAmount)})?`;
  return confirmTouchedOrder(order, ticket, { question, confirm: 'Replace' });
}

export async function writeOver(orderId: number, order: UnknownRecord, payload: CashierCheckoutPayload) {
  await assertMayWrite(orderId, order, payload);
  await confirmReplacement(order, payload);
  await saveOver(orderId, payload);
}
