import { asRldRecord, cleanText } from './rld-record';

type OptionalText = string | null | undefined;

const PLACEHOLDER_NAME = /^rld product(\s+#?\s*\d+)?$/i;
const BULK_NAME = /^bulk(\s+flower)?$/i;

/** The name that an import gives a product until someone names it. */
export function isRldPlaceholderName(name: string): boolean {
  return PLACEHOLDER_NAME.test(name);
}

function titleCased(strain: string): string {
  return strain.replace(/\s+/g, ' ').replace(/\b\p{Ll}/gu, (letter) => letter.toLocaleUpperCase());
}

/** "Bulk Flower" tells a cashier nothing when a dozen strains carry that name. */
export function suggestedRldBulkProductName(productName: unknown, strainName: unknown): string | null {
  const strain = cleanText(strainName);
  return strain && BULK_NAME.test(cleanText(productName) ?? '') ? `${titleCased(strain)} Bulk Flower` : null;
}

export function rldProductNeedsCashierName(record: unknown, name: OptionalText): boolean {
  const rld = asRldRecord(record);
  if (!rld || cleanText(rld.rldProductName)) return false;

  const given = cleanText(name)?.toLowerCase();
  const inventoryId = cleanText(rld.rldInventoryId)?.toLowerCase();
  return !given || given === 'rld product' || (inventoryId !== undefined && given === `rld product ${inventoryId}`);
}

/** The name to show. A name that the store chose always wins over the regulator's. */
export function rldProductName<Name extends OptionalText>(record: unknown, name: Name): string | Name {
  const rld = asRldRecord(record);
  if (!rld) return name;

  const given = cleanText(name);
  if (given && !isRldPlaceholderName(given) && !BULK_NAME.test(given)) return name;

  const regulatorName = cleanText(rld.rldProductName);
  if (regulatorName) return suggestedRldBulkProductName(regulatorName, rld.rldStrainName) ?? regulatorName;
  if (!rldProductNeedsCashierName(rld, name)) return name;
  return cleanText(rld.rldStrainName) ?? cleanText(rld.rldProductType) ?? name;
}

export function rldProductDescription<Text extends OptionalText>(record: unknown, description: Text): string | Text {
  const rld = asRldRecord(record);
  if (!rld) return description;
  return cleanText(description) ?? cleanText(rld.rldProductType) ?? description;
}
