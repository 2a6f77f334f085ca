/*
 * Converts a purchase between its saved form, with numbers and nulls, and the texts that form
 * fields hold. `purchaseCostDraft` fills the form from a saved entry or from defaults, and
 * `purchaseCostDetails` turns the typed texts back into details for the cost calculation.
 */
import { textOf } from '@brivel/core/values';
import type { PurchaseCostDetails } from './purchase-cost';

/**
 * The cost calculation compares these values as exact strings, so a new unit needs a conversion
 * there too.
 */
export const PURCHASE_UNITS: readonly { readonly value: string; readonly label: string }[] = [
  { value: 'EACH', label: 'Items / packages' },
  { value: 'CASE', label: 'Cases / boxes' },
  { value: 'G', label: 'Grams (g)' },
  { value: 'OZ', label: 'Ounces (oz)' },
  { value: 'LB', label: 'Pounds (lb)' },
  { value: 'ML', label: 'Milliliters (mL)' },
  { value: 'L', label: 'Liters (L)' },
];

/** A purchase as its form holds it. */
export interface PurchaseCostDraft {
  readonly purchaseUnit: string;
  readonly quantity: string;
  readonly unitsPerCase: string;
  readonly priceBasis: PurchaseCostDetails['priceBasis'];
  readonly amount: string;
  readonly fees: string;
  readonly discount: string;
  readonly sellableQuantity: string;
  readonly noCharge: boolean;
  readonly vendor: string;
  readonly invoiceReference: string;
  readonly purchasedOn: string;
  readonly notes: string;
}

/**
 * The default vendor applies only when nothing is saved: a saved entry with an empty vendor stays
 * empty.
 */
export function purchaseCostDraft(
  saved: { readonly details: PurchaseCostDetails } | null | undefined,
  defaultUnit = 'EACH',
  defaultVendor = '',
): PurchaseCostDraft {
  const details = saved?.details;
  return {
    purchaseUnit: details?.purchaseUnit ?? defaultUnit,
    quantity: textOf(details?.quantity),
    unitsPerCase: textOf(details?.unitsPerCase || null),
    priceBasis: details?.priceBasis ?? 'TOTAL',
    amount: textOf(details?.amount),
    fees: textOf(details?.fees ?? 0),
    discount: textOf(details?.discount ?? 0),
    sellableQuantity: textOf(details?.sellableQuantity || null),
    noCharge: details?.noCharge ?? false,
    vendor: saved ? textOf(details?.vendor) : defaultVendor.trim(),
    invoiceReference: textOf(details?.invoiceReference),
    purchasedOn: textOf(details?.purchasedOn),
    notes: textOf(details?.notes),
  };
}

/**
 * `Number('')` is 0, so blank text has to be caught first. A required field passes NaN as its
 * blank, which the preview refuses; fees and discount pass 0.
 */
const written = <Blank>(text: string, blank: Blank): number | Blank => (text.trim() ? Number(text) : blank);

/**
 * The spread carries the text fields over unchanged; the numeric fields must come after it to
 * replace their texts.
 */
export function purchaseCostDetails(draft: PurchaseCostDraft): PurchaseCostDetails {
  return {
    ...draft,
    quantity: written(draft.quantity, Number.NaN),
    unitsPerCase: written(draft.unitsPerCase, null),
    amount: written(draft.amount, Number.NaN),
    fees: written(draft.fees, 0),
    discount: written(draft.discount, 0),
    sellableQuantity: written(draft.sellableQuantity, null),
    purchasedOn: draft.purchasedOn || null,
    currency: 'USD',
  };
}
