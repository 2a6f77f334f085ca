import { normalizeCannabisComplianceProfile } from '@brivel/cannabis';
import { statedNumber, trimmedText } from '@brivel/core/values';
import type { CannabisComplianceProfile, CannabisRecord } from '@brivel/records';

/** What the regulator's own data says of an item, shown in place of the manual package fields. */
export interface RldSetupMetadata {
  readonly packageContents: string | null;
  readonly thcMg: number | null;
  readonly thcLabel: string;
}

const WEIGHT_OR_VOLUME = /^(g|mg|kg|oz|lb|ml|(gram|milligram|kilogram|ounce|pound|milliliter)s?)$/i;

function soldByUnit(unit: string, profile: CannabisComplianceProfile): RldSetupMetadata {
  return {
    packageContents: `Sold by ${unit}`,
    thcMg: profile.adultFlowerGrams > 0 ? null : profile.medicalDerivedThcMg,
    thcLabel: `THC per ${unit} (DAV2I)`,
  };
}

function soldByPackage(model: CannabisRecord, profile: CannabisComplianceProfile): RldSetupMetadata {
  const quantity = statedNumber(model.rldPackageContentQuantity) ?? 0;
  const unit = trimmedText(model.rldPackageContentUnit);
  const statedThc = statedNumber(model.rldTotalThcMgPerPackage);
  const countsWithoutThc = profile.adultFlowerGrams > 0 || profile.immaturePlantCount > 0;
  const derivedThc = countsWithoutThc ? null : profile.medicalDerivedThcMg;
  return {
    packageContents: quantity > 0 && unit ? `${quantity} ${unit}` : null,
    thcMg: statedThc !== null && statedThc >= 0 ? statedThc : derivedThc,
    thcLabel: 'THC per package (DAV2I)',
  };
}

/** Null unless the regulator's fields alone tell what the item uses of the purchase limits. */
export function rldProductSetupMetadata(model: CannabisRecord | null | undefined): RldSetupMetadata | null {
  if (!model || !(Number(model.rldInventoryId) > 0)) return null;
  const regulatorFields = Object.fromEntries(Object.entries(model).filter(([field]) => field.startsWith('rld')));
  const profile = normalizeCannabisComplianceProfile({ productCannabisModel: regulatorFields }, true);
  if (!profile) return null;
  const saleUnit = trimmedText(model.rldSaleUnit);
  return WEIGHT_OR_VOLUME.test(saleUnit) ? soldByUnit(saleUnit, profile) : soldByPackage(model, profile);
}
