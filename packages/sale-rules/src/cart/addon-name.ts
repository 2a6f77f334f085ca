import type { CartLineAddon } from '@brivel/records';

type CountedAddon = Pick<CartLineAddon, 'name'> & { readonly quantity?: number | null };

/** "Cheese x2". An order's line has no field for the count, so whoever cooks it reads it here. */
export function countedAddonName({ name, quantity }: CountedAddon): string {
  return (quantity ?? 1) > 1 ? `${name} x${quantity}` : name;
}
