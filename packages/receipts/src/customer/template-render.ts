// What a print template does differently. For everything else it uses the ordinary functions of this room.
import { appendDrawerPulse } from '../bytes/cash-drawer';
import { INITIALISE, lineFeeds } from '../bytes/commands';
import type { AdminOrderPayload } from '../order/admin-order';
import type { ReceiptFormattingContext } from './context';
import { writeReceipt, type ReceiptSurroundings } from './receipt-text';

/** Without order reference and discount summary, and with every line at its own price, even on a split check. */
export function formatReceiptString(
  order: AdminOrderPayload,
  context: ReceiptFormattingContext,
  surroundings: ReceiptSurroundings,
): string {
  const orderDetailsModelList = order.orderDetailsModelList?.map(({ splitAllocatedSubtotal, ...line }) => line);
  return writeReceipt('template', { ...order, orderDetailsModelList }, context, surroundings);
}

export function buildDrawerKickEscPos(protocol = 'escpos'): Uint8Array {
  return appendDrawerPulse([...INITIALISE, ...lineFeeds(3)], protocol);
}
