/*
 * Works out what one sale unit of a product adds to each limit. A profile already on the line
 * comes first, then one supplied within the product's facts, and only without either is one
 * derived from the product type and its content. The result is null where the facts don't suffice,
 * so callers must treat null as not countable and not as zero use. A separate check tells whether
 * a finished profile can be counted for a given quantity.
 */
import { asRecord, isRecord, trimmedText, type UnknownRecord } from '@brivel/core/values';
import type { CannabisComplianceProfile, CannabisInventoryMarket, CannabisRecord } from '@brivel/records';
import { gramsPerUnit, statedMarket, usableAmount, usableInventoryId, usableMarket, usableText } from './record-values';
import { saleUnitContent } from './sale-unit-content';

/** A line of a ticket, or a product, as far as its profile comes from it. */
export interface CannabisProfileSource {
  productId?: number | string | null;
  productCannabisModel?: unknown;
  complianceProfile?: CannabisComplianceProfile | null;
}

/**
 * Spread beneath the amounts that are known, so each profile has all six fields and an unused
 * bucket is 0.
 */
const NO_AMOUNTS = {
  adultFlowerGrams: 0,
  adultConcentrateGrams: 0,
  adultEdibleThcMg: 0,
  immaturePlantCount: 0,
  medicalFlowerGrams: 0,
  medicalDerivedThcMg: 0,
};

type ProfileAmounts = typeof NO_AMOUNTS;

/**
 * Reading a supplied profile and validating one both loop over this list. The compiler doesn't
 * demand that it is complete, so a new amount has to be added here by hand.
 */
const PROFILE_AMOUNT_KEYS: readonly (keyof ProfileAmounts)[] = [
  'adultFlowerGrams',
  'adultConcentrateGrams',
  'adultEdibleThcMg',
  'immaturePlantCount',
  'medicalFlowerGrams',
  'medicalDerivedThcMg',
];

/**
 * These patterns are tested against lower-case text. Most match anywhere in it, but "cannabis
 * packaged" has to be the entire type.
 */
const FLOWER = /flower|bud|shake|pre-?roll|^cannabis packaged$/;
const TOPICAL = /topical/;
const CONCENTRATE = /concentrate|extract|rosin|resin|wax|shatter|vape|vaporizer|cartridge/;
const EDIBLE = /edible|infused|gumm|drink|beverage|tincture|capsule|orally consumed/;
const PLANT = /plant|clone|seed/;

/**
 * What one sale unit uses of each state limit, or null when the product's facts don't tell.
 * A medical sale counts a concentrate by its THC, so with `medical` a concentrate of unknown strength has no profile.
 */
export function normalizeCannabisComplianceProfile(
  line: CannabisProfileSource,
  medical = false,
): CannabisComplianceProfile | null {
  const facts = line.productCannabisModel;
  // The line's own profile is used even when there are no product facts. If the facts do state a
  // medical market, that still narrows it.
  if (line.complianceProfile) return restrictedToMarketOf(asRecord(facts), line.complianceProfile);
  if (!isRecord(facts)) return null;

  // A broken profile from the service is not replaced by a guess from the catalog's fields.
  const supplied = [facts.complianceProfile, facts.compliance].find(isRecord);
  if (supplied) {
    const profile = readSuppliedProfile(supplied);
    return profile && restrictedToMarketOf(facts, profile);
  }

  const type = facts.rldProductType ?? facts.type ?? facts.productType;
  // Handled before the general types because its grams come from the sale unit and not from a
  // package content.
  if (trimmedText(type).toLowerCase() === 'deli style cannabis') return deliStyleProfile(facts);

  // Without an inventory ID in the facts, the product's own ID stands in as text; with neither
  // there is no profile.
  const id = inventoryIdOf(facts) ?? (line.productId == null ? null : String(line.productId));
  const amounts = amountsByType(trimmedText(type ?? facts.productCategory ?? facts.category), facts, medical);
  return id === null || amounts === null ? null : catalogProfile(facts, id, marketOf(facts), amounts);
}

/**
 * This only ever narrows. A stated medical market overrides the profile's, while any other leaves
 * it as it is. The change is made on a copy, so the profile passed in keeps its market.
 */
function restrictedToMarketOf(facts: CannabisRecord, profile: CannabisComplianceProfile): CannabisComplianceProfile {
  return statedMarket(facts) === 'MEDICAL' ? { ...profile, inventoryMarket: 'MEDICAL' } : profile;
}

/**
 * All or nothing: a missing ID, market or version, or a single unusable amount, makes the whole
 * profile null. Reading such an amount as 0 would undercount the sale.
 */
function readSuppliedProfile(supplied: UnknownRecord): CannabisComplianceProfile | null {
  const providerInventoryId = usableText(supplied.providerInventoryId);
  const inventoryMarket = usableMarket(supplied.inventoryMarket);
  const metadataVersion = usableText(supplied.metadataVersion);
  if (!providerInventoryId || !inventoryMarket || !metadataVersion) return null;

  // The spread creates a new object, so the loop writes its amounts there and not into the shared
  // NO_AMOUNTS.
  const profile = { providerInventoryId, inventoryMarket, metadataVersion, ...NO_AMOUNTS };
  for (const key of PROFILE_AMOUNT_KEYS) {
    const amount = usableAmount(supplied[key]);
    if (amount === null) return null;
    profile[key] = amount;
  }
  return profile;
}

