import type { ParsedVariantGroup } from '../../products';

/** A required single choice among options given as name and price. Group 4 has the variants 401, 402 and so on. */
export function group(
  id: number,
  name: string,
  prices: Record<string, number>,
  fields: Partial<ParsedVariantGroup> = {},
): ParsedVariantGroup {
  const productVariants = Object.entries(prices).map(([optionName, variantPrice], index) => ({
    variantModelId: id * 100 + index + 1,
    name: optionName,
    variantPrice,
    active: true,
    defaultSelected: false,
  }));
  const singleChoice = { multiSelected: false, special: false, minSelections: 1, maxSelections: 1 };
  return { id, name, active: true, ...singleChoice, productVariants, ...fields };
}
