/*
 * Prints the ordered items with their prices, modifiers and notes. For each shown line the block
 * works out a whole amount with its share of the card fee, then divides it between the item's
 * price and the modifier lines below it. Discounts and taxes contained in the price are taken off
 * the item's price alone. Fee shares and line taxes are found by position, so they must be in the
 * same order as the shown lines.
 */
import { trimmedText } from '@brivel/core/values';
import { plainDollars } from '@brivel/sale-rules';
import { roundLineCurrency } from '@brivel/sale-rules/money';
import { atLeastZero, round2, sum } from '../../money/cents';
import {
  calculateLineDiscountAmountForGross,
  calculateProductLineGrossTotal,
  priceOfQuantity,
  splitAllocatedLineSubtotal,
} from '../../money/line-totals';
import type { AdminOrderLine } from '../../order/admin-order';
import { emptyComponentAllocations, type LineFeeShares } from '../fee-shares';
import { penFor, withMargins, wrapPriced, type Pen } from '../pen';
import type { Receipt } from './receipt';

/** Lines print at the cash price; a card price reaches them as a share of the fee. */
export function getEffectiveUnitPrice(line: AdminOrderLine): number {
  return line.basePrice ?? 0;
}

/**
 * Variants come before add-ons, each matched to its fee share by index. The price is multiplied by
 * the quantity and rounded before the share is added: 0.50 on three items with a share of 0.07
 * gives 1.57. A quantity of 0 or none counts as 1.
 */
function pricedModifiers(line: AdminOrderLine, shares: LineFeeShares, addOnFallback = '') {
  const amountOf = (price = 0, feeShare = 0) => round2(roundLineCurrency(price * (line.quantity || 1)) + feeShare);
  const variants = (line.orderDetailsVariantModels ?? []).map((variant, index) => ({
    name: trimmedText(variant.childVariantName),
    amount: amountOf(variant.variantPrice, shares.variants[index]),
  }));
  const addons = (line.orderDetailsAddOnModelList ?? []).map((addon, index) => ({
    name: trimmedText(addon.addonName || addOnFallback),
    amount: amountOf(addon.addonPrice, shares.addons[index]),
  }));
  return [...variants, ...addons];
}

function customerModPrefix(modifierIndent: string): string {
  if (modifierIndent === 'none') return '';
  return modifierIndent === 'wide' ? '    ' : '  ';
}

/** A bullet line for each modifier that changes the price. */
function getToppingsAndAddonsString(
  line: AdminOrderLine,
  shares: LineFeeShares,
  options: { width: number; showPrices: boolean; modifierIndent: string; addOnFallback: string },
): string {
  const prefix = customerModPrefix(options.modifierIndent);
  let text = '';
  for (const { name, amount } of pricedModifiers(line, shares, options.addOnFallback)) {
    // Free modifiers are skipped, but one that lowers the price prints with a minus.
    if (!name || amount === 0) continue;
    const price = options.showPrices ? `${amount > 0 ? '+' : '-'}${plainDollars(Math.abs(amount))}` : '';
    // The indent is taken off the width first, since it is put before every wrapped part: a width
    // of 40 with a wide indent leaves 36.
    const wrapped = wrapPriced(`• ${name}`, price, options.width - prefix.length);
    for (const part of wrapped.split('\n')) text += `${prefix}${part}\n`;
  }
  return text;
}

function itemText(receipt: Receipt, { wlines, priced }: Pen, line: AdminOrderLine, index: number): string {
  const { context, amounts, copy } = receipt;
  const block = receipt.blocks.lineItems;
  const foldsModifiers = context.receiptFoldModifiersIntoProductPrice === true;
  const shares = amounts.feeShares[index] ?? emptyComponentAllocations(line);
  const quantity = line.quantity ?? 0;
  const unitPrice = getEffectiveUnitPrice(line);

  const splitShare = splitAllocatedLineSubtotal(line);
  // Compared with null because a share of 0 is still a split, and such a line must print.
  const isSplit = splitShare !== null;
  const modifierAmounts = pricedModifiers(line, shares).map(({ amount }) => amount);
  const hasPrice = round2(priceOfQuantity(unitPrice, line) + shares.product) > 0;
  // Drops a line that has neither a price nor a modifier that costs something.
  if (!isSplit && !hasPrice && !modifierAmounts.some((amount) => amount > 0)) return '';

  const feeShare = shares.product + sum(shares.variants) + sum(shares.addons);
  const wholeAmount = round2((splitShare ?? calculateProductLineGrossTotal(line)) + feeShare);
  // Each part of a weighed line is rounded by itself. The product takes what they leave, so that the paper adds up.
  const productAmount = hasPrice ? round2(wholeAmount - sum(modifierAmounts)) : 0;
  const discount = isSplit ? 0 : calculateLineDiscountAmountForGross(line, wholeAmount);
  const includedTax = amounts.lineTaxes?.[index] ?? 0;
  // A modifier's amount stands either on its own line or in the item's price, never in both.
  const priceHoldsModifiers = foldsModifiers || isSplit || discount > 0 || includedTax > productAmount;
  // Take a product at 10.00 with an add-on at 2.00. Normally it shows 10.00 with +2.00 below; with
  // a discount of 3.00 it shows 9.00, from 12.00, and the add-on prints without an amount.
  const gross = priceHoldsModifiers ? wholeAmount : productAmount;
  // Discount and tax together can't push the price below zero.
  const net = round2(atLeastZero(gross - discount - includedTax));

  let name = `${quantity} X ${line.productName || copy.itemFallback}`;
  const barcode = line.productCannabisModel?.barcodeId;
  if (block.showCannabisBarcode && context.businessType === 'cannabis' && barcode) name += ` (${barcode})`;
  let price = '';
  // The line total wins when the layout asks for both prices. The unit price is the net amount
  // divided by the quantity, so 9.00 for two shows 4.50; a quantity of 0 shows the net amount
  // undivided.
  if (block.showLineTotal && (gross > 0 || isSplit)) price = `- ${plainDollars(net)}`;
  else if (block.showUnitPrices && gross > 0) price = `@ ${plainDollars(quantity > 0 ? net / quantity : net)}`;

  let text = priced(name, price);
  // Defaulting to the current price means that a line without an original price prints no
  // comparison.
  const { originalUnitPrice = unitPrice } = line;
  if (originalUnitPrice > unitPrice) text += wlines(`  Original price: ${plainDollars(originalUnitPrice)} each`);
  if (!foldsModifiers) {
    text += getToppingsAndAddonsString(line, shares, {
      width: receipt.width,
      showPrices: block.showAddonPrices && !priceHoldsModifiers,
      modifierIndent: block.modifierIndent,
      addOnFallback: copy.addOnFallback,
    });
  }
  const note = trimmedText(line.productMessage);
  return note ? text + wlines(`${copy.itemNotePrefix} ${note}`) : text;
}

export function itemLinesBlock(receipt: Receipt): string {
  const block = receipt.blocks.lineItems;
  if (!block.show) return '';
  const pen = penFor(receipt.width, block.align);
  // Lines that print nothing are still visited. Filtering them out beforehand would shift the
  // index and give later lines the wrong fee shares and taxes.
  return withMargins(
    block,
    receipt.amounts.shownLines.map((line, index) => itemText(receipt, pen, line, index)).join(''),
  );
}
