/*
 * Turns a regulator's cannabis record into labelled text rows for the product sheet. Each field is
 * paired with its label in display order, pairs with no displayable value are dropped, and the
 * rest become text with a flag for the key facts.
 */
import { hasRldDisplayValue, isRldCannabisRecord, withRldCannabisAliases } from '@brivel/cannabis';
import { textOf } from '@brivel/core/values';
import type { CannabisRecord } from '@brivel/records';

export interface RegulatorRow {
  readonly label: string;
  readonly value: string;
  /** Shown at the top of the sheet too. */
  readonly isKeyFact: boolean;
}

/**
 * Matched against the row labels by exact text, so a label reworded in only one of the two places
 * loses its flag silently.
 */
const KEY_FACTS = new Set(['Strain', 'Medical only', 'Available quantity', 'Sale unit', 'Total THC %']);

/**
 * Anything but a real boolean gives null, which drops the row, so an unknown flag is not shown as
 * "No".
 */
const yesOrNo = (flag: unknown) => (typeof flag === 'boolean' ? (flag ? 'Yes' : 'No') : null);

function packageWeight(model: CannabisRecord): string | null {
  const { cannabisQuantity, uom } = withRldCannabisAliases(model);
  // A unit without a quantity makes no row. A quantity of 3.5 with the unit g reads "3.5 g", and
  // without a unit just "3.5".
  if (!hasRldDisplayValue(cannabisQuantity)) return null;
  return [cannabisQuantity, uom].filter(hasRldDisplayValue).map(textOf).join(' ');
}

/** What the regulator's record says of a product; nothing for any other record. */
export function regulatorRows(model: CannabisRecord | null): RegulatorRow[] {
  if (!model || !isRldCannabisRecord(model)) return [];
  const rows: [label: string, value: unknown][] = [
    ['Product name', model.rldProductName],
    ['Product type', model.rldProductType],
    ['Barcode', model.rldBarCode],
    ['Inventory ID', model.rldInventoryId],
    ['Room type', model.rldRoomType],
    ['Strain', model.rldStrainName],
    ['Medical only', yesOrNo(model.rldMedicalOnly)],
    ['Available quantity', model.rldAvailableQuantity],
    ['Sale unit', model.rldSaleUnit],
    ['Whole-number quantity required', yesOrNo(model.rldQuantityMustBeWholeNumber)],
    ['Package Weight', packageWeight(model)],
    ['Servings per package', model.rldServingsPerPackage],
    ['Total THC %', model.rldTotalThcPercent],
    ['Total THC mg/g', model.rldTotalThcMgPerGram],
    ['Total THC mg/mL', model.rldTotalThcMgPerMl],
    ['Total THC mg/package', model.rldTotalThcMgPerPackage],
    ['Delta-9 THC %', model.rldDelta9ThcPercent],
    ['Delta-9 THC mg/g', model.rldDelta9ThcMgPerGram],
    ['Delta-9 THC mg/mL', model.rldDelta9ThcMgPerMl],
    ['Delta-9 THC mg/package', model.rldDelta9ThcMgPerPackage],
    ['Expiration date', model.rldExpirationDate],
  ];
  // Filtering runs before textOf, while a missing value can still be told from a text.
  return rows
    .filter(([, value]) => hasRldDisplayValue(value))
    .map(([label, value]) => ({ label, value: textOf(value), isKeyFact: KEY_FACTS.has(label) }));
}
