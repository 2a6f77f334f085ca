import { atLeastZero, isWithin, round2, sum } from '../money/cents';
import { calculateProductLineNetTotal } from '../money/line-totals';
import { calculateTax, getExciseTaxAmount, normalizeTaxRatePercent } from '../money/tax-from-rates';
import type { AdminOrderLine, AdminOrderPayload } from '../order/admin-order';
import { isMedicalSale } from '../order/order-facts';
import type { ReceiptFormattingContext } from './context';

export interface IncludedTaxAmounts {
  readonly salesTax: number;
  readonly exciseTax: number;
  /** Both taxes together, for each line. */
  readonly lineTaxes: readonly number[];
}

export interface ExciseTaxDisplay {
  readonly amount: number;
  readonly ratePercent?: number;
}

/** Rounds the running share rather than each share, so that the shares add up to the tax exactly. */
function spreadTax(tax: number, nets: readonly number[]): number[] {
  const total = round2(sum(nets));
  if (total <= 0 || tax <= 0) return nets.map(() => 0);
  let runningNet = 0;
  let allotted = 0;
  return nets.map((net) => {
    const before = allotted;
    runningNet = round2(runningNet + net);
    allotted = round2((tax * runningNet) / total);
    return round2(allotted - before);
  });
}

function isRegulated(line: AdminOrderLine): boolean {
  return Boolean(line.cannabisBarcodeId) || (line.cannabisQuantityPerUnit ?? 0) > 0;
}

/** Backs both taxes out of prices that include them. Goods other than cannabis bear no excise. */
export function includedCannabisReceiptAmounts(
  lines: readonly AdminOrderLine[],
  cashSubtotal: number,
  discount: number,
  salesRatePercent: number,
  exciseRatePercent: number,
): IncludedTaxAmounts {
  // An order that marks no line at all is taken to be all cannabis.
  const isCannabis = lines.some(isRegulated) ? isRegulated : () => true;
  const netOf = (line: AdminOrderLine) => calculateProductLineNetTotal(line, { includeModifiers: false });
  const cannabisNets = lines.map((line) => (isCannabis(line) ? netOf(line) : 0));
  const otherNets = lines.map((line) => (isCannabis(line) ? 0 : netOf(line)));

  const cannabisTotal = round2(sum(cannabisNets));
  const otherTotal = round2(atLeastZero(cashSubtotal - cannabisTotal));
  const cannabisDiscount = cashSubtotal === 0 ? 0 : round2((discount * cannabisTotal) / cashSubtotal);
  const otherDiscount = discount - cannabisDiscount;

  const cannabisBase =
    atLeastZero(round2(cannabisTotal - cannabisDiscount)) / (1 + (salesRatePercent + exciseRatePercent) / 100);
  const otherBase = atLeastZero(round2(otherTotal - otherDiscount)) / (1 + salesRatePercent / 100);
  const cannabisSalesTax = round2((cannabisBase * salesRatePercent) / 100);
  const exciseTax = round2((cannabisBase * exciseRatePercent) / 100);
  const otherSalesTax = round2((otherBase * salesRatePercent) / 100);

  const cannabisShares = spreadTax(round2(cannabisSalesTax + exciseTax), cannabisNets);
  const otherShares = spreadTax(otherSalesTax, otherNets);
  return {
    salesTax: round2(cannabisSalesTax + otherSalesTax),
    exciseTax,
    lineTaxes: cannabisShares.map((share, index) => round2(share + (otherShares[index] ?? 0))),
  };
}

/** The excise of prices without tax. The order's `exciseTax` may be an amount or a rate; its total tells which. */
export function resolveExciseTaxDisplay(
  order: AdminOrderPayload,
  context: ReceiptFormattingContext,
  taxIncluded: boolean,
  subtotal: number,
  salesTax: number,
  processingFee: number,
  discount: number,
): ExciseTaxDisplay {
  if (context.businessType !== 'cannabis' || taxIncluded) return { amount: 0 };

  const stored = order.exciseTax ?? 0;
  const ratePercent = normalizeTaxRatePercent(context.exciseTaxRatePercent);
  const cannabisLines = (order.orderDetailsModelList ?? []).filter((line) => line.productCannabisModel);
  const base = sum(cannabisLines.map((line) => calculateProductLineNetTotal(line)));
  const computed = calculateTax(base, ratePercent ?? 0);
  const implied =
    order.totalAmount === undefined
      ? undefined
      : round2(order.totalAmount + discount - subtotal - salesTax - (order.tips ?? 0) - processingFee);

  if (stored <= 0) {
    // Patients pay no excise, and a sale discounted to a few cents owes none that rounds to a cent.
    const noneCharged = isMedicalSale(order) || (order.paid === true && implied === 0);
    return { amount: noneCharged ? 0 : computed, ratePercent };
  }
  if (implied !== undefined && implied > 0 && isWithin(0.01, stored, implied)) {
    return { amount: round2(stored), ratePercent };
  }
  if (!ratePercent) {
    const atStoredRate = getExciseTaxAmount(order, false);
    return atStoredRate > 0 ? { amount: atStoredRate, ratePercent: stored } : { amount: round2(stored) };
  }
  const storedIsTheRate = computed > 0 && isWithin(0.0001, stored, ratePercent);
  return { amount: storedIsTheRate ? computed : round2(stored), ratePercent };
}
