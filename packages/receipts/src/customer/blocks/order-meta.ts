import { isDebitReaderPayment, plainDollars } from '@brivel/sale-rules';
import type { AdminOrderPayload } from '../../order/admin-order';
import { receiptCheckoutDetailLines, type CheckoutDetailLine } from '../../order/checkout-details';
import { getEmployeeDisplayName, orderReferenceLine, resolveOrderDateMs, tableDisplay } from '../../order/order-facts';
import { receiptDateText } from '../../text/dates';
import { compactText } from '../../text/plain-text';
import { looseBusinessType } from '../context';
import { penFor, withMargins, type Pen } from '../pen';
import { getCashTenderSummary, isCorrectedPayment } from '../tender';
import type { Receipt } from './receipt';
import { appendTopSummary } from './totals';

const NAME_LABELS = ['name', 'customer name'];
const PHONE_LABELS = ['phone', 'phone number', 'mobile', 'mobile number', 'telephone'];

const isNameRow = ({ label }: CheckoutDetailLine) => NAME_LABELS.includes(label.toLowerCase());
const isContactRow = (row: CheckoutDetailLine) => isNameRow(row) || PHONE_LABELS.includes(row.label.toLowerCase());

function customerNameFallbackDetail(order: AdminOrderPayload): CheckoutDetailLine[] {
  const value = compactText(order.customerName);
  return value ? [{ label: 'Name', value }] : [];
}

function checkoutRows({ edition, order, context, blocks: { orderMeta } }: Receipt): CheckoutDetailLine[] {
  // A cannabis receipt never names the customer.
  const showsName = orderMeta.showName && looseBusinessType(context) !== 'cannabis';
  const rows = receiptCheckoutDetailLines(order, {
    hiddenFieldNames: [...(showsName ? [] : NAME_LABELS), ...(orderMeta.showPhoneNumber ? [] : PHONE_LABELS)],
    rawReplacementPreference: edition === 'template',
  });
  return showsName && !rows.some(isNameRow) ? [...customerNameFallbackDetail(order), ...rows] : rows;
}

function tenderLines({ order, context, copy }: Receipt, { priced }: Pen): string {
  const payments = order.orderPaymentModelList ?? [];
  const tender = getCashTenderSummary(order);
  const byDebitReader = payments.some(isDebitReaderPayment);
  const isRestaurant = context.businessType === 'restaurant';
  const changeLine = (change: number) => priced(`${copy.changes}:`, plainDollars(change));

  if (tender && (isRestaurant || byDebitReader)) {
    const label = byDebitReader ? 'Debit Reader Charged' : copy.amountTendered;
    return priced(`${label}:`, plainDollars(tender.tendered)) + changeLine(tender.change);
  }
  const change = order.changes ?? 0;
  return !isRestaurant && change > 0 && !payments.some(isCorrectedPayment) ? changeLine(change) : '';
}

export function orderMetaBlock(receipt: Receipt): string {
  const { order, context, moment, copy } = receipt;
  const block = receipt.blocks.orderMeta;
  if (!block.show) return appendTopSummary(receipt);

  const pen = penFor(receipt.width, block.align);
  const { wlines } = pen;
  const rows = checkoutRows(receipt);
  const written = (some: CheckoutDetailLine[]) => some.map(({ label, value }) => wlines(`${label}: ${value}`)).join('');
  const summaryAndContact = appendTopSummary(receipt, { margins: false }) + written(rows.filter(isContactRow));
  const tender = block.showChange ? tenderLines(receipt, pen) : '';

  let text = receipt.edition === 'standard' ? wlines(orderReferenceLine(order.orderNumber)) : '';
  if (block.showOrderType) text += wlines(`${copy.orderType}: ${order.orderTypeModel?.type ?? ''}`);
  if (block.showDate) {
    const [day, ...time] = receiptDateText(resolveOrderDateMs(order, moment.now), moment).split(' ');
    // As with a price: on narrow paper, a lone "PM" would stand on the next line.
    text += pen.priced(`${copy.orderDate}: ${day}`, time.join(' '));
  }
  if (context.businessType === 'restaurant') {
    const server = getEmployeeDisplayName(order);
    const table = tableDisplay(order);
    if (block.showServedBy && server) text += wlines(`${copy.servedBy}: ${server}`);
    text += summaryAndContact + tender;
    if (block.showTableNumber && table) text += wlines(`${copy.tableNumber}: ${table}`);
  } else {
    text += tender + summaryAndContact;
  }
  return withMargins(block, text + written(rows.filter((row) => !isContactRow(row))));
}
