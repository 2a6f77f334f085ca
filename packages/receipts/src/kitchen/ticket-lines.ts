import type { KitchenModifierRules } from '@brivel/core/tenant-settings';
import { trimmedText } from '@brivel/core/values';
import { mergeReceiptLayoutV1 } from '../layout/merge-layout';
import type { PartialReceiptLayout } from '../layout/receipt-layout';
import type { AdminOrderLine, AdminOrderPayload } from '../order/admin-order';
import { receiptCheckoutDetailLines } from '../order/checkout-details';
import { resolveOrderDateMs, tableDisplay } from '../order/order-facts';
import type { PrintMoment } from '../text/dates';
import { wrapTextToWidth } from '../text/plain-text';
import { kitchenTypeMultiple } from './ticket-style';
import {
  cashierDisplay,
  isDineInOrder,
  isPreorder,
  kitchenDateTime,
  kitchenLineTitle,
  kitchenModifierLines,
  kitchenQuantity,
  kitchenTicketTitle,
  orderHeaderLine,
  preorderPickupLine,
  readableKitchenText,
  resolveOrderTypeLabel,
  seatsLine,
} from './ticket-wording';

export type KitchenLineKind = 'meta' | 'orderType' | 'item' | 'modifier' | 'note';

/** Every line is left-aligned. A blank one has no kind. */
export interface KitchenTicketLine {
  readonly text: string;
  readonly kind?: KitchenLineKind;
}

export interface KitchenSurroundings extends PrintMoment {
  /** The signed-in tenant's `kitchenModifierRules`; most have none. */
  readonly modifierRules: KitchenModifierRules | undefined;
  /** Of the kitchen's printer, where it is known. */
  readonly printerWidthChars?: number;
}

const MIN_WRAP_WIDTH = 4;

export function blankLines(count: number): KitchenTicketLine[] {
  return Array.from({ length: count }, () => ({ text: '' }));
}

/** The blank lines that carry the last printed line past the cutter. */
export const LINES_TO_THE_CUTTER = 4;

/** The width that is left when each character prints `multiple` times as wide. */
export function enlargedWidth(paperWidthChars: number, multiple: number): number {
  return Math.max(MIN_WRAP_WIDTH, Math.floor(paperWidthChars / multiple));
}

const isTakenBack = ({ kitchenAction }: AdminOrderLine) => kitchenAction === 'REMOVE' || kitchenAction === 'DECREASE';

/** A held course waits, but the kitchen must hear when one is taken back. */
export function orderDetailsForKitchenDisplay(lines?: readonly AdminOrderLine[] | null): AdminOrderLine[] {
  return (lines ?? []).filter((line) => {
    if (trimmedText(line.lineType).toUpperCase() === 'BUNDLE_PARENT') return false;
    return line.restaurantService?.held !== true || isTakenBack(line);
  });
}

/** Of a deleted order nothing is cooked any more, but the kitchen must hear what was taken back. */
export function kitchenTicketItems({ deleted, orderDetailsModelList }: AdminOrderPayload): AdminOrderLine[] {
  const lines = orderDetailsForKitchenDisplay(orderDetailsModelList);
  return deleted ? lines.filter(isTakenBack) : lines;
}

/** The ticket in mixed case, wrapped to the width. */
export function buildCompactKitchenLines(
  order: AdminOrderPayload,
  width: number,
  surroundings: KitchenSurroundings,
): KitchenTicketLine[] {
  const lines = blankLines(1);
  const skip = (count = 1) => lines.push(...blankLines(count));
  const add = (kind: KitchenLineKind, text: string) => {
    if (!text) return;
    const fitted = text.length > width ? wrapTextToWidth(text.replaceAll('\n', ' '), width) : text;
    for (const piece of fitted.split('\n')) lines.push({ text: piece, kind });
  };

  const cashier = cashierDisplay(order);
  add('meta', orderHeaderLine(order).trimEnd());
  if (cashier) add('meta', `Cashier: ${cashier}`);
  skip();

  add('orderType', resolveOrderTypeLabel(order));
  add('orderType', kitchenTicketTitle(order));
  if (isPreorder(order)) add('orderType', preorderPickupLine(order, surroundings));
  skip();

  const table = isDineInOrder(order) ? tableDisplay(order) : '';
  if (table) {
    add('meta', `Table Number: ${table}`);
    skip();
  }
  const details = receiptCheckoutDetailLines(order);
  for (const { label, value } of details) add('meta', `${readableKitchenText(label)}: ${readableKitchenText(value)}`);
  if (details.length > 0) skip();

  add('meta', kitchenDateTime(resolveOrderDateMs(order, surroundings.now), surroundings));
  add('meta', `Printed: ${kitchenDateTime(surroundings.now, surroundings)}`);
  skip();

  const orderNote = readableKitchenText(order.orderMessage);
  if (orderNote) {
    add('note', `Order note: ${orderNote}`);
    skip();
  }

  const items = kitchenTicketItems(order);
  for (const item of items) {
    add('item', `${kitchenQuantity(item)}  ${isTakenBack(item) ? 'CANCEL ' : ''}${kitchenLineTitle(item)}`);
    for (const modifier of kitchenModifierLines(item, surroundings.modifierRules)) add('modifier', `  - ${modifier}`);
    add('meta', seatsLine(item));
    const allergy = readableKitchenText(item.restaurantService?.allergyNote);
    if (allergy) {
      const isAcknowledged = item.restaurantService?.allergyAcknowledgedAt !== undefined;
      add('note', `ALLERGY: ${allergy}`);
      add('note', isAcknowledged ? 'Kitchen acknowledgment recorded' : 'Kitchen acknowledgment required');
    }
    const note = readableKitchenText(item.productMessage);
    if (note) add('note', `Note: ${note}`);
    skip();
  }
  if (items.length > 0) skip(3);
  return lines;
}

/**
 * The ticket in capitals, for printer bytes. It is wrapped for their size, or the printer would break a name inside a
 * word. ESC/POS paper of an unknown width may hold more than the layout says, so there the printer does all the breaking.
 */
export function buildExpandedKitchenLines(
  order: AdminOrderPayload,
  layout: PartialReceiptLayout | null | undefined,
  protocol: string | undefined,
  surroundings: KitchenSurroundings,
): KitchenTicketLine[] {
  const { paperWidthChars, kitchenTicketFontScale } = mergeReceiptLayoutV1(layout);
  const isWrappedForSize = protocol === 'starline' || surroundings.printerWidthChars !== undefined;
  const multiple = isWrappedForSize ? kitchenTypeMultiple(protocol, kitchenTicketFontScale) : 1;
  const width = enlargedWidth(surroundings.printerWidthChars ?? paperWidthChars, multiple);
  const lines = buildCompactKitchenLines(order, width, surroundings);
  return [...lines.map((line) => ({ ...line, text: line.text.toUpperCase() })), ...blankLines(LINES_TO_THE_CUTTER)];
}

export function plainTextOf(lines: readonly KitchenTicketLine[]): string {
  return lines.map(({ text }) => `${text}\n`).join('');
}

/** The kitchen knows which store it is in: no ticket prints the store's name. */
export function formatKitchenTicketPlainText(
  order: AdminOrderPayload,
  _storeName: string | null | undefined,
  layout: PartialReceiptLayout | null | undefined,
  surroundings: KitchenSurroundings,
): string {
  return plainTextOf(buildCompactKitchenLines(order, mergeReceiptLayoutV1(layout).paperWidthChars, surroundings));
}
