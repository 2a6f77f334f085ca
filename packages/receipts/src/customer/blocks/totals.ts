import { clamp } from '@brivel/core/values';
import { plainDollars } from '@brivel/sale-rules';
import { round2 } from '../../money/cents';
import { twoColumnRow } from '../../text/plain-text';
import { penFor, withMargins, type Pen } from '../pen';
import type { ReceiptAmounts } from '../receipt-amounts';
import type { Receipt } from './receipt';

type AmountLine = readonly [label: string, amount: string];

const amountLine = (label: string, amount: number): AmountLine => [`${label}:`, plainDollars(amount)];
const deductionLine = (label: string, amount: number): AmountLine => [`${label}:`, `- ${plainDollars(amount)}`];
const written = (lines: readonly AmountLine[], { priced }: Pen) =>
  lines.map(([label, amount]) => priced(label, amount)).join('');

/** Up to four decimals: 7.5, 8, 7.8125. */
function formatPercent(percent: number): string {
  return percent.toFixed(4).replace(/\.?0+$/, '');
}

function allDiscounts({ edition, amounts }: Receipt): number {
  return edition === 'template' ? amounts.discount : round2(amounts.itemDiscounts + amounts.discount);
}

function cashRoundingLines({ cashRounding, preRoundingTotal }: ReceiptAmounts): AmountLine[] {
  if (cashRounding === 0) return [];
  const sign = cashRounding > 0 ? '+' : '-';
  return [
    amountLine('Original Total', preRoundingTotal),
    ['Cash Rounding:', sign + plainDollars(Math.abs(cashRounding))],
  ];
}

/** The total once more, near the top of the receipt. */
export function appendTopSummary(receipt: Receipt, { margins = true } = {}): string {
  const { amounts, copy } = receipt;
  const block = receipt.blocks.topSummary;
  if (!block.show || receipt.hasTipLine) return '';

  const lines: AmountLine[] = [];
  const discounts = allDiscounts(receipt);
  if (discounts > 0) {
    lines.push(
      amountLine(copy.totalBeforeDiscount, amounts.calculatedTotal + discounts),
      deductionLine(copy.discount, discounts),
    );
  }
  lines.push(...cashRoundingLines(amounts), amountLine(copy.totalAmount, amounts.calculatedTotal));
  const text = written(lines, penFor(receipt.width, block.align));
  return margins ? withMargins(block, text) : text;
}

function discountSummaryLines(receipt: Receipt): AmountLine[] {
  const { amounts, copy } = receipt;
  if (receipt.edition === 'template') return [];
  const lines: AmountLine[] = [];
  const discounts = allDiscounts(receipt);
  if (discounts > 0) lines.push(amountLine(copy.totalBeforeDiscount, amounts.calculatedTotal + discounts));
  if (amounts.itemDiscounts > 0) lines.push(deductionLine('Item Discounts (included)', amounts.itemDiscounts));
  return lines;
}

function taxLines({ context: { businessType }, amounts, copy }: Receipt): AmountLine[] {
  const { taxForm, tax, salesTaxRate, exciseTax, exciseRate = 0 } = amounts;
  if (taxForm === 'unstated' || (businessType !== 'restaurant' && businessType !== 'cannabis')) return [];

  const lines = [amountLine(`${copy.salesTax} (${formatPercent(salesTaxRate)}%)`, tax)];
  if (exciseTax > 0) {
    lines.push(
      amountLine(exciseRate > 0 ? `${copy.exciseTax} (${formatPercent(exciseRate)}%)` : copy.exciseTax, exciseTax),
    );
  }
  return taxForm === 'itemised'
    ? [
        amountLine('Tax', round2(tax + exciseTax)),
        ...lines.map(([label, amount]): AmountLine => [`  ${label}`, amount]),
      ]
    : lines;
}

function tipAndDeliveryLines({ amounts: { staffTip, delivery }, copy }: Receipt): AmountLine[] {
  if (!delivery) return staffTip > 0 ? [amountLine(copy.tips, staffTip)] : [];
  return [
    amountLine('Store staff tip', staffTip),
    amountLine('Driver tip', delivery.driverTip),
    amountLine('Delivery fee', delivery.fee),
  ];
}

/** Stands in place of the total on a check that the guest signs. */
export function getUnpaidReceiptTipLineString(total: number, width: number, align?: string | null): string {
  const { wlines } = penFor(width, align);
  const centred = penFor(width, 'center').wlines;
  const tipBlank = '_'.repeat(clamp(Math.floor(0.4 * width), 12, 16));
  return [
    `${twoColumnRow('Sale Amount', plainDollars(total), width)}\n\n`,
    `${twoColumnRow('Tip', tipBlank, width)}\n\n`,
    centred('_'.repeat(Math.max(20, width - 2))),
    centred('SIGNATURE'),
    '\n',
    wlines('Final amount will be calculated based on'),
    wlines('selected payment method: cash or card.'),
  ].join('');
}

export function totalsBlock(receipt: Receipt): string {
  const { amounts, copy, width } = receipt;
  const block = receipt.blocks.totals;
  if (!block.show) return '';

  const lines = [...discountSummaryLines(receipt), amountLine(copy.subtotal, amounts.subtotal), ...taxLines(receipt)];
  if (amounts.discount > 0) lines.push(deductionLine(copy.discount, amounts.discount));
  if (amounts.processingFee > 0) lines.push(amountLine(copy.cardFee, amounts.processingFee));
  lines.push(...tipAndDeliveryLines(receipt));
  if (amounts.unconfirmed) lines.push(['Payment breakdown unconfirmed', '']);
  lines.push(...cashRoundingLines(amounts));

  if (!receipt.hasTipLine) lines.push(amountLine(copy.total, amounts.calculatedTotal));
  const tipLines = receipt.hasTipLine ? getUnpaidReceiptTipLineString(amounts.calculatedTotal, width, block.align) : '';
  const pen = penFor(width, block.align);
  return withMargins(block, pen.separator + written(lines, pen) + tipLines);
}
