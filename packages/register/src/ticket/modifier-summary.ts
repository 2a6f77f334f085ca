import type { CartLineItem } from '@brivel/records';
import { countedAddonName } from '@brivel/sale-rules';

/** "Large · Cheese x2"; undefined for a line without options. */
export function formatModifierSummary(line: Pick<CartLineItem, 'variants' | 'addons'>): string | undefined {
  const names = [...(line.variants ?? []).map(({ name }) => name), ...(line.addons ?? []).map(countedAddonName)];
  return names.length > 0 ? names.join(' · ') : undefined;
}