function catalogProfile(
  facts: CannabisRecord,
  id: string,
  market: CannabisInventoryMarket,
  amounts: Partial<ProfileAmounts>,
): CannabisComplianceProfile {
  // The fallback version is never blank, which `validateProfile` requires. The given amounts come
  // last so that they replace the zeros.
  return {
    providerInventoryId: id,
    inventoryMarket: market,
    metadataVersion: usableText(facts.metadataVersion) ?? `catalog:${id}`,
    ...NO_AMOUNTS,
    ...amounts,
  };
}

/** Loose flower, weighed out at the counter. */
function deliStyleProfile(facts: CannabisRecord): CannabisComplianceProfile | null {
  const id = usableInventoryId(facts.rldInventoryId ?? facts.providerInventoryId ?? facts.inventoryId);
  const grams = gramsPerUnit(facts.rldSaleUnit ?? facts.saleUnit ?? facts.uom);
  // Only an explicit false opens the product to both markets. If nothing is said about it and no
  // market is stated, there is no profile, whereas `marketOf` would answer DUAL.
  const openToAll = (facts.rldMedicalOnly ?? facts.medicalOnly) === false;
  const market = statedMarket(facts) ?? (openToAll ? 'DUAL' : null);
  if (id === null || grams === null || market === null) return null;
  return catalogProfile(facts, id, market, { adultFlowerGrams: grams, medicalFlowerGrams: grams });
}

function inventoryIdOf(facts: CannabisRecord): string | null {
  return (
    usableText(facts.providerInventoryId) ??
    usableInventoryId(facts.rldInventoryId) ??
    usableText(facts.inventoryId) ??
    usableText(facts.biotrackInventoryId) ??
    usableText(facts.barcodeId)
  );
}

function marketOf(facts: CannabisRecord): CannabisInventoryMarket {
  const stated = statedMarket(facts);
  if (stated) return stated;
  // With no market stated, `medicalOnly: false` alone gives ADULT_USE. Together with
  // `rldMedicalOnly: false`, or with neither flag present, the answer is DUAL.
  return facts.rldMedicalOnly !== false && facts.medicalOnly === false ? 'ADULT_USE' : 'DUAL';
}

/** The order of the tests matters: an "infused pre-roll" is flower, an "infused topical" no edible. */
function amountsByType(productType: string, facts: CannabisRecord, medical: boolean): Partial<ProfileAmounts> | null {
  const type = productType.toLowerCase();
  const { amount, grams, thcMg } = saleUnitContent(facts);
  // Flower and concentrate are measured by content, so without a positive amount their branches
  // are skipped and the later patterns are tried.
  const hasContent = amount !== null && amount > 0;

  if (FLOWER.test(type) && hasContent) {
    return grams === null ? null : { adultFlowerGrams: grams, medicalFlowerGrams: grams };
  }
  if (TOPICAL.test(type)) return thcMg === null ? null : { medicalDerivedThcMg: thcMg };
  if (CONCENTRATE.test(type) && hasContent) {
    if (grams === null || (medical && thcMg === null)) return null;
    // Outside a medical sale an unknown THC content becomes 0 here. Such a profile would count no
    // medical units, so it must not be reused for a medical sale.
    return { adultConcentrateGrams: grams, medicalDerivedThcMg: thcMg ?? 0 };
  }
  if (EDIBLE.test(type)) return thcMg === null ? null : { adultEdibleThcMg: thcMg, medicalDerivedThcMg: thcMg };
  if (PLANT.test(type)) {
    // An explicit plant count wins over the content amount. Zero or a fraction such as 2.5 gives
    // no profile.
    const plants = usableAmount(facts.plantCount ?? amount);
    return plants !== null && plants > 0 && Number.isInteger(plants) ? { immaturePlantCount: plants } : null;
  }
  return null;
}

/** Why the profile can't be counted for this quantity, as the end of a sentence about the line; null when it can. */
export function validateProfile(profile: CannabisComplianceProfile, quantity: number): string | null {
  if (!trimmedText(profile.providerInventoryId) || !trimmedText(profile.metadataVersion)) {
    return 'provider inventory ID and metadata version are required.';
  }
  // The finite check is needed beside the comparison, since `NaN < 0` is false and a NaN would
  // carry on into the totals.
  if (PROFILE_AMOUNT_KEYS.some((key) => !Number.isFinite(profile[key]) || profile[key] < 0)) {
    return 'bucket contributions must be finite non-negative values.';
  }
  // The product is checked too: one plant times 1.5 is refused. A profile without plants gives 0
  // for any finite quantity, so loose flower can still be sold in fractions.
  if (!Number.isInteger(profile.immaturePlantCount) || !Number.isInteger(profile.immaturePlantCount * quantity)) {
    return 'immature plants must be sold as whole plants.';
  }
  return null;
}
