/*
 * Prepares a cannabis ticket for a purchase-limit quote and merges the answer into the local
 * evaluation. The local verdict tells whether asking is worthwhile; the revision and the lines
 * describe the ticket. When the quote arrives, its balance replaces the cached one if it was made
 * for the revision passed in and hasn't expired. Nothing here sends a request or keeps state, so
 * the caller must work out the revision from the ticket as it stands at the merge, or a changed
 * cart would go unnoticed.
 */
import {
  cannabisLimitWarning,
  cannabisProductClassification,
  medicalAllotmentViolation,
  normalizeCannabisComplianceProfile,
  type CannabisPurchaseEvaluation,
  type CannabisViolationCode,
} from '@brivel/cannabis';
import { statedNumber } from '@brivel/core/values';
import type { CannabisTicketContext, PurchaseLimitQuote, PurchaseLimitQuoteLine } from '@brivel/records';
import { cannabisRecordOf, cannabisSaleMode, guestAge, rawGuest } from './ticket-facts';

type Verdict = Pick<CannabisPurchaseEvaluation, 'allowed' | 'mode' | 'violations'>;

/** Names what a quote was asked for. When this text changes, the quote no longer holds. */
export function cannabisCartRevision(ticket: CannabisTicketContext, now = Date.now()): string {
  const { dateOfBirth, dateOfBirthUnit } = rawGuest(ticket.selectedGuest);
  // The age is included beside the date of birth because a birthday changes what the guest may buy
  // while the date stays the same. JSON writes missing facts as null, which keeps the positions
  // fixed.
  const guest = JSON.stringify([ticket.selectedGuest?.id, dateOfBirth, dateOfBirthUnit, guestAge(ticket, now)]);
  const lines = ticket.cart.map((line) =>
    [line.lineId, line.productId, line.quantity, cannabisProductClassification(line)].join(':'),
  );
  return [cannabisSaleMode(ticket), guest, lines.join('|')].join(':');
}

export function purchaseLimitQuoteLines(ticket: Pick<CannabisTicketContext, 'cart'>): PurchaseLimitQuoteLine[] {
  return ticket.cart.flatMap((line) => {
    const { lineId, productId, quantity } = line;
    // Written as a negated comparison so that a missing or NaN id is dropped along with zero, the
    // id of keypad lines.
    if (!(productId > 0)) return [];
    // Without the product id, which would stand in for an inventory id that the regulator doesn't know.
    const profile = normalizeCannabisComplianceProfile({ productCannabisModel: cannabisRecordOf(line) });
    return profile ? [{ lineId, productId, inventoryId: profile.providerInventoryId, quantity }] : [];
  });
}

/**
 * Zero is a real balance and is kept. Null stands for a value that is missing, blank or negative,
 * and makes the caller ignore the quote.
 */
function quotedUnits(value: unknown): number | null {
  const units = statedNumber(value);
  return units !== null && units >= 0 ? units : null;
}

/** The evaluation with the state's own medical balance in place of the cached one, while the quote holds. */
export function withCurrentMedicalQuoteBalance(
  evaluation: CannabisPurchaseEvaluation,
  quote: PurchaseLimitQuote | null | undefined,
  cartRevision: string,
  now = Date.now(),
): CannabisPurchaseEvaluation {
  const holds =
    evaluation.mode === 'MEDICAL' &&
    quote?.saleMode === 'MEDICAL' &&
    quote.cartRevision === cartRevision &&
    quote.expiresAt > now;
  if (!holds || quote.patientBalance?.authoritative !== true) return evaluation;

  const beforeUnits = quotedUnits(quote.patientBalance.beforeUnits);
  const projectedUnits = quotedUnits(quote.patientBalance.projectedUnits);
  const cartUnits = quotedUnits(quote.totals?.medicalUnits);
  // All three or nothing: a mix of quoted and cached figures would describe no real balance.
  if (beforeUnits === null || projectedUnits === null || cartUnits === null) return evaluation;

  // The old allotment refusal came from the cached balance, so it is dropped and judged afresh.
  // Other violations stay and still block the sale. A cart that uses exactly the balance passes.
  const violations = evaluation.violations.filter(({ code }) => code !== 'MEDICAL_ALLOTMENT_EXCEEDED');
  if (cartUnits > beforeUnits) violations.push(medicalAllotmentViolation(cartUnits, beforeUnits));

  const warnings = evaluation.warnings.filter(({ bucket }) => bucket !== 'medicalUnits');
  // With 9 of 10 units used this warns at 90%. The filter above made a new array, so adding to it
  // leaves the given evaluation unchanged.
  const nearLimit = cannabisLimitWarning('medicalUnits', cartUnits, beforeUnits);
  if (nearLimit) warnings.push(nearLimit);

  const provider = evaluation.medicalBalance?.provider ?? 'UNKNOWN';
  return {
    ...evaluation,
    allowed: violations.length === 0,
    violations,
    warnings,
    totals: { ...evaluation.totals, medicalUnits: cartUnits },
    remaining: { ...evaluation.remaining, medicalUnits: projectedUnits },
    medicalBalance: { authoritative: true, provider, beforeUnits, projectedUnits },
  };
}

/** No caller in the app. */
export function canRefreshMedicalAllotment({ allowed, mode, violations }: Verdict): boolean {
  return allowed || (mode === 'MEDICAL' && violations.every(({ code }) => code === 'MEDICAL_ALLOTMENT_EXCEEDED'));
}

/**
 * These rest on the patient's card or balance, which the service may hold in a newer state.
 */
const PATIENT_VIOLATIONS: readonly CannabisViolationCode[] = [
  'MEDICAL_CARD_INVALID',
  'MEDICAL_BALANCE_UNAVAILABLE',
  'MEDICAL_ALLOTMENT_EXCEEDED',
];

/** A quote is worth asking for when all that stands in the way is something that the service may know better. */
export function canAttemptNormalCannabisQuote({ allowed, mode, violations }: Verdict): boolean {
  // Missing metadata is excused in both modes, the patient's violations in a medical sale alone.
  // One other violation, such as an adult limit, makes the quote pointless.
  const serviceMayKnowBetter = (code: CannabisViolationCode) =>
    code === 'MISSING_COMPLIANCE_METADATA' || (mode === 'MEDICAL' && PATIENT_VIOLATIONS.includes(code));
  return allowed || violations.every(({ code }) => serviceMayKnowBetter(code));
}
