import { asRecord, numberOr, recordsIn, textOf, type UnknownRecord } from '@brivel/core/values';
import { answersTo, type Choice, type Form } from './form';
import {
  all,
  amountAsText,
  asNothing,
  type Change,
  each,
  inside,
  moved,
  numberAsText,
  refuse,
  throughout,
  turned,
  unsaid,
  without,
} from './records';

const LINES = ['orderDetailsModelList', 'orderDetails'];
const PAYMENTS = ['orderPaymentModelList', 'orderPayments'];
const AMOUNTS = ['tax', 'exciseTax', 'tips', 'discount', 'pendingAmount', 'processingFee'];
const CHECK_AMOUNTS = ['subtotalAmount', 'taxAmount', 'exciseTaxAmount', 'tipAmount', 'discountAmount', 'totalAmount'];

const NO_AMOUNTS = Object.fromEntries(AMOUNTS.map((name) => [name, 0]));
const NOTHING_REFUNDED = { refundAmount: 0, tipAmount: 0, refundedTipAmount: 0, processingFee: 0, platformFee: 0 };
const NO_DISCOUNT = {
  priceAfterCoupon: null,
  discountedPrice: null,
  discountAmount: null,
  discountName: null,
  discountType: null,
};

/** Wherever one stands in a reply. */
const orders = (change: Change): Form => throughout((record) => 'orderDetailsModelList' in record && change(record));
const lines = (change: Change): Form => orders(inside(LINES, change));
const payments = (change: Change): Form => orders(inside(PAYMENTS, change));

let reads = 0;

/** In place of the dollars. Some discounts are taken off before the tax. */
const taxAsRate =
  (storePercent: number): Change =>
  (order) => {
    const [tax, subtotal, discount] = [order.tax, order.subtotal, order.discount].map((value) => numberOr(value, 0));
    if (!tax || !subtotal) return;
    const isAtStoreRate = [subtotal, subtotal - (discount ?? 0)].some(
      (taxed) => Math.abs((taxed * storePercent) / 100 - tax) < 0.015,
    );
    order.tax = isAtStoreRate ? storePercent : Number(((tax / subtotal) * 100).toFixed(4));
  };

function statusAsText(order: UnknownRecord): void {
  order.status = asRecord(order.orderStatusModel).status;
  delete order.orderStatusModel;
}

const CREATION = /^POST order\/(kiosk\/save|cashier\/checkout)$/;
const ORDERS = /^\w+ order/;

export const orderForms: readonly Choice[] = [
  ...answersTo(CREATION, {
    'new-order-orderId': each(moved('id', 'orderId')),
    'new-order-id-text': each(moved('id', 'orderId', textOf)),
    'new-order-id-alone': (reply) => (reply.data = { id: asRecord(reply.data).id }),
    'new-order-unnamed': (reply) => (reply.data = {}),
  }),
  ...answersTo(CREATION, {
    'repeated-order-refused': (reply) =>
      reply.isRepeated && refuse(409, 'Duplicate request: it has already been processed.')(reply),
  }),
  ...answersTo(/^GET kds\/orders\/sync/, {
    'unknown-order-404': (reply) => !asRecord(reply.data).found && refuse(404, 'Order not found.')(reply),
    'unknown-order-nothing': (reply) => !asRecord(reply.data).found && asNothing(reply),
  }),

  // An order
  ...answersTo(
    ORDERS,
    { 'order-model-lists': orders(without('orderDetails', 'orderPayments')) },
    {
      'order-amounts-text': orders(turned(['totalAmount', ...AMOUNTS], amountAsText)),
      'order-zeros-left-out': orders(unsaid(NO_AMOUNTS)),
    },
    { 'order-id-text': orders(turned(['id'], textOf)) },
    { 'order-tax-rate': (reply) => orders(taxAsRate(reply.taxPercent))(reply) },
    { 'order-false-left-out': orders(unsaid({ deleted: false, taxExempt: false })) },
    {
      'order-no-payments-null': orders((order) =>
        PAYMENTS.forEach((name) => recordsIn(order[name]).length > 0 || (order[name] = null)),
      ),
    },
    { 'order-status-text': orders(statusAsText) },
    { 'order-guest-id': orders(without('customer')), 'order-guestModel': orders(moved('customer', 'guestModel')) },
    { 'order-lines-reversed': orders(turned(LINES, (list) => recordsIn(list).reverse())) },
    { 'order-changing-member': orders((order) => (order.reads = ++reads)) },
    {
      'order-no-quote': orders(
        without('purchaseLimitQuoteId', 'cannabisQuoteId', 'purchaseLimitCartHash', 'cannabisCartHash'),
      ),
    },
  ),

  // Its lines
  ...answersTo(
    ORDERS,
    {
      'line-options-renamed': lines(
        all(
          moved('orderDetailsVariantModels', 'orderDetailsVariants'),
          moved('orderDetailsAddOnModelList', 'orderDetailsAddOns'),
        ),
      ),
      'line-option-ids-renamed': lines(
        all(
          inside(['orderDetailsVariantModels'], moved('childVariantId', 'variantId')),
          inside(['orderDetailsAddOnModelList'], moved('addonId', 'addOnId')),
        ),
      ),
    },
    { 'line-no-discount-null': lines((line) => void Object.assign(line, { ...NO_DISCOUNT, ...line })) },
    { 'line-prices-text': lines(turned(['basePrice', 'quantity'], numberAsText)) },
    { 'line-ids-text': lines(turned(['id', 'productId'], textOf)) },
  ),

  // Its payments
  ...answersTo(
    ORDERS,
    {
      'cash-on-delivery': payments(turned(['paymentType'], (type) => (type === 'cash' ? 'Cash On Delivery' : type))),
      'payment-type-capitals': payments(turned(['paymentType'], (type) => textOf(type).toUpperCase())),
      'payment-no-type': payments(without('paymentType')),
    },
    {
      'payment-type-title': payments(moved('paymentType', 'title')),
      'payment-type-type': payments(moved('paymentType', 'type')),
    },
    { 'payment-zeros-left-out': payments(unsaid(NOTHING_REFUNDED)) },
    { 'payment-check-id-text': payments(turned(['splitCheckId'], textOf)) },
  ),

  // Beside it
  ...answersTo(
    /split-(summary|checks)/,
    { 'check-amounts-text': throughout(turned(['remainingAmount', ...CHECK_AMOUNTS], amountAsText)) },
    { 'check-status-lower': throughout(turned(['status'], (status) => textOf(status).toLowerCase())) },
  ),
  ...answersTo(/online-state$/, {
    'online-state-404': refuse(404, 'Not found.'),
    'online-state-403': refuse(403, 'Not allowed.'),
  }),
  ...answersTo(/order-range(\/deleted)?\/summary\b/, { 'no-day-summaries': refuse(404, 'Not found.') }),
];
