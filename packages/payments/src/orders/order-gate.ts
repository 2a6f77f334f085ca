import { cashierApi, ordersRepository, wasCarriedOut } from '@brivel/api';
import { askToConfirm, CANCEL_BUTTON, choose } from '@brivel/core';
import { device, type Dialog } from '@brivel/device';
import { positiveIdOf, type UnknownRecord } from '@brivel/core/values';
import { hasPayment, isSameSale, readOrder, sendCreation, sentLines } from '@brivel/offline';
import type { CashierCheckoutPayload } from '@brivel/records';
import { orderContents, parseOrderIdFromSaveResponse, plainCents, plainCentsOf, soldText } from '@brivel/sale-rules';
import { refuseIfCardApproved, refuseNewTotalOfPaidOrder } from '../checkout/earlier-approval';
import { dollarText } from '../money-text';
import { assertAsShown, isSameOrder, LookAgainError } from './shown-order';

/** By whom can't be told: also on this device, an order can be changed under Orders while its ticket is open. */
const ELSEWHERE = 'under Orders or at another station';

const wasDeleted = (orderId: number) =>
  new LookAgainError(
    `Order #${orderId} was deleted or merged ${ELSEWHERE}. Clear this ticket if another order has its items, or restore the order under Orders.`,
  );
const hasChanged = (orderId: number) =>
  new Error(`Order #${orderId} was changed ${ELSEWHERE}, and was left as it is. Review it under Orders.`);

const staysAsItIs = (orderId: number) =>
  new LookAgainError(
    `Order #${orderId} was paid in part, and stays as it is. Take the rest or make changes under Orders, or remove the items at the register to free it.`,
  );

/** The order as it stands at the service. One that was deleted takes neither lines nor money. */
export async function readKeptOrder(orderId: number): Promise<UnknownRecord> {
  const order = await readOrder(orderId);
  if (order.deleted === true) throw wasDeleted(orderId);
  return order;
}

const KEEP = { text: 'Keep the order', answer: 'keep' } as const;

/** Shows an order that was changed elsewhere, and goes on only if the cashier wants to lose that. False to keep it. */
async function confirmTouchedOrder(
  order: UnknownRecord,
  ticket: Pick<CashierCheckoutPayload, 'clientOrderKey'>,
  question: string,
  ...ways: Dialog<'keep' | 'confirm'>['buttons']
): Promise<boolean> {
  if (await sentLines.isOurs(order, ticket)) return true;
  const orderId = Number(order.id);
  const answer = await choose<'cancel' | 'keep' | 'confirm'>({
    title: `Order #${orderId} was changed`,
    message: `It was changed ${ELSEWHERE}. It now holds:\n${orderContents(order)}\n\n${question}`,
    buttons: [CANCEL_BUTTON, ...ways],
    dismissAnswer: 'cancel',
  });
  if (answer === 'cancel') throw hasChanged(orderId);
  if (answer === 'keep') return false;
  // The question may have stood there for minutes.
  const now = await readOrder(orderId);
  assertAsShown({ id: orderId }, now, () => isSameOrder(order, now));
  await sentLines.noteHeld({ ...order, clientOrderKey: ticket.clientOrderKey });
  return true;
}

/** False for an order that is gone already, or is to stay. Fails for one that is or may be paid. */
export async function confirmOrderDeletion(orderId: number, clientOrderKey: string): Promise<boolean> {
  const order = await readOrder(orderId);
  if (order.deleted === true) return false;
  if (order.paid === true) throw new Error(`Order #${orderId} was already paid. Refresh before clearing this cart.`);
  if (hasPayment(order)) {
    const isKept = await askToConfirm({
      title: `Order #${orderId} was paid in part`,
      message: `It can't be deleted with the cart. It holds:\n${orderContents(order)}\n\nKeep it, and take the rest under Orders?`,
      confirm: KEEP.text,
    });
    if (isKept) return false;
    throw staysAsItIs(orderId);
  }
  // Its payment would have no order to go to.
  await refuseIfCardApproved(orderId);
  const deletion = { text: 'Delete', answer: 'confirm', style: 'destructive' } as const;
  return confirmTouchedOrder(order, { clientOrderKey }, 'Delete it with the cart?', KEEP, deletion);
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
  if (hasPayment(order)) throw staysAsItIs(orderId);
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
    if (isOtherwiseSame) await sentLines.noteHeld({ ...now, clientOrderKey });
  }
}

