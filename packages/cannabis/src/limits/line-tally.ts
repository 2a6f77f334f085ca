import type { CannabisComplianceProfile, CannabisInventoryMarket, CannabisSaleMode } from '@brivel/records';
import { addProfile, emptyBucketTotals, type CannabisBucketTotals } from '../profile/bucket-totals';
import { cannabisProductClassification } from '../profile/classification';
import { normalizeCannabisComplianceProfile, validateProfile } from '../profile/compliance-profile';
import type { CannabisPurchaseLine, CannabisPurchaseViolation, CannabisViolationCode } from './evaluation';

export interface LineTally {
  totals: CannabisBucketTotals;
  counted: { line: CannabisPurchaseLine; profile: CannabisComplianceProfile }[];
  /** Lines that are or may be cannabis, whether or not they could be counted. */
  cannabisLineCount: number;
  hasRegulatedLine: boolean;
  violations: CannabisPurchaseViolation[];
}

export function marketAllows(market: CannabisInventoryMarket, mode: CannabisSaleMode): boolean {
  return market === 'DUAL' || market === mode;
}

function lineViolation(name: string, code: CannabisViolationCode, restOfSentence: string): CannabisPurchaseViolation {
  return { code, message: name + restOfSentence, lineNames: [name] };
}

export function unclassifiedLineViolation(name: string): CannabisPurchaseViolation {
  return lineViolation(
    name,
    'UNKNOWN_CANNABIS_CLASSIFICATION',
    ' needs a verified cannabis or merchandise classification before checkout.',
  );
}

export function missingMetadataViolation(name: string): CannabisPurchaseViolation {
  return lineViolation(name, 'MISSING_COMPLIANCE_METADATA', ' is missing authoritative cannabis compliance metadata.');
}

/** Checks each line by itself, and adds up those whose amounts can be trusted. */
export function tallyLines(lines: readonly CannabisPurchaseLine[], mode: CannabisSaleMode): LineTally {
  const tally: LineTally = {
    totals: emptyBucketTotals(),
    counted: [],
    cannabisLineCount: 0,
    hasRegulatedLine: false,
    violations: [],
  };
  for (const line of lines) {
    const classification = cannabisProductClassification(line);
    if (classification === 'MERCHANDISE') continue;

    tally.cannabisLineCount += 1;
    if (classification === 'UNKNOWN') {
      tally.violations.push(unclassifiedLineViolation(line.name));
    } else {
      tally.hasRegulatedLine = true;
      tally.violations.push(...countRegulatedLine(tally, line, mode));
    }
  }
  return tally;
}

function countRegulatedLine(
  tally: LineTally,
  line: CannabisPurchaseLine,
  mode: CannabisSaleMode,
): CannabisPurchaseViolation[] {
  const { name, qty } = line;
  const medical = mode === 'MEDICAL';
  if (!Number.isFinite(qty) || qty <= 0) return [lineViolation(name, 'INVALID_QUANTITY', ' has an invalid quantity.')];

  const profile = normalizeCannabisComplianceProfile(line, medical);
  if (!profile) return [missingMetadataViolation(name)];
  const flaw = validateProfile(profile, qty);
  if (flaw) return [lineViolation(name, 'INVALID_COMPLIANCE_METADATA', `: ${flaw}`)];

  // From here on the amounts are sound, so the line counts even if it can't be sold in this mode.
  addProfile(tally.totals, profile, qty);
  tally.counted.push({ line, profile });

  const violations: CannabisPurchaseViolation[] = [];
  const modeWord = medical ? 'medical' : 'adult-use';
  if (!marketAllows(profile.inventoryMarket, mode)) {
    violations.push(lineViolation(name, 'INVENTORY_MARKET_MISMATCH', ` is not eligible for ${modeWord} sale.`));
  }
  const price = medical ? line.medicalUnitPrice : line.adultUseUnitPrice;
  if (price == null || !Number.isFinite(price) || price < 0) {
    violations.push(lineViolation(name, 'MISSING_MODE_PRICE', ` is missing a valid ${modeWord} price.`));
  }
  return violations;
}
