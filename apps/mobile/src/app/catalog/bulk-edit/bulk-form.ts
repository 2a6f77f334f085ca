/*
 * Defines what the bulk edit form holds, checks it, and turns its cannabis fields into request
 * data. Run bulkFormProblem first: cannabisChanges converts without checking, and a blank quantity
 * would become 0. The price is not part of its result, so the caller must send that separately.
 */
import { CATALOG_BULK_EDIT_DEFAULT_REASON, type BulkUpdateCannabisProductsRequest } from '@brivel/api';
import { formatManufacturerName } from '@brivel/catalog';
import { statedNumber, withoutAbsent } from '@brivel/core/values';

/**
 * Names switches, not form keys: 'strainTag' guards strainTagId.
 */
export type BulkField = 'price' | 'manufacturer' | 'strainTag' | 'quantity' | 'unit';

export interface BulkForm {
  /** Only these are sent. A field that is switched off keeps what was typed in it. */
  readonly enabled: ReadonlySet<BulkField>;
  readonly price: string;
  readonly manufacturer: string;
  readonly manufacturerMode: 'existing' | 'new';
  readonly strainTagId: number | null;
  readonly quantity: string;
  readonly unit: string;
  readonly reason: string;
}

export interface CatalogPlace {
  readonly storeId?: number | null;
  readonly menuId?: number | null;
}

/**
 * The message in bulkFormProblem spells out 160 itself, so change both together.
 */
export const LONGEST_REASON = 160;

export const BLANK_BULK_FORM: BulkForm = {
  enabled: new Set(),
  price: '',
  manufacturer: '',
  manufacturerMode: 'existing',
  strainTagId: null,
  quantity: '',
  unit: 'g',
  reason: CATALOG_BULK_EDIT_DEFAULT_REASON,
};

/** The first thing that keeps the form from being applied. A blank field never means "leave it as it is". */
export function bulkFormProblem(form: BulkForm, productIds: readonly number[], place: CatalogPlace): string | null {
  const { enabled } = form;
  const reason = form.reason.trim();
  if (productIds.length === 0) return 'Choose at least one product.';
  if (!place.storeId || !place.menuId) return 'Open a loaded store and menu before editing products.';
  if (enabled.size === 0) return 'Choose at least one field to update.';
  // No readable number counts as -1 and is refused, while a price of 0 passes.
  if (enabled.has('price') && (statedNumber(form.price) ?? -1) < 0) return 'Enter a valid selling price.';
  if (enabled.has('manufacturer') && !form.manufacturer.trim()) return 'Enter a manufacturer.';
  if (enabled.has('strainTag') && form.strainTagId === null) return 'Choose a strain tag.';
  // Here the fallback is 0 and 0 itself is refused, since a package cannot be empty.
  if (enabled.has('quantity') && (statedNumber(form.quantity) ?? 0) <= 0) return 'Enter a package quantity.';
  if (enabled.has('unit') && !form.unit.trim()) return 'Choose a unit of measure.';
  if (!reason || reason.length > LONGEST_REASON) return 'Enter an audit reason up to 160 characters.';
  return null;
}

type CannabisChanges = Pick<BulkUpdateCannabisProductsRequest, 'compliance' | 'strainTagId'>;

/** Null when nothing but the price is switched on. */
export function cannabisChanges(form: BulkForm): CannabisChanges | null {
  // This also holds for an empty set. With price and unit on, the result carries the uom alone.
  if ([...form.enabled].every((field) => field === 'price')) return null;
  // The value is worked out even for a field that is off, then replaced by undefined.
  const when = <Value>(field: BulkField, value: Value) => (form.enabled.has(field) ? value : undefined);
  return withoutAbsent({
    compliance: withoutAbsent({
      manufacturer: when('manufacturer', formatManufacturerName(form.manufacturer)),
      cannabisQuantity: when('quantity', Number(form.quantity)),
      uom: when('unit', form.unit.trim()),
    }),
    strainTagId: when('strainTag', form.strainTagId),
  });
}
