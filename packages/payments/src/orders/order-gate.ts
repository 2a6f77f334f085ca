import { cashierApi, hasHttpStatus, ordersRepository, wasCarriedOut, wasRefused } from '@brivel/api';
import { askToConfirm } from '@brivel/core';
import { numberOr, positiveIdOf, textOf, type UnknownRecord } from '@brivel/core/values';
import { type CreationRoute, creationKey, sentLines } from '@brivel/offline';
import type { CashierCheckoutPayload } from '@brivel/records';
import {
  parseOrderIdFromSaveResponse,
  pickSavedOrderLines,
  plainCents,
  plainCentsOf,
  soldText,
} from '@brivel/sale-rules';
import { getOrderPaymentSummary } from '../balance';
import { refuseIfCardApproved, refuseNewTotalOfPaidOrder } from '../checkout/earlier-approval';
import { dollarText } from '../money-text';
import { OrderChangedError } from './shown-order';

const MOST_SHOWN_LINES = 12;

const wasDeleted = (orderId: number) =>
  new Error(`Order #${orderId} was deleted at another station. Restore it under Orders, or clear this ticket.`);
const hasChanged = (orderId: number) =>
  new Error(`Order #${orderId} was changed at another station, and was left as it is. Review it under Orders.`);

/** One that the service no longer has, say since a merge, is as good as deleted. Else its ticket could never end. */
async function readOrder(orderId: number): Promise<UnknownRecord> {
  try {
    return await ordersRepository.getAdminOrder(orderId);
  } catch (error) {
    if (hasHttpStatus(error, 404)) return { deleted: true };
    throw error;
  }
}

/** The order as it stands at the service. One that was deleted takes neither lines nor money. */
export async function readKeptOrder(orderId: number): Promise<UnknownRecord> {
  const order = await readOrder(orderId);
  if (order.deleted === true) throw wasDeleted(orderId);
  return order;
}

function contentsOf(order: UnknownRecord): string {
  const lines = pickSavedOrderLines(order).map(
    (line) => `${numberOr(line.quantity, 1)} × ${textOf(line.productName ?? line.name)}`,
  );
  const shown = lines.slice(0, MOST_SHOWN_LINES);
  if (lines.length > shown.length) shown.push(`and ${lines.length - shown.length} more`);
  const amountText = (name: string, amount: unknown) => `${name} ${dollarText(numberOr(amount, 0))}`;
  if (plainCentsOf(order.discount) > 0) shown.push(amountText('Discount', order.discount));
  if (plainCentsOf(order.tips) > 0) shown.push(amountText('Tip', order.tips));
  return [...shown, amountText('Total', order.totalAmount)].join('\n');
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
  const question = 'Delete it with the cart?';
  await confirmTouchedOrder(orderId, order, { clientOrderKey, question, confirm: 'Delete' });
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
  const wasUntouched = await isUntouched(order, clientOrderKey);
  if (!isWanted()) return;
  try {
    await cashierApi.orderManagement.applyDiscount(orderId, couponId, amount);
  } finally {
    // The new total is no other station's, also when only the answer was lost. If it can't be read, the cashier is asked
    // once more than is needed.
    const discounted = wasUntouched && (await readOrder(orderId).catch(() => null));
    // Repeated, the request may have taken minutes, and another station's new lines or tip aren't this ticket's.
    const isOtherwiseSame =
      discounted &&
      soldText(discounted) === soldText(order) &&
      plainCentsOf(discounted.tips) === plainCentsOf(order.tips);
    if (isOtherwiseSame) await sentLines.note(clientOrderKey, discounted);
  }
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
  try {
    return await ordersRepository.saveRunningOrder({ ...payload, id: orderId }, { mayRetry });
  } catch (error) {
    // It arrived, though its first answer was lost.
    if (wasCarriedOut(error)) return undefined;
    throw error;
  }
}

/**
 * Asks for a ticket's order, by the route and the key of its first creation: the service then knows one that arrived
 * unanswered, or that is still on its way. What it repeats may be its answer to other lines.
 */
export async function sendCreation(
  payload: CashierCheckoutPayload,
  wanted: CreationRoute,
  mayRetry?: () => Promise<boolean>,
) {
  const { clientOrderKey } = payload;
  const earlier = await sentLines.note(clientOrderKey, payload, wanted);
  function send(route: CreationRoute): Promise<unknown> {
    const options = { idempotencyKey: clientOrderKey && creationKey(clientOrderKey, route), mayRetry };
    return route === 'save'
      ? ordersRepository.saveRunningOrder(payload, options)
      : ordersRepository.createCashierCheckout(payload, options);
  }
  try {
    return { reply: await send(earlier ?? wanted), isRepeated: earlier !== undefined };
  } catch (error) {
    // A service that refuses the kitchen's sends would otherwise let no ticket be paid.
    if (!earlier || earlier === wanted || !wasRefused(error)) throw error;
    return { reply: await send(wanted), isRepeated: false };
  }
}

/**
 * For a save that nobody asked for: it never writes over what is paid, deleted or changed elsewhere. `isWanted` is asked
 * before one that got no answer is sent again.
 */
export async function saveUnlessTouched(
  payload: CashierCheckoutPayload,
  isWanted: () => Promise<boolean>,
): Promise<unknown> {
  const { clientOrderKey } = payload;
  const orderId = positiveIdOf(payload.id);
  if (orderId === null) {
    const { reply, isRepeated } = await sendCreation(payload, 'save', isWanted);
    const id = parseOrderIdFromSaveResponse(reply);
    return isRepeated && id !== null ? saveUnlessTouched({ ...payload, id }, isWanted) : reply;
  }
  const order = await readKeptOrder(orderId);
  if (order.paid === true) throw hasChanged(orderId);
  if (!(await isUntouched(order, clientOrderKey))) {
    throw new OrderChangedError(
      `Order #${orderId} was changed at another station. The kitchen gets new items once you save this ticket.`,
    );
  }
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
