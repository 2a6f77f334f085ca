import { numberOr } from '@brivel/core/values';
import type { BundlePriceTier } from '@brivel/records';
import { ARITHMETIC_NOISE, notBelowZero, plainCents, roundPlainCurrency, sumOf, withoutNoise } from '../money';
import {
  automaticGroupId,
  hasBundleMarks,
  restoreAutomaticVolumePrice,
  restoreAutomaticVolumePrices,
  type DealLine,
} from './automatic-pricing';

/** A `ProductBundle` or a `ParsedBundle`. It covers the products that its slots' options name, and no others. */
export interface VolumeDeal {
  id: number;
  dealType?: string;
  pricingMode?: string;
  /** Ascending by `minQuantity`. */
  priceTiers?: readonly BundlePriceTier[];
  slots?: readonly { id: number; options: readonly { id: number; productId?: number }[] }[];
  /** Variants whose charge a threshold rate includes. */
  includedVariantIds?: readonly number[];
}

interface DealOption {
  slotId: number;
  optionId: number;
}

/** What a deal comes to for the units on this ticket. */
interface DealTerms {
  deal: VolumeDeal;
  rate: number;
  coveredUnits: number;
  total: number;
  /** Of a threshold rate: what the first so many units cost together, in whole cents. */
  centsFor: ((units: number) => number) | null;
}

function isAutomaticDeal({ dealType, pricingMode, priceTiers }: VolumeDeal): boolean {
  const byCount = pricingMode === 'VOLUME_TIER' || pricingMode === 'THRESHOLD_RATE';
  return dealType === 'AUTOMATIC_QUANTITY' && byCount && Boolean(priceTiers?.length);
}

function unitsOf(line: DealLine): number {
  return notBelowZero(line.quantity ?? line.qty);
}

function withUnits<Line extends DealLine>(line: Line, units: number): Line {
  return { ...line, ...('quantity' in line && { quantity: units }), ...('qty' in line && { qty: units }) };
}

function optionsByProduct(deal: VolumeDeal): Map<number, DealOption> {
  const options = new Map<number, DealOption>();
  for (const slot of deal.slots ?? []) {
    for (const { id, productId } of slot.options) {
      if (productId != null) options.set(productId, { slotId: slot.id, optionId: id });
    }
  }
  return options;
}

/** Savings don't stack: an offer, a discount, a picked bundle or an earlier deal keeps a line out. */
function mayJoinDeal(line: DealLine): boolean {
  // A bundle parent's `productId` is the bundle's id, which some product may happen to share.
  const inBundle = line.bundleId != null || hasBundleMarks(line) || line.lineType === 'bundle_parent';
  const discounted = Boolean(line.lineDiscount) || line.discountedUnitPrice != null || line.discountedLineTotal != null;
  return !inBundle && !line.marketingOfferCode && !discounted;
}

function termsFor(deal: VolumeDeal, units: number): DealTerms | null {
  // Weights of 0.7, 0.2 and 0.1 add up to a hair under 1.
  const reached = units + ARITHMETIC_NOISE;
  const tier = deal.priceTiers?.filter(({ minQuantity }) => minQuantity <= reached).pop();
  if (!tier) return null;
  const { minQuantity, unitPrice } = tier;

  if (deal.pricingMode === 'VOLUME_TIER') {
    const coveredUnits = Math.floor(reached / minQuantity) * minQuantity;
    return { deal, rate: unitPrice, coveredUnits, total: roundPlainCurrency(unitPrice * coveredUnits), centsFor: null };
  }
  // 2.8 g and 3.15 g add up to a hair under 5.95 g, which would take a half cent down instead of up.
  const centsFor = (count: number) => Math.round(withoutNoise((plainCents(unitPrice) * count) / minQuantity));
  return { deal, rate: unitPrice / minQuantity, coveredUnits: units, total: centsFor(units) / 100, centsFor };
}

