import { mergeReceiptLayoutV1 } from '../layout/merge-layout';
import { customerReceiptWidth } from '../layout/receipt-layout';
import type { AdminOrderPayload } from '../order/admin-order';
import type { PrintMoment } from '../text/dates';
import {
  detailsHeadingBlock,
  employeeBlock,
  footerBlock,
  licenseBlock,
  orderNoteBlock,
  titleBlock,
} from './blocks/headings';
import { itemLinesBlock } from './blocks/item-lines';
import { loyaltyBlock } from './blocks/loyalty';
import { orderMetaBlock } from './blocks/order-meta';
import type { Receipt, ReceiptEdition } from './blocks/receipt';
import { totalsBlock } from './blocks/totals';
import { cashPriceNote, getPayFromQrString, getPaymentOptionsString } from './blocks/ways-to-pay';
import type { ReceiptFormattingContext } from './context';
import { receiptAmounts } from './receipt-amounts';
import { checkReceiptTotal, type ReceiptErrorLog } from './receipt-check';

export interface ReceiptSurroundings extends PrintMoment {
  /** Told when a paid order's printed total isn't what was paid. The receipt is written all the same. */
  readonly logError: ReceiptErrorLog;
}

const BLOCKS_FROM_TOP = [
  loyaltyBlock,
  titleBlock,
  orderMetaBlock,
  licenseBlock,
  employeeBlock,
  orderNoteBlock,
  detailsHeadingBlock,
  itemLinesBlock,
  totalsBlock,
  cashPriceNote,
  getPaymentOptionsString,
  getPayFromQrString,
  footerBlock,
];

function shouldUseUnpaidReceiptTipLineFormat(order: AdminOrderPayload, context: ReceiptFormattingContext): boolean {
  const isRestaurant = context.businessType?.toLowerCase() === 'restaurant';
  return context.unpaidReceiptTipLineFormatEnabled === true && !order.paid && isRestaurant;
}

export function writeReceipt(
  edition: ReceiptEdition,
  order: AdminOrderPayload,
  context: ReceiptFormattingContext,
  surroundings: ReceiptSurroundings,
): string {
  const layout = mergeReceiptLayoutV1(context.receiptLayout);
  const amounts = receiptAmounts(order, context);
  checkReceiptTotal(order, context, amounts, surroundings.logError);

  const receipt: Receipt = {
    edition,
    order,
    context,
    moment: surroundings,
    amounts,
    blocks: layout.customerReceipt,
    copy: layout.textCopy.customer,
    width: customerReceiptWidth(layout.paperWidthChars, layout.customerReceiptFontScale),
    hasTipLine: !amounts.hasDeliveryBreakdown && shouldUseUnpaidReceiptTipLineFormat(order, context),
  };
  return BLOCKS_FROM_TOP.map((block) => block(receipt)).join('');
}

/** The customer's receipt as plain text, with a "[QR:…]" line wherever a code is to print. */
export function formatReceiptString(
  order: AdminOrderPayload,
  context: ReceiptFormattingContext,
  surroundings: ReceiptSurroundings,
): string {
  return writeReceipt('standard', order, context, surroundings);
}