/** False for an order that is paid in part and holds the ticket already. One that lacks any of it can't be given more. */
function takesChanges(order: UnknownRecord, ticket: UnknownRecord): boolean {
  if (!hasPayment(order)) return true;
  if (!isSameSale(order, ticket)) throw staysAsItIs(Number(order.id));
  return false;
}

async function saveOver(
  orderId: number,
  payload: CashierCheckoutPayload,
  isWanted = async () => true,
): Promise<unknown> {
  const order = { ...payload, id: orderId };
  await sentLines.note(order);
  const isUntouchedSince = sentLines.mayRetry(orderId, payload);
  const mayRetry = async () => (await isWanted()) && isUntouchedSince();
  const reply = await ordersRepository.saveRunningOrder(order, { mayRetry }).catch((error: unknown) => {
    // It arrived, though its first answer was lost.
    if (!wasCarriedOut(error)) throw error;
  });
  await sentLines.noteHeld(order);
  return reply;
}

/** On `device.events`, with the id of an order that has followed its ticket without being asked to. */
export const ORDER_FOLLOWED_EVENT = 'brivel:order-followed';

/**
 * For a save that nobody asked for: it never writes over what was paid, deleted or changed elsewhere. `isWanted` is asked
 * before it writes over an order, and before a save that got no answer is sent again.
 */
export async function saveUnlessTouched(
  payload: CashierCheckoutPayload,
  isWanted: () => Promise<boolean>,
  known?: UnknownRecord,
): Promise<unknown> {
  const orderId = positiveIdOf(payload.id);
  if (orderId === null) {
    const creation = { route: 'save', idempotencyKey: device.randomUUID(), order: payload } as const;
    const isRepeated = await sentLines.hasSent(payload.clientOrderKey);
    const reply = await sendCreation(creation, ordersRepository, isWanted);
    const id = parseOrderIdFromSaveResponse(reply);
    return isRepeated && id !== null ? saveUnlessTouched({ ...payload, id }, isWanted) : reply;
  }
  const order = known ?? (await readKeptOrder(orderId));
  if (order.paid === true) throw hasChanged(orderId);
  if (!takesChanges(order, payload)) return undefined;
  if (!(await sentLines.isOurs(order, payload))) {
    throw new LookAgainError(
      `Order #${orderId} was changed ${ELSEWHERE}. What is new on this ticket is sent once you save it.`,
    );
  }
  await assertMayWrite(orderId, order, payload);
  if (!(await isWanted())) throw new Error(`Order #${orderId} was left as it is.`);
  const reply = await saveOver(orderId, payload, isWanted);
  device.events.emit(ORDER_FOLLOWED_EVENT, orderId);
  return reply;
}

/**
 * Whether the ticket is still to be written. Fails unless the order holds what this device has sent, or the cashier gives
 * up the rest.
 */
export async function confirmReplacement(
  order: UnknownRecord,
  ticket: Pick<CashierCheckoutPayload, 'clientOrderKey' | 'totalAmount'>,
): Promise<boolean> {
  if (!takesChanges(order, ticket)) return false;
  const question = `Replace it with this ticket (${dollarText(ticket.totalAmount)})?`;
  return confirmTouchedOrder(order, ticket, question, { text: 'Replace', answer: 'confirm', style: 'destructive' });
}

export async function writeOver(orderId: number, order: UnknownRecord, payload: CashierCheckoutPayload) {
  await assertMayWrite(orderId, order, payload);
  if (await confirmReplacement(order, payload)) await saveOver(orderId, payload);
}
