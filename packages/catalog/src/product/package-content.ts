import { asRecord, statedNumber } from '@brivel/core/values';

/** The package size of a cannabis record, such as "3.5 g"; a dash when it states none. */
export function formatPackageContent(record: unknown): string {
  const facts = asRecord(record);
  const quantity = statedNumber(
    facts.rldPackageContentQuantity ?? facts.packageContentQuantity ?? facts.cannabisQuantity,
  );
  if (quantity === null) return '—';
  const unit = facts.rldPackageContentUnit ?? facts.packageContentUnit ?? facts.uom;
  return typeof unit === 'string' && unit.trim() ? `${quantity} ${unit.trim()}` : String(quantity);
}
