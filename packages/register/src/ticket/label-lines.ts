import type { CartLineItem } from '@brivel/records';
import type { TicketLabelLine } from '../state/sheets';

export function ticketLabelLines(cart: readonly CartLineItem[]): TicketLabelLine[] {
  return cart.map((line) => ({
    id: line.lineId,
    productId: line.lineType === 'custom' ? null : line.productId,
    name: line.name,
    qty: line.quantity,
    variantSelections: line.variants,
    addonSelections: line.addons,
    cannabisClassification: line.cannabisClassification,
    productCannabisModel: line.productCannabisModel ?? line.productCannabis,
  }));
}
