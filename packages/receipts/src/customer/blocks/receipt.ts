import type { CustomerReceiptBlocks } from '../../layout/receipt-layout';
import type { CustomerReceiptTextCopy } from '../../layout/text-copy';
import type { AdminOrderPayload } from '../../order/admin-order';
import type { PrintMoment } from '../../text/dates';
import type { ReceiptFormattingContext } from '../context';
import type { ReceiptAmounts } from '../receipt-amounts';

/** The text under a print template has no order reference and no summary of item discounts. */
export type ReceiptEdition = 'standard' | 'template';

/** One receipt being written: what all its blocks read. */
export interface Receipt {
  readonly edition: ReceiptEdition;
  readonly order: AdminOrderPayload;
  readonly context: ReceiptFormattingContext;
  readonly moment: PrintMoment;
  readonly amounts: ReceiptAmounts;
  readonly blocks: CustomerReceiptBlocks;
  readonly copy: CustomerReceiptTextCopy;
  readonly width: number;
  /** The guest writes in a tip and signs, so no final total is printed. */
  readonly hasTipLine: boolean;
}
