import { ordersRepository } from '@brivel/api';
import { askToConfirm } from '@brivel/core';
import { numberOr, positiveIdOf, textOf, type UnknownRecord } from '@brivel/core/values';
import { sentLines } from '@brivel/offline';
import type { CashierCheckoutPayload } from '@brivel/records';
import { pickSavedOrderLines, plainCents, plainCentsOf } from '@brivel/sale-rules';
import { getOrderPaymentSummary } from '../balance';
import { refuseIfCardApproved, refuseNewTotalOfPaidOrder } from '../checkout/earlier-approval';
import { dollarText } from '../money-text';

const MOST_SHOWN_LINES = 12;

const wasDeleted = (orderId: number) =>
  new Error(`Order #${orderId} was deleted at another station. Restore it under Orders, or clear this ticket.`);
const hasChanged = (orderId: number) =>
  new Error(`Order #${orderId} was changed at another station, and was left as it is. Review it under Orders.`);

/** The order as it stands at the service. One that was deleted takes neither lines nor money. */
export async function readKeptOrder(orderId: number): Promise<UnknownRecord> {
  const order = await ordersRepository.getAdminOrder(orderId);
  if (order.deleted === true) throw wasDeleted(orderId);
  return order;
}

function contentsOf(order: UnknownRecord): string {
  const lines = pickSavedOrderLines(order).map(
    (line) => `${numberOr(line.quantity, 1)} × ${textOf(line.productName ?? line.name)}`,
  );
  const shown = lines.slice(0, MOST_SHOWN_LINES);
  if (lines.length > shown.length) shown.push(`and ${lines.length - shown.length} more`);
  return [...shown, `Total ${dollarText(numberOr(order.totalAmount, 0))}`].join('\n');
}

interface Change {
  readonly clientOrderKey: string | undefined;
  /** As in "Replace it with this ticket". */
  readonly question: string;
  readonly confirm: string;
}

/** Whether the order holds only what this device has sent. */
const isUntouched = (order: UnknownRecord, clientOrderKey: string | undefined): Promise<boolean> =>
  pickSavedOrderLines(order).length === 0 ? Promise.resolve(true) : sentLines.isOurs(clientOrderKey, order);

/** Shows an order that another station has changed, and goes on only if the cashier wants to lose that. */
async function confirmTouchedOrder(orderId: number, order: UnknownRecord, change: Change): Promise<void> {
  if (await isUntouched(order, change.clientOrderKey)) return;
  const isConfirmed = await askToConfirm({
    title: `Order #${orderId} was changed`,
    message: `Another station has changed it. It now holds:\n${contentsOf(order)}\n\n${change.question}`,
    confirm: change.confirm,
    destructive: true,
  });
  if (!isConfirmed) throw hasChanged(orderId);
}

/** False for an order that is gone already. Fails for one that is or may be paid, or that another station has changed. */
export async function confirmOrderDeletion(orderId: number, clientOrderKey: string): Promise<boolean> {
  const order = await ordersRepository.getAdminOrder(orderId);
  if (order.deleted === true) return false;
  if (order.paid === true) throw new Error(`Order #${orderId} was already paid. Refresh before clearing this cart.`);
  if (getOrderPaymentSummary(order).hasRecordedPayment) {
    throw new Error(
      `Order #${orderId} was paid in part. Take the rest or refund it under Orders before clearing this cart.`,
    );
  }
  // Its payment would have no order to go to.
  await refuseIfCardApproved(orderId);
  const question = 'Delete it with the cart?';
  await confirmTouchedOrder(orderId, order, { clientOrderKey, question, confirm: 'Delete' });
  return true;
}

/** An unchanged total is what the card has paid. */
async function assertMayWrite(orderId: number, order: UnknownRecord, { totalAmount }: CashierCheckoutPayload) {
  if (plainCentsOf(order.totalAmount) !== plainCents(totalAmount)) await refuseNewTotalOfPaidOrder(orderId);
}

/** Fails for an order whose total must stay as it is: it is or may be paid. */
export async function assertTakesCoupon(orderId: number): Promise<void> {
  const order = await readKeptOrder(orderId);
  if (order.paid === true) throw new Error(`Order #${orderId} was already paid. Refresh before applying a coupon.`);
  await refuseNewTotalOfPaidOrder(orderId);
}

async function saveOver(
  orderId: number,
  seen: UnknownRecord,
  payload: CashierCheckoutPayload,
  isWanted = async () => true,
): Promise<unknown> {
  await sentLines.note(payload.clientOrderKey, payload);
  const isUntouchedSince = sentLines.mayRetry(orderId, seen, payload);
  const mayRetry = async () => (await isWanted()) && isUntouchedSince();
  return ordersRepository.saveRunningOrder({ ...payload, id: orderId }, { mayRetry });
}

/**
 * For a save that nobody asked for: it never writes over what is paid, deleted or changed elsewhere. `isWanted` is asked
 * before one that got no answer is sent again.
 */
export async function saveUnlessTouched(payload: CashierCheckoutPayload, isWanted: () => Promise<boolean>) {
  const { clientOrderKey } = payload;
  const orderId = positiveIdOf(payload.id);
  if (orderId === null) {
    await sentLines.note(clientOrderKey, payload);
    return ordersRepository.saveRunningOrder(payload, { mayRetry: isWanted });
  }
  const order = await readKeptOrder(orderId);
  if (order.paid === true || !(await isUntouched(order, clientOrderKey))) throw hasChanged(orderId);
  await assertMayWrite(orderId, order, payload);
  return saveOver(orderId, order, payload, isWanted);
}

/** Writes the ticket over its order, unless somebody else's changes would be lost. */
export async function writeOver(orderId: number, order: UnknownRecord, payload: CashierCheckoutPayload) {
  const { clientOrderKey } = payload;
  await assertMayWrite(orderId, order, payload);
  if (!sentLines.isSame(order, payload)) {
    const question = `Replace it with this ticket (${dollarText(payload.totalAmount)})?`;
    await confirmTouchedOrder(orderId, order, { clientOrderKey, question, confirm: 'Replace' });
  }
  await saveOver(orderId, order, payload);
}
