import {
  brivelApi,
  createRequestKeeper,
  httpClient,
  type RequestKind,
  splitRepository,
  UnansweredRequestError,
} from '@brivel/api';
import { positiveIdOf, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { SavedOrder } from '@brivel/records';
import {
  buildPartialPayment,
  mapSavedOrderItem,
  normalizeMobileSavedOrder,
  plainCents,
  plainCentsOf,
  randomCharacters,
  savedDiscountedPrice,
  savedOrderItemUnitPrice,
  type SavedLineUpdate,
  type SplitCheckPayload,
  type SplitOrder,
  type SplitTender,
  sumOf,
} from '@brivel/sale-rules';
import { getOrderTip } from './order-actions/order-money';
import { fetchSavedOrder, orderManagementRepository, type OrderItemPayload } from './load-and-save';

// What is asked of a saved order, and counts once however often it has to be sent. `order` is always as the person who
// asks sees it: a request that is in there already is not sent again, so the next one is meant.

interface OnOrder {
  readonly orderId: number;
}

interface OrderRequestKind<Asked, Seen> extends Omit<RequestKind<Asked, Seen>, 'look'> {
  readonly seenIn: (order: SavedOrder, asked: Asked) => Seen;
}

type Post = (idempotencyKey: string) => Promise<unknown>;

function orderRequests<Asked extends OnOrder, Seen>({ seenIn, ...kind }: OrderRequestKind<Asked, Seen>) {
  const keeper = createRequestKeeper<Asked, Seen>({
    ...kind,
    look: async (asked) => seenIn(await fetchSavedOrder(asked.orderId), asked),
  });
  const send = (order: SavedOrder, asked: Asked, post: Post) => keeper.send(asked, seenIn(order, asked), post);
  const isCarriedOut = (order: SavedOrder, asked: Asked) => keeper.isCarriedOut(asked, seenIn(order, asked));
  return {
    send,
    isCarriedOut,
    /** `check` looks at the order first, and would take an earlier send that has arrived for somebody else's change. */
    async sendChecked(order: SavedOrder, asked: Asked, check: () => Promise<void>, post: Post): Promise<void> {
      if (await isCarriedOut(order, asked)) return;
      await check();
      await send(order, asked, post);
    },
    giveUp: keeper.giveUp,
    settle: (order: SavedOrder) => keeper.settle((asked) => (asked.orderId === order.id ? seenIn(order, asked) : null)),
  };
}

/** In dollars. The tip is part of the amount. */
export interface PaymentRefundRequest {
  readonly orderPaymentId: number;
  readonly amount: number;
  readonly tipRefundAmount?: number;
}

const refunds = orderRequests<OnOrder & { readonly refund: PaymentRefundRequest }, number>({
  name: 'refund',
  thing: 'the refund',
  keptIn: 'storage, or not sent',
  seenIn: ({ orderPayments }, { refund }) =>
    plainCentsOf(orderPayments.find(({ id }) => id === refund.orderPaymentId)?.refundAmount),
  isDone: ({ refund }, before, now) => now >= before + plainCents(refund.amount),
  beforeWith: (before, { refund }, done) =>
    refund.orderPaymentId === done.refund.orderPaymentId ? before + plainCents(done.refund.amount) : before,
});

/** Begun, and not on its order yet. With a reason the service wouldn't give it, and staff may leave it at that. */
export interface UnansweredRefund {
  readonly refund: PaymentRefundRequest;
  readonly reason?: string;
}

export const giveUpRefund = (orderId: number, refund: PaymentRefundRequest): Promise<void> =>
  refunds.giveUp({ orderId, refund });

export const sendRefund = (order: SavedOrder, refund: PaymentRefundRequest, check: () => Promise<void>) =>
  refunds.sendChecked(order, { orderId: order.id, refund }, check, (idempotencyKey) =>
    httpClient.post('order/payment/refund', refund, { idempotencyKey }),
  );

export interface PartPayment {
  readonly payload: SplitCheckPayload;
  readonly tender: SplitTender;
  /** None for a part that is no check of its own. */
  readonly splitCheckId?: number;
}

interface AskedPart extends OnOrder, Omit<PartPayment, 'payload'> {
  readonly amount: number;
}

const itemCheckKey = (orderId: number, splitCheckId: number) =>
  `mobile-split-item-payment-${orderId}-check-${splitCheckId}`;

const partPayments = orderRequests<AskedPart, number>({
  name: 'part-payment',
  thing: 'the payment',
  keptIn: 'storage',
  // Their sum would also grow with another register's payment of another amount.
  seenIn: ({ orderPayments }, { amount, splitCheckId = null }) =>
    orderPayments.filter(
      (payment) =>
        plainCentsOf(payment.amount) === plainCents(amount) && positiveIdOf(payment.splitCheckId) === splitCheckId,
    ).length,
  isDone: (_, before, now) => now > before,
  // New for each payment that is meant: a check whose payment was refunded can be paid again.
  newKey({ orderId, amount, splitCheckId }) {
    const attempt = `${device.clock.now()}-${randomCharacters(8)}`;
    if (splitCheckId) return `${itemCheckKey(orderId, splitCheckId)}-${attempt}`;
    return `mobile-split-payment-${orderId}-${amount.toFixed(2)}-${attempt}`;
  },
});

const askedPart = ({ id }: SavedOrder, { payload, tender, splitCheckId }: PartPayment): AskedPart => ({
  orderId: id,
  amount: payload.totalAmount,
  tender,
  splitCheckId,
});

export const isPartRecorded = (order: SavedOrder, part: PartPayment): Promise<boolean> =>
  partPayments.isCarriedOut(order, askedPart(order, part));

export async function recordPartPayment(order: SavedOrder, part: PartPayment): Promise<void> {
  const { payload, tender, splitCheckId } = part;
  await partPayments.send(order, askedPart(order, part), (requestKey) => {
    const idempotencyKey = splitCheckId ? itemCheckKey(order.id, splitCheckId) : requestKey;
    const payment = buildPartialPayment(payload, tender, { splitCheckId, idempotencyKey });
    return splitRepository.recordPayment(order.id, payment, requestKey);
  });
}

function kindOfItem(line: UnknownRecord): string {
  const { productId, name, modifiers } = mapSavedOrderItem(line);
  return JSON.stringify([productId || name, modifiers]);
}

const addedItems = orderRequests<OnOrder & { readonly item: OrderItemPayload }, number>({
  name: 'added-item',
  thing: 'the item',
  keptIn: 'memory',
  seenIn({ items }, { item }) {
    const kind = kindOfItem(item);
    return sumOf(items, (line) => (kindOfItem(line) === kind ? line.quantity : 0));
  },
  isDone: (_, before, now) => now > before,
});

export const addItem = (order: SavedOrder, item: OrderItemPayload, check: () => Promise<void>) =>
  addedItems.sendChecked(order, { orderId: order.id, item }, check, (idempotencyKey) =>
    orderManagementRepository.addItemToOrder(order.id, item, idempotencyKey),
  );

/** A line goes by its id. */
type Changeable = 'tip' | 'discount' | number;

const quantityAndPrice = (line: UnknownRecord) =>
  `${Number(line.quantity)} x ${plainCents(savedDiscountedPrice(line) ?? savedOrderItemUnitPrice(line))}`;

function valueOf(order: SavedOrder, what: Changeable): string {
  if (what === 'tip') return String(plainCents(getOrderTip(order)));
  if (what === 'discount') return String(plainCents(order.discount));
  const line = order.items.find(({ id }) => id === what);
  return line ? quantityAndPrice(line) : 'gone';
}

const changes = orderRequests<OnOrder & { readonly what: Changeable; readonly to: string }, string>({
  name: 'order-change',
  thing: 'the change',
  keptIn: 'memory',
  seenIn: (order, { what }) => valueOf(order, what),
  // Once something else has been set, an old answer would leave that in place.
  isDone: ({ to }, before, now) => now === to || now !== before,
});

async function change(
  order: SavedOrder,
  what: Changeable,
  to: string,
  post: (idempotencyKey: string) => Promise<unknown>,
): Promise<void> {
  const confirmed = await changes.send(order, { orderId: order.id, what, to }, post);
  if ('seen' in confirmed && confirmed.seen !== to) {
    throw new UnansweredRequestError('The order shows something else by now. Review it, then try again.');
  }
}

export const changeTip = (order: SavedOrder, tip: number): Promise<void> =>
  change(order, 'tip', String(plainCents(tip)), (key) => brivelApi.orders.updateTip(order.id, tip, key));

export const applyCoupon = (order: SavedOrder, couponId: number, amount: number): Promise<void> =>
  change(order, 'discount', String(plainCents(amount)), (key) =>
    brivelApi.orders.applyDiscount(order.id, couponId, amount, null, key),
  );

export const removeCoupon = (order: SavedOrder): Promise<void> =>
  change(order, 'discount', '0', (key) => brivelApi.orders.removeDiscount(order.id, key));

export const changeLine = (order: SavedOrder, update: SavedLineUpdate): Promise<void> =>
  change(order, update.id, quantityAndPrice(update), (key) =>
    orderManagementRepository.updateItemInOrder(order.id, update, key),
  );

/**
 * For whoever shows an order that was just read: what it shows as done is forgotten, so that an item which is taken off
 * and added again is a new one. Answers the refunds that still lack an answer.
 */
export async function settleRequests(order: SavedOrder | SplitOrder): Promise<readonly UnansweredRefund[]> {
  const shown = normalizeMobileSavedOrder(order);
  try {
    await Promise.all([partPayments.settle(shown), addedItems.settle(shown), changes.settle(shown)]);
    return (await refunds.settle(shown)).map(({ asked, reason }) => ({ refund: asked.refund, reason }));
  } catch (error) {
    // The order is shown all the same. No refund is sent while this device can't tell which were begun.
    device.log.warn('The unanswered requests of an order could not be read.', error);
    return [];
  }
}
