import { cannabisContentUnit, isRldCannabisRecord } from '@brivel/cannabis';
import { asRecord, numberOr, statedNumber, textOf, trimmedText } from '@brivel/core/values';

function isGramUnit(unit: unknown): boolean {
  return /^(g|grams?)$/i.test(trimmedText(unit));
}

function isPositive(value: unknown): boolean {
  return numberOr(value, 0) > 0;
}

/** Whether the regulator sells the product by the gram, so that a line's quantity already counts grams. */
export function isRldGramSale(cannabisModel: unknown): boolean {
  return isGramUnit(asRecord(cannabisModel).rldSaleUnit);
}

/** What one sold unit holds, in the unit of its package content and as the record stores it. */
export function cannabisSaleQuantityPerUnit(cannabisModel: unknown): number | string | undefined {
  if (isRldGramSale(cannabisModel)) return 1;
  const model = asRecord(cannabisModel);
  const contents = [model.cannabisQuantity, model.packageContentQuantity, model.rldPackageContentQuantity];
  const stored = isRldCannabisRecord(model)
    ? contents.find(isPositive)
    : [...contents, model.quantity, model.weight, model.amount].find((value) => value != null);
  return typeof stored === 'number' || typeof stored === 'string' ? stored : undefined;
}

/** The same as a number, as an order's line states it. */
export function orderedQuantityPerUnit(cannabisModel: unknown): number | undefined {
  const stored = statedNumber(cannabisSaleQuantityPerUnit(cannabisModel));
  if (stored !== null) return stored;
  const { saleUnit, uom } = asRecord(cannabisModel);
  const isPackage = ['pkg', 'package'].includes(textOf(saleUnit ?? uom).toLowerCase());
  return isPackage && !isRldCannabisRecord(cannabisModel) ? 1 : undefined;
}

/** The grams that one unit counts for a coupon. Content in any other unit, such as mg of THC, counts for none. */
export function cannabisCouponWeight(cannabisModel: unknown, linePerUnit?: unknown): number {
  if (isRldGramSale(cannabisModel)) return 1;

  const unit = cannabisContentUnit(asRecord(cannabisModel)) ?? '';
  const given = linePerUnit != null;
  if (!isGramUnit(unit) && !(unit === '' && given)) return 0;

  const lineDecides = isPositive(linePerUnit) || (given && !isRldCannabisRecord(cannabisModel));
  const grams = lineDecides ? linePerUnit : cannabisSaleQuantityPerUnit(cannabisModel);
  return isPositive(grams) ? Number(grams) : 0;
}
