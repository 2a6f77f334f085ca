import { trimmedText } from '@brivel/core/values';
import { atLeastZero, moneyText, round2, sum } from '../../money/cents';
import { calculateLineDiscountAmountForGross, splitAllocatedLineSubtotal } from '../../money/line-totals';
import type { AdminOrderLine } from '../../order/admin-order';
import { emptyComponentAllocations, type LineFeeShares } from '../fee-shares';
import { penFor, withMargins, type Pen } from '../pen';
import type { Receipt } from './receipt';

/** Lines print at the cash price; a card price reaches them as a share of the fee. */
export function getEffectiveUnitPrice(line: AdminOrderLine): number {
  return line.basePrice ?? 0;
}

function pricedModifiers(line: AdminOrderLine, shares: LineFeeShares, addOnFallback = '') {
  const quantity = line.quantity || 1;
  const variants = (line.orderDetailsVariantModels ?? []).map((variant, index) => ({
    name: trimmedText(variant.childVariantName),
    amount: (variant.variantPrice ?? 0) * quantity + (shares.variants[index] ?? 0),
  }));
  const addons = (line.orderDetailsAddOnModelList ?? []).map((addon, index) => ({
    name: trimmedText(addon.addonName || addOnFallback),
    amount: (addon.addonPrice ?? 0) * quantity + (shares.addons[index] ?? 0),
  }));
  return [...variants, ...addons];
}

export function modifierDisplayTotal(line: AdminOrderLine, shares = emptyComponentAllocations(line)): number {
  return round2(sum(pricedModifiers(line, shares).map(({ amount }) => atLeastZero(amount))));
}

function customerModPrefix(modifierIndent: string): string {
  if (modifierIndent === 'none') return '';
  return modifierIndent === 'wide' ? '    ' : '  ';
}

/** A bullet line for each modifier that costs something. */
export function getToppingsAndAddonsString(
  line: AdminOrderLine,
  shares: LineFeeShares,
  options: { showPrices: boolean; modifierIndent: string; addOnFallback: string },
): string {
  const prefix = customerModPrefix(options.modifierIndent);
  let text = '';
  for (const modifier of pricedModifiers(line, shares, options.addOnFallback)) {
    const amount = round2(modifier.amount);
    if (!modifier.name || amount <= 0) continue;
    text += `${prefix}• ${modifier.name}${options.showPrices ? ` +${moneyText(amount)}` : ''}\n`;
  }
  return text;
}

function itemText(receipt: Receipt, { al, wlines }: Pen, line: AdminOrderLine, index: number): string {
  const { context, amounts, copy } = receipt;
  const block = receipt.blocks.lineItems;
  const foldsModifiers = context.receiptFoldModifiersIntoProductPrice === true;
  const shares = amounts.feeShares[index] ?? emptyComponentAllocations(line);
  const quantity = line.quantity ?? 0;
  const unitPrice = getEffectiveUnitPrice(line);

  const productAmount = quantity * unitPrice + shares.product;
  const modifierAmount = modifierDisplayTotal(line, shares);
  const splitShare = splitAllocatedLineSubtotal(line);
  const isSplit = splitShare !== null;
  const discount = isSplit ? 0 : calculateLineDiscountAmountForGross(line, round2(productAmount + modifierAmount));
  // A modifier's amount stands either on its own line or in the item's price, never in both.
  const priceHoldsModifiers = foldsModifiers || isSplit || discount > 0;
  const gross = isSplit
    ? round2(splitShare + shares.product + sum(shares.variants) + sum(shares.addons))
    : round2(productAmount + (priceHoldsModifiers ? modifierAmount : 0));
  if (!isSplit && gross <= 0 && modifierAmount <= 0) return '';
  const net = round2(atLeastZero(gross - discount - (amounts.lineTaxes?.[index] ?? 0)));

  let title = `${quantity} X ${line.productName || copy.itemFallback}`;
  const barcode = line.productCannabisModel?.barcodeId;
  if (block.showCannabisBarcode && context.businessType === 'cannabis' && barcode) title += ` (${barcode})`;
  if (block.showLineTotal && (gross > 0 || isSplit)) title += ` - ${moneyText(net)}`;
  else if (block.showUnitPrices && gross > 0) title += ` @ ${moneyText(quantity > 0 ? net / quantity : net)}`;

  let text = al(title);
  const { originalUnitPrice = unitPrice } = line;
  if (originalUnitPrice > unitPrice) text += al(`  Original price: ${moneyText(originalUnitPrice)} each`);
  if (!foldsModifiers) {
    text += getToppingsAndAddonsString(line, shares, {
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
  return withMargins(
    block,
    receipt.amounts.shownLines.map((line, index) => itemText(receipt, pen, line, index)).join(''),
  );
}
