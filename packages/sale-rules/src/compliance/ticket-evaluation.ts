import {
  ADULT_USE_MINIMUM_AGE,
  cannabisProductClassification,
  medicalCardExpiresAt,
  missingMetadataViolation,
  unclassifiedLineViolation,
  validateCannabisPurchase,
  type CannabisPatientFacts,
  type CannabisPatientProvider,
  type CannabisPurchaseEvaluation,
  type CannabisPurchaseViolation,
} from '@brivel/cannabis';
import { textOf, trimmedText } from '@brivel/core/values';
import type { CannabisTicketContext, CartLineItem } from '@brivel/records';
import {
  cannabisRecordOf,
  cannabisSaleMode,
  goodsLines,
  guestAge,
  lineClassification,
  medicalCardId,
  purchaseLineOf,
  rawGuest,
  requiresCannabisCompliance,
} from './ticket-facts';

/**
 * The device's own verdict on a ticket under the state's limits.
 * A gap order is saved and paid while the regulator can't take it; an offline-deferred sale is validated later.
 */
export function calculateCannabisCompliance(
  ticket: CannabisTicketContext,
  online: boolean,
  gapOrder = false,
  offlineDeferred = false,
  now = Date.now(),
): CannabisPurchaseEvaluation {
  const mode = cannabisSaleMode(ticket);
  const evaluation = validateCannabisPurchase(goodsLines(ticket).map(purchaseLineOf), {
    mode,
    validationMode: offlineDeferred ? 'OFFLINE_DEFERRED' : 'ONLINE',
    customerAgeYears: customerAge(ticket, now),
    patient: mode === 'MEDICAL' ? patientFacts(ticket, online, offlineDeferred) : null,
    now,
  });
  return gapOrder && !offlineDeferred ? asGapOrder(ticket, evaluation) : evaluation;
}

function customerAge(ticket: CannabisTicketContext, now: number): number | null {
  // The cart is built before a guest is attached; checkout checks the guest's ID by itself.
  if (!ticket.selectedGuest) return cannabisSaleMode(ticket) === 'MEDICAL' ? null : ADULT_USE_MINIMUM_AGE;
  return guestAge(ticket, now);
}

function patientProvider(stored: unknown): CannabisPatientProvider {
  const provider = textOf(stored).toUpperCase();
  if (provider === 'BIOTRACK') return 'BIOTRACK';
  return provider === 'RLD' || provider === 'DAV2I' ? 'DAV2I' : 'UNKNOWN';
}

function patientFacts(ticket: CannabisTicketContext, online: boolean, offlineDeferred: boolean): CannabisPatientFacts {
  const info = rawGuest(ticket.selectedGuest).userOtherInfoModel;
  // The service can validate an offline sale later only if it can tell who the patient was.
  const identified = Boolean(ticket.selectedGuest?.id) && medicalCardId(ticket) !== '';
  return {
    online,
    valid: info?.medicalCardValidationStatus === 'valid' && (identified || !offlineDeferred),
    expiresAt: medicalCardExpiresAt(info?.mmjStateIDExpDate),
    authoritative: info?.medicalBalanceAuthoritative === true,
    provider: patientProvider(info?.medicalCardValidationProvider),
    usedUnits: info?.medicalUnitsUsedLast90Days,
    remainingUnits: info?.medicalUnitsRemaining,
  };
}

function hasBarcode(line: CartLineItem): boolean {
  const facts = cannabisRecordOf(line) ?? {};
  return trimmedText(facts.barcodeId ?? facts.barcodeid ?? facts.barcode_id ?? facts.barCode ?? facts.barcode) !== '';
}

/** A gap order is reported later by barcode and card id. For adult use these stand in for missing metadata. */
function asGapOrder(ticket: CannabisTicketContext, evaluation: CannabisPurchaseEvaluation): CannabisPurchaseEvaluation {
  const medical = evaluation.mode === 'MEDICAL';
  const kept = evaluation.violations.filter(({ code }) => medical || code !== 'MISSING_COMPLIANCE_METADATA');
  const withoutBarcode = goodsLines(ticket)
    .filter((line) => cannabisProductClassification(line) === 'REGULATED' && !hasBarcode(line))
    .map(({ name }): CannabisPurchaseViolation => ({
      code: 'MISSING_COMPLIANCE_METADATA',
      message: `${name} needs a barcode before it can be saved as a gap order.`,
      lineNames: [name],
    }));

  const violations = [...kept, ...withoutBarcode];
  if (medical && requiresCannabisCompliance(ticket) && !medicalCardId(ticket)) {
    violations.push({
      code: 'MEDICAL_CARD_INVALID',
      message: 'Enter a medical cannabis card ID before saving this gap order.',
    });
  }
  return { ...evaluation, allowed: violations.length === 0, violations };
}

/** Why the ticket can't even be judged: the first line that is unclassified, or cannabis without any facts. */
export function cannabisClassificationBlockingMessage(ticket: Pick<CannabisTicketContext, 'cart'>): string | null {
  for (const line of goodsLines(ticket)) {
    const classification = lineClassification(line);
    if (classification === 'UNKNOWN') return unclassifiedLineViolation(line.name).message;
    if (classification === 'REGULATED' && !cannabisRecordOf(line)) return missingMetadataViolation(line.name).message;
  }
  return null;
}