function includedVariantCharge(line: DealLine, { includedVariantIds = [] }: VolumeDeal): number {
  return sumOf(line.variantSelections, ({ variantId, price }) =>
    includedVariantIds.includes(numberOr(variantId, NaN)) ? notBelowZero(price) : 0,
  );
}

/** The line with `units` of it at the deal's price, `unitsBefore` being covered on earlier lines. */
function coveredLine<Line extends DealLine>(
  line: Line,
  option: DealOption,
  { deal, rate, total, centsFor }: DealTerms,
  units: number,
  unitsBefore: number,
): Line {
  const basePrice = line.basePrice ?? line.unitPrice;
  const extras = Math.max(0, line.unitPrice - basePrice);
  // Not a spread: V8 gives each spread copy that gains fields a shape of its own, which slows every later reader.
  const covered = Object.assign({}, line, {
    unitPrice: rate + extras,
    basePrice: rate,
    originalUnitPrice: line.originalUnitPrice ?? basePrice,
    bundleId: deal.id,
    bundleGroupId: automaticGroupId(deal.id),
    bundleSlotId: option.slotId,
    bundleOptionId: option.optionId,
    bundleQuotedTotal: total,
  });
  if (!centsFor) return covered;

  // Rounding the running total, not each line, makes 3 for $10 come to 3.33 + 3.34 + 3.33.
  const unitRate = (centsFor(unitsBefore + units) - centsFor(unitsBefore)) / 100 / units;
  const included = Math.min(extras, includedVariantCharge(line, deal));
  covered.unitPrice = unitRate + extras - included;
  covered.allocatedUnitPrice = covered.unitPrice;
  covered.automaticRoundingAdjustment = unitRate - rate - included;
  return covered;
}

function remainderId(id: string | number, dealId: number, taken: readonly unknown[]): string {
  const stem = `${id}:remainder-${dealId}`;
  let free = stem;
  for (let attempt = 1; taken.includes(free); attempt += 1) free = `${stem}-${attempt}`;
  return free;
}

/** The units of a line that the deal leaves over, as a new line at the line's own price. */
function remainderLine<Line extends DealLine>(line: Line, units: number, dealId: number, lines: readonly Line[]): Line {
  const remainder = withUnits(restoreAutomaticVolumePrice(line), units);
  delete remainder.originalOrderDetailId;
  const idsOf = (field: 'id' | 'lineId') => lines.map((other) => other[field]);
  if (line.id != null) remainder.id = remainderId(line.id, dealId, idsOf('id'));
  if (line.lineId != null) remainder.lineId = remainderId(line.lineId, dealId, idsOf('lineId'));
  return remainder;
}

/** What one unit costs without the deal, of all that the deal's price would pay for. */
function ownUnitCost(line: DealLine, { deal, centsFor }: DealTerms): number {
  const basePrice = line.basePrice ?? line.unitPrice;
  const extras = Math.max(0, line.unitPrice - basePrice);
  return basePrice + (centsFor ? Math.min(extras, includedVariantCharge(line, deal)) : 0);
}

/** A patient's 4 units at 6.00 must not ring 30.00 under "4 for $30". */
function savesMoney(terms: DealTerms, lines: readonly DealLine[]): boolean {
  let unitsLeft = terms.coveredUnits;
  let ownCost = 0;
  for (const line of lines) {
    const units = Math.min(unitsLeft, unitsOf(line));
    ownCost += units * ownUnitCost(line, terms);
    unitsLeft -= units;
  }
  return plainCents(terms.total) < plainCents(ownCost);
}

