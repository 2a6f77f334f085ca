/*
 * Turns the body of a save request into a full demo order and puts it into the state, either in
 * place of the stored order or at the front of the list. Lines are completed from the catalog
 * first, then the amounts, guest, dates and type are settled, with sent values before stored ones
 * and defaults last. Payments and the paid state come only from the stored order. Line editing can
 * complete its lines with the same function, and the routes use the same lookup, which throws for
 * an unknown id.
 */
import { asList, asRecord, numberOr, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { savedOrderMerchandiseSubtotal } from '@brivel/sale-rules';
import { orderTypeModelOf } from '../../workspace/order-types';
import {
  DEMO_ADDRESS,
  demoMoney,
  type DemoOrder,
  type DemoOrderLine,
  demoStoreName,
  findGuest,
  findProduct,
  type LocalDemoState,
  takeId,
} from '../state';

export const PENDING_STATUS = { id: 1, name: 'Pending', status: 'Pending' } as const;
export const COMPLETED_STATUS = { id: 4, name: 'Completed', status: 'Completed' } as const;

/** For ids, dates and quantities a zero means "not given". For money it doesn't. */
function nonZero(value: unknown): number | undefined {
  // Zero and anything unreadable become undefined, so that a chain of ?? moves on to the next
  // source.
  return numberOr(value, 0) || undefined;
}

function findOrder(state: LocalDemoState, id: unknown): DemoOrder | undefined {
  // Ids from a path are text, hence the conversion. A missing id becomes NaN, which equals
  // nothing, so no order is found.
  return state.orders.find((order) => order.id === Number(id));
}

/** Finds deleted orders too. */
export function requireOrder(state: LocalDemoState, id: string): DemoOrder {
  const order = findOrder(state, id);
  if (!order) throw new Error('Demo order was not found.');
  return order;
}

/** Completes a line from its product, and gives it an id if it has none. */
export function orderLine(state: LocalDemoState, line: UnknownRecord): DemoOrderLine {
  const product = findProduct(state, line.productId);
  // Either field name is accepted. Both names then point to one list in the result, so they can't
  // differ.
  const variants = asList(line.variants ?? line.orderDetailsVariantModels).map(asRecord);
  const basePrice = line.basePrice ?? product?.basePrice;
  const addOns = asList(line.addOns ?? line.orderDetailsAddOnModelList).map(asRecord);
  // Defaults stand before the sent line and computed fields after it, so the line can override the
  // former but not the latter. A price of 25 / 3.5 becomes 7.14 unless the state keeps unit
  // prices.
  return {
    lineType: 'product',
    productMessage: '',
    loyaltyPointsSpent: 0,
    kdsDone: false,
    ...line,
    id: nonZero(line.id) ?? takeId(state),
    categoryId: line.categoryId ?? product?.categoryId,
    productName: line.productName ?? product?.name,
    basePrice: state.keepsUnitPrices ? numberOr(basePrice, 0) : demoMoney(basePrice),
    quantity: nonZero(line.quantity) ?? 1,
    variants,
    orderDetailsVariantModels: variants,
    addOns,
    orderDetailsAddOnModelList: addOns,
  };
}

function linesToSave(state: LocalDemoState, body: UnknownRecord, stored: DemoOrder | undefined): DemoOrderLine[] {
  const sent = body.orderDetails ?? body.orderDetailsModelList;
  // Without sent lines a stored order keeps the ones it has. An empty list does count as sent, and
  // clears them.
  if (sent == null && stored) return stored.orderDetails;
  return asList(sent).map((line) => orderLine(state, asRecord(line)));
}

function orderDefaults({ businessType }: LocalDemoState): UnknownRecord {
  return {
    deliveryAddress: null,
    deliveryBoyId: null,
    transactionId: null,
    deliveryFee: 0,
    processingFee: 0,
    pendingAmount: 0,
    loyaltyPointsSpent: 0,
    amountSpent: 0,
    changes: 0,
    customerNotify: false,
    sendToKds: false,
    deleted: false,
    biotrackDispensePending: false,
    taxExempt: false,
    excludeFromDashboardReports: false,
    orderMessage: '',
    cashierId: 1,
    cashierName: 'Demo Cashier',
    storeId: 1,
    storeName: demoStoreName(businessType),
    storeAddress: DEMO_ADDRESS,
    orderSource: 'CASHIER',
    orderChannel: 'POS',
    sourceConfidence: 'EXPLICIT',
    businessType,
    orderCheckoutDataList: [],
    kdsTicketState: 'PROVISIONAL',
  };
}

/** Saves a new order, or the stored one that the body names. Whatever the body says, a save never pays an order. */
export function createOrder(state: LocalDemoState, body: UnknownRecord): DemoOrder {
  const now = device.clock.now();
  // A body may carry id 0 together with an existingOrderId, so the zero must not hide the second
  // one.
  const stored = findOrder(state, nonZero(body.id) ?? body.existingOrderId);
  // Must run before the order takes its own id: with one new line, the line gets 1269 and the
  // order 1270.
  const lines = linesToSave(state, body, stored);
  const subtotal = demoMoney(body.subtotal ?? savedOrderMerchandiseSubtotal({ ...stored, ...body, items: lines }));
  const guest = findGuest(state, body.customerId ?? stored?.customerId);
  // Taken from the stored order alone, so a body with an empty payment list doesn't erase what was
  // paid.
  const payments = stored?.orderPayments ?? [];
  const orderDate = nonZero(body.orderDate);
  const orderTypeId =
    nonZero(body.orderTypeId) ?? nonZero(asRecord(body.orderTypeModel).id) ?? nonZero(stored?.orderTypeId) ?? 1;

  // Later entries win: defaults, then the stored order, then the body, then the fields settled
  // here. Moving the body below these would let it set paid or replace the payments.
  const order: DemoOrder = {
    ...orderDefaults(state),
    ...stored,
    ...body,
    id: stored?.id ?? takeId(state),
    subtotal,
    createdDate: stored?.createdDate ?? orderDate ?? now,
    modifiedDate: now,
    orderDate: orderDate ?? stored?.orderDate ?? now,
    dateTime: new Date(orderDate ?? now).toISOString(),
    paid: stored?.paid ?? false,
    paymentType: stored?.paymentType ?? '',
    tax: demoMoney(body.tax ?? stored?.tax),
    exciseTax: demoMoney(body.exciseTax ?? stored?.exciseTax),
    discount: demoMoney(body.discount ?? stored?.discount),
    tips: demoMoney(body.tips ?? stored?.tips),
    totalAmount: demoMoney(body.totalAmount ?? stored?.totalAmount ?? subtotal),
    customerId: body.customerId ?? guest?.id ?? stored?.customerId ?? null,
    customer: body.customer ?? guest ?? stored?.customer ?? null,
    orderDetails: lines,
    orderDetailsModelList: lines,
    orderPayments: payments,
    orderPaymentModelList: payments,
    orderStatusId: nonZero(body.orderStatusId) ?? stored?.orderStatusId ?? PENDING_STATUS.id,
    orderStatusModel: PENDING_STATUS,
    orderTypeId,
    orderTypeModel: orderTypeModelOf(state, orderTypeId),
  };

  // Keeps the order's place in the list. The entry is a new object, so a reference to the stored
  // one taken before the save no longer sees changes.
  if (stored) state.orders[state.orders.indexOf(stored)] = order;
  else state.orders.unshift(order);
  return order;
}
