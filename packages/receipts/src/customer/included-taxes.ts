import { atLeastZero, round2, sum } from '../money/cents';
import { calculateProductLineNetTotal } from '../money/line-totals';
import type { AdminOrderLine } from '../order/admin-order';

export interface IncludedTaxAmounts {
  readonly salesTax: number;
  readonly exciseTax: number;
  /** Both taxes together, for each line. */
  readonly lineTaxes: readonly number[];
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
  const cannabisNets = lines.map((line) => (isCannabis(line) ? calculateProductLineNetTotal(line) : 0));
  const otherNets = lines.map((line) => (isCannabis(line) ? 0 : calculateProductLineNetTotal(line)));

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
