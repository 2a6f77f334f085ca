// The short blocks around the order: title, licence, employee, note, heading and footer.
import { trimmedText } from '@brivel/core/values';
import { applyThankYouTemplate } from '../../layout/text-copy';
import { getEmployeeDisplayName } from '../../order/order-facts';
import { looseBusinessType } from '../context';
import { penFor, withMargins } from '../pen';
import type { Receipt } from './receipt';

/**
 * A hidden block returns an empty string before its margins are added, so it takes no room.
 * Without a restaurant name the second separator goes too, which keeps two separators from
 * standing together above the label.
 */
export function titleBlock({ context, blocks: { receiptTitle: block }, width }: Receipt): string {
  if (!block.show) return '';
  const { wlines, separator } = penFor(width, block.align);
  const name = trimmedText(context.restaurantName);
  const nameLines = name ? wlines(name) + separator : '';
  return withMargins(block, separator + nameLines + wlines(block.label || 'Receipt') + separator);
}

/** A cannabis receipt must carry the licence, so a layout can't hide it. */
export function licenseBlock({ context, blocks: { cannabisLicense: block }, copy, width }: Receipt): string {
  // The layout's `show` is deliberately not read here, though its alignment and margins still
  // apply.
  if (!context.licenseNumber || looseBusinessType(context) !== 'cannabis') return '';
  return withMargins(block, penFor(width, block.align).wlines(`${copy.retailStoreLicense}: ${context.licenseNumber}`));
}

export function employeeBlock({ order, context, blocks: { cannabisEmployee: block }, copy, width }: Receipt): string {
  // Needs a cashier on the order as well as a cannabis store; a cashier without an id still
  // prints, with nothing after the number's label.
  if (!block.show || !order.cashierModel || context.businessType !== 'cannabis') return '';
  const { wlines } = penFor(width, block.align);
  const name = wlines(`${copy.employeeName}: ${getEmployeeDisplayName(order)}`);
  return withMargins(block, name + wlines(`${copy.employeeNo}: ${order.cashierModel.id ?? ''}`));
}

export function orderNoteBlock({ order, blocks: { orderNote: block }, copy, width }: Receipt): string {
  // A note of nothing but spaces counts as none, so its prefix never prints alone.
  const note = trimmedText(order.orderMessage);
  if (!block.show || !note) return '';
  return withMargins(block, penFor(width, block.align).wlines(`${copy.orderNotePrefix} ${note}`));
}

export function detailsHeadingBlock({ blocks: { orderDetailsHeading: block }, width }: Receipt): string {
  if (!block.show) return '';
  const { wlines, separator } = penFor(width, block.align);
  // An empty label falls back to the default as a missing one does.
  return withMargins(block, separator + wlines(block.label || 'Order Details') + separator);
}

export function footerBlock({ context, blocks: { footer: block }, copy, width }: Receipt): string {
  if (!block.show) return '';
  const { wlines, separator } = penFor(width, block.align);
  const customText = trimmedText(block.customText);
  // The store's own text replaces the whole standard footer, including the thanks and the address.
  if (customText) return withMargins(block, separator + wlines(customText) + separator);

  const thanks = wlines(applyThankYouTemplate(copy.thankYouVisit, context.restaurantName));
  const { storeAddress } = context;
  // With an address, the thanks move down by one line feed and the location follows them. Without
  // one, the heading for the location is left out as well, and the footer goes from the thanks
  // straight to the closing wish.
  const opening = storeAddress ? `\n${thanks}${wlines(copy.weAreLocatedAt)}${wlines(storeAddress)}` : thanks;
  return withMargins(block, separator + opening + wlines(copy.hopeSeeYouAgain) + separator);
}