function applyDeal<Line extends DealLine>(lines: Line[], deal: VolumeDeal): Line[] {
  const options = optionsByProduct(deal);
  const optionFor = (line: Line) => {
    const option = line.productId == null ? undefined : options.get(line.productId);
    return option && mayJoinDeal(line) ? option : undefined;
  };
  const candidates = lines.filter(optionFor);
  const terms = termsFor(deal, sumOf(candidates, unitsOf));
  if (!terms || !savesMoney(terms, candidates)) return lines;

  const priced: Line[] = [];
  let unitsBefore = 0;
  for (const line of lines) {
    const option = optionFor(line);
    const units = unitsOf(line);
    const unitsLeft = withoutNoise(terms.coveredUnits - unitsBefore);
    if (!option || units === 0 || unitsLeft <= 0) {
      priced.push(line);
    } else if (units <= unitsLeft + ARITHMETIC_NOISE) {
      priced.push(coveredLine(line, option, terms, units, unitsBefore));
      unitsBefore += units;
    } else {
      priced.push(withUnits(coveredLine(line, option, terms, unitsLeft, unitsBefore), unitsLeft));
      priced.push(remainderLine(line, withoutNoise(units - unitsLeft), deal.id, lines));
      unitsBefore += unitsLeft;
    }
  }
  return priced;
}

function sameValue(before: unknown, after: unknown): boolean {
  if (Object.is(before, after)) return true;
  return typeof before === 'number' && typeof after === 'number' && Math.abs(before - after) <= ARITHMETIC_NOISE;
}

function sameLine(before: DealLine | undefined, after: DealLine): boolean {
  if (before === after) return true;
  if (!before || Object.keys(before).length !== Object.keys(after).length) return false;
  for (const field in after) {
    if (!(field in before) || !sameValue(Reflect.get(before, field), Reflect.get(after, field))) return false;
  }
  return true;
}

const SET_BY_A_SPLIT = new Set(['id', 'lineId', 'quantity', 'qty', 'originalOrderDetailId']);

function isRemainderOf(source: DealLine, line: DealLine): boolean {
  const named = (field: 'id' | 'lineId') => String(line[field]).startsWith(`${source[field]}:remainder-`);
  if (!named('id') && !named('lineId')) return false;
  return Object.keys({ ...source, ...line }).every((field) => {
    const [own, other]: unknown[] = [Reflect.get(source, field), Reflect.get(line, field)];
    // The options of a ticket that was stored and read again are copies.
    return SET_BY_A_SPLIT.has(field) || sameValue(own, other) || JSON.stringify(own) === JSON.stringify(other);
  });
}

/** A remainder that has since got a discount of its own, or been saved as a line of its own, stays apart. */
function mayRejoin(line: DealLine): boolean {
  const isRemainder = `${line.id} ${line.lineId}`.includes(':remainder-');
  return isRemainder && line.originalOrderDetailId == null && mayJoinDeal(line);
}

/** Undoes earlier splits, or every unit that is added past a tier would leave one more line on the ticket. */
function rejoinRemainders<Line extends DealLine>(lines: readonly Line[]): Line[] {
  const joined: Line[] = [];
  for (const line of lines) {
    const index = mayRejoin(line) ? joined.findIndex((earlier) => isRemainderOf(earlier, line)) : -1;
    const source = joined[index];
    if (source) joined[index] = withUnits(source, withoutNoise(unitsOf(source) + unitsOf(line)));
    else joined.push(line);
  }
  return joined;
}

/**
 * Prices the lines afresh under the store's automatic deals, the lowest deal id first. Gives back the very list when
 * nothing changed: the register runs this again for every new list, so a mere copy would keep it busy for ever.
 */
export function applyAutomaticVolumePricing<Line extends DealLine>(
  lines: Line[],
  deals: readonly VolumeDeal[],
): Line[] {
  const inOrder = deals.filter(isAutomaticDeal).sort((a, b) => a.id - b.id);
  const priced = inOrder.reduce(applyDeal, rejoinRemainders(restoreAutomaticVolumePrices(lines)));
  const unchanged = priced.length === lines.length && priced.every((line, index) => sameLine(lines[index], line));
  return unchanged ? lines : priced;
}
