import { asRecord, numberOr, statedNumber, type UnknownRecord } from '@brivel/core/values';
import { allocateCurrencyByWeight } from '../discounts/allocation';
import { ARITHMETIC_NOISE, notBelowZero, plainCents, plainCentsOf, roundLineCurrency, sumOf } from '../money';
import { leftInTotal, orderTax } from './order-tax';
import { mayLoseCents, savedDiscountedPrice, savedNumber, savedOrderItemUnitPrice } from './saved-line';

/** Whole cents, rounded as the register rounds a line. */
const lineCents = (dollars: number): number => plainCents(roundLineCurrency(dollars));

const unitsOf = (line: UnknownRecord): number => notBelowZero(line.quantity ?? 1);

/** What a line came to, in cents, before and after its own discount. */
interface Charge {
  readonly line: UnknownRecord;
  readonly gross: number;
  readonly net: number;
}

/** Up to half a cent for every unit. Each line is rounded too, so a part of a cent may come out as a whole one. */
const isRounding = (cents: number, lines: readonly UnknownRecord[]): boolean =>
  Math.abs(cents) <= sumOf(lines, (line) => Math.ceil(unitsOf(line) / 2));

/**
 * What a deal's rounding adds to one unit. Under "3 for $10" every line has the same base price, and only its allocated
 * price says which of them bears the odd cent. Some writers count the options in that price and some don't.
 */
function dealRounding(line: UnknownRecord, unitPrice: number): number {
  const allocated = statedNumber(line.allocatedUnitPrice);
  if (allocated === null) return 0;
  const mostPerUnit = 0.005 + 0.011 / unitsOf(line);
  const differences = [unitPrice, numberOr(line.basePrice, 0)].map((price) => allocated - price);
  return differences.find((difference) => Math.abs(difference) <= mostPerUnit) ?? 0;
}

/** What the line says of itself. */
function statedCharge(line: UnknownRecord): Charge {
  const units = unitsOf(line);
  const unitPrice = savedOrderItemUnitPrice(line);
  const gross = lineCents((unitPrice + dealRounding(line, unitPrice)) * units);
  const off = plainCentsOf(line.discountAmount);
  const discounted = savedDiscountedPrice(line);
  if (discounted === undefined) return { line, gross, net: Math.max(0, gross - off) };

  const net = Math.min(gross, lineCents(notBelowZero(discounted) * units));
  // The discount was taken off the price as it was sent, so the two give that back.
  return { line, gross: off > 0 && isRounding(net + off - gross, [line]) ? net + off : gross, net };
}

/** What the order's total holds beyond its lines, in cents; 0 where the total doesn't tell. */
function centsBeyond(charges: readonly Charge[], order: UnknownRecord): number {
  const goods = sumOf(charges, ({ net }) => net) / 100;
  const isTaxAdded = order.taxIncluded !== true;
  const tax = isTaxAdded ? orderTax(order, goods) : 0;
  const exciseTax = isTaxAdded ? notBelowZero(order.exciseTax) : 0;
  const left = leftInTotal(order, goods + exciseTax + notBelowZero(order.tips ?? order.tip));

  // Where the order keeps a rate, the missing cents were taxed too. Some discounts are taken off before the tax.
  const isRate = isTaxAdded && tax !== numberOr(order.tax, 0);
  const rate = isRate ? numberOr(order.tax, 0) / 100 : 0;
  const taxes = isRate ? [goods, goods - notBelowZero(order.discount)].map((taxed) => taxed * rate) : [tax];
  const readings = left.flatMap((amount) => taxes.map((each) => plainCents((amount - each) / (1 + rate))));
  return readings.reduce((nearest, cents) => (Math.abs(cents) < Math.abs(nearest) ? cents : nearest), readings[0] ?? 0);
}

/** What each of these lost of the missing cents. */
function sharesOf(missing: number, charges: readonly Charge[]): number[] {
  // A weight's price is whole dollars as a rule: 24.99 was 25.00, and 110.04 was 110.00.
  const toDollars = charges.map(({ line, net }) => {
    const off = Math.round(net / 100) * 100 - net;
    return isRounding(off, [line]) ? off : 0;
  });
  if (sumOf(toDollars, (off) => off) === missing) return toDollars;
  const weights = charges.map(({ line }) => unitsOf(line));
  return allocateCurrencyByWeight(weights, Math.abs(missing) / 100).map(
    (share) => Math.sign(missing) * plainCents(share),
  );
}

/** What rounding took from the lines is what they miss of the order's total. */
function withMissingCents(charges: readonly Charge[], missing: number): readonly Charge[] {
  const rounded = charges.filter(({ line, net }) => {
    const baseCents = numberOr(line.basePrice, 0) * 100;
    const isWhole = Math.abs(baseCents - Math.round(baseCents)) < 1e-6;
    // A discounted price has whole cents from the start.
    return isWhole && mayLoseCents(line) && net > 0 && savedDiscountedPrice(line) === undefined;
  });
  // The price that a deal allocated to its line tells the cents that it lost.
  const untold = rounded.filter(({ line }) => line.allocatedUnitPrice == null);
  const bearers = [untold, rounded].find((some) =>
    isRounding(
      missing,
      some.map(({ line }) => line),
    ),
  );
  if (missing === 0 || !bearers) return charges;

  const shares = sharesOf(missing, bearers);
  return charges.map((charge) => {
    const share = shares[bearers.indexOf(charge)] ?? 0;
    return { ...charge, gross: charge.gross + share, net: charge.net + share };
  });
}

/** The nearest price per unit at which so many units come to these cents, however they are rounded. */
function priceFor(cents: number, units: number, price: number): number {
  // A half cent is lifted by some roundings, and not by others.
  const near = [price, price + ARITHMETIC_NOISE].find((unitPrice) =>
    [lineCents, plainCents].every((rounded) => rounded(unitPrice * units) === cents),
  );
  return near ?? cents / 100 / units;
}

function priced<Line extends object>(line: Line, { line: record, gross, net }: Charge): Line {
  const units = unitsOf(record);
  const basePrice = savedNumber(record.basePrice);
  if (basePrice === undefined || units === 0) return line;

  const unitPrice = savedOrderItemUnitPrice(record);
  const discounted = savedDiscountedPrice(record);
  return {
    ...line,
    basePrice: basePrice + (priceFor(gross, units, unitPrice) - unitPrice),
    ...(discounted !== undefined && { priceAfterCoupon: priceFor(net, units, discounted) }),
  };
}

/**
 * The order's lines at the prices that were charged, to be shown and printed. Some services keep a price per unit as it
 * was sent, and some round it to cents: 3.5 g for 25.00 and 3.5 g at 7.14 are the same line then, and only the order's
 * total tells them apart.
 */
export function chargedLines<Line extends object>(order: object, lines: readonly Line[]): Line[] {
  const stated = lines.map((line) => statedCharge(asRecord(line)));
  const charges = withMissingCents(stated, centsBeyond(stated, asRecord(order)));
  return lines.map((line, place) => {
    const charge = charges[place];
    return charge && mayLoseCents(charge.line) ? priced(line, charge) : line;
  });
}
