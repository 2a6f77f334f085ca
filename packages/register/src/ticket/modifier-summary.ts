import type { CartLineItem } from '@brivel/records';

/** "Large · Cheese x2"; undefined for a line without options. */
export function formatModifierSummary(line: Pick<CartLineItem, 'variants' | 'addons'>): string | undefined {
  const names = [
    ...(line.variants ?? []).map(({ name }) => name),
    ...(line.addons ?? []).map(({ name, quantity }) => ((quantity ?? 1) > 1 ? `${name} x${quantity}` : name)),
  ];
  return names.length > 0 ? names.join(' · ') : undefined;
}
