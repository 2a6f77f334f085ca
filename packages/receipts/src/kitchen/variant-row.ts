import { trimmedText } from '@brivel/core/values';
import type { AdminOrderVariant } from '../order/admin-order';

/** A variant of a normalised order, or of a cart that names it otherwise. */
export interface VariantRow extends AdminOrderVariant {
  variantName?: string;
  name?: string;
}

export function variantRowName(row: VariantRow): string {
  return trimmedText(row.childVariantName ?? row.variantName ?? row.name);
}
