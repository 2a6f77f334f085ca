import type { CartLineAddon } from '@brivel/records';

type CountedAddon = Pick<CartLineAddon, 'name'> & { readonly quantity?: number | null };

/** "Cheese x2". An order's line has no field for the count, so whoever cooks it reads it here. */
export function countedAddonName({ name, quantity }: CountedAddon): string {
  return (quantity ?? 1) > 1 ? `${name} x${quantity}` : name;
}

/** The count that an order's line has in the add-on's name, beside its own name on the menu: 2 for "Cheese x2". */
export function addonCountIn(savedName: string, ownName: string): number {
  const [, count = '1'] = savedName.startsWith(ownName)
    ? (/^ x([1-9]\d*)$/.exec(savedName.slice(ownName.length)) ?? [])
    : [];
  return Number(count);
}
