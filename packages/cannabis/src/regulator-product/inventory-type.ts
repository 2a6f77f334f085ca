import { trimmedText } from '@brivel/core/values';
import { hasRldDisplayValue } from './rld-record';

/** The inventory type codes of the state's seed-to-sale system. */
const INVENTORY_TYPE_NAMES = new Map([
  ['5', 'Kief'],
  ['6', 'Flower'],
  ['7', 'Clone'],
  ['9', 'Other Material'],
  ['10', 'Seed'],
  ['11', 'Plant Tissue'],
  ['12', 'Mature Plant'],
  ['13', 'Flower Lot'],
  ['14', 'Other Material Lot'],
  ['15', 'Bubble Hash'],
  ['16', 'Hash'],
  ['17', 'Hydrocarbon Wax'],
  ['18', 'CO2 Hash Oil'],
  ['19', 'Food Grade Solvent Extract'],
  ['20', 'Infused Dairy Butter or Fat in Solid Form'],
  ['21', 'Infused Cooking Oil'],
  ['22', 'Solid Marijuana Infused Edible'],
  ['23', 'Liquid Marijuana Infused Edible'],
  ['24', 'Marijuana Extract for Inhalation'],
  ['25', 'Marijuana Infused Topicals'],
  ['26', 'Sample Jar'],
  ['27', 'Waste'],
  ['28', 'Usable Marijuana'],
  ['29', 'Wet Flower'],
  ['30', 'Marijuana Mix'],
  ['31', 'Marijuana Mix Packaged'],
  ['32', 'Marijuana Mix Infused'],
]);

/** The name to show for a product type, which the regulator gives as a code or as free text. */
export function formatCannabisProductType(value: unknown): string | null {
  if (!hasRldDisplayValue(value)) return null;

  const text = trimmedText(value);
  if (/^\d+$/.test(text)) return INVENTORY_TYPE_NAMES.get(text) ?? 'Unknown Inventory Type';
  return text.replace(/[\s_-]+/g, ' ').replace(/\b\w/g, (first) => first.toUpperCase());
}

export function resolveCannabisProductType(
  record: { rldProductType?: unknown; type?: unknown } | null | undefined,
): string | null {
  return formatCannabisProductType(record?.rldProductType) ?? formatCannabisProductType(record?.type);
}
