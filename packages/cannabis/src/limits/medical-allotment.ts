/*
 * Judges the patient side of a medical sale: the customer's age, the card and the units left of
 * the allotment. The judging works in fixed point, where 1,000,000 stands for one medical unit, so
 * the cart total passed in must use that scale too. The balance is read first, capped at the
 * state's allotment and reduced by local reservations, then compared with the cart. Only messages
 * and the returned balance are divided back into plain units. Problems are collected as
 * violations, so one call can report several.
 */
import { parseIsoTime } from '@brivel/core/values';
import { MEDICAL_MINIMUM_AGE } from '../guest/id-check';
import { CANNABIS_BUCKET_SCALE } from '../profile/bucket-totals';
import type {
  CannabisMedicalBalance,
  CannabisPatientFacts,
  CannabisPurchaseContext,
  CannabisPurchaseViolation,
} from './evaluation';
import { NEW_MEXICO_CANNABIS_LIMITS } from './state-limits';

const { medicalUnit } = CANNABIS_BUCKET_SCALE;

export interface MedicalJudgement {
  violations: CannabisPurchaseViolation[];
  balance: CannabisMedicalBalance;
  /** The balance before this cart in fixed point; null when not known. */
  fixedBefore: number | null;
}

/** For a cart without cannabis, where nothing about the patient matters. */
export function uncheckedPatient({ patient }: CannabisPurchaseContext): MedicalJudgement {
  const provider = patient?.provider ?? 'UNKNOWN';
  return {
    violations: [],
    balance: { authoritative: false, provider, beforeUnits: null, projectedUnits: null },
    fixedBefore: null,
  };
}

/**
 * `fixedCartUnits` is in fixed point: a cart of 10 medical units arrives as 10,000,000.
 */
export function judgePatient(context: CannabisPurchaseContext, fixedCartUnits: number): MedicalJudgement {
  const { patient } = context;
  const deferred = context.validationMode === 'OFFLINE_DEFERRED';
  // A deferred offline check still reads the cached balance below, but reports it as not
  // authoritative. Outside that mode, a patient who is not both online and authoritative gets no
  // balance at all.
  const authoritative = !deferred && patient != null && patient.online && patient.authoritative;
  const fixedBefore = deferred || authoritative ? fixedBalanceBefore(context) : null;

  const violations = ageViolations(context.customerAgeYears);
  // The branches are exclusive because an invalid patient has no balance either, and the card is
  // the cause to report. In deferred mode a missing balance is no violation.
  if (!patient?.valid || (deferred && !hasCurrentCard(patient, context.now ?? Date.now()))) {
    violations.push({ code: 'MEDICAL_CARD_INVALID', message: 'A valid, current medical cannabis card is required.' });
  } else if (!deferred && fixedBefore === null) {
    violations.push({
      code: 'MEDICAL_BALANCE_UNAVAILABLE',
      message: authoritative
        ? 'The provider did not return a usable medical allotment balance.'
        : 'The statewide medical allotment cannot be verified. Medical checkout is unavailable offline.',
    });
  }
  // Using exactly what is left is allowed. This check stands apart from the chain above, so a card
  // that expired offline can be reported together with an exceeded balance.
  if (fixedBefore !== null && fixedCartUnits > fixedBefore) {
    violations.push(medicalAllotmentViolation(fixedCartUnits / medicalUnit, fixedBefore / medicalUnit));
  }

  const balance: CannabisMedicalBalance = {
    authoritative,
    provider: patient?.provider ?? 'UNKNOWN',
    beforeUnits: fixedBefore === null ? null : fixedBefore / medicalUnit,
    projectedUnits: fixedBefore === null ? null : Math.max(0, fixedBefore - fixedCartUnits) / medicalUnit,
  };
  return { violations, balance, fixedBefore };
}

export function medicalAllotmentViolation(cartUnits: number, beforeUnits: number): CannabisPurchaseViolation {
  return {
    code: 'MEDICAL_ALLOTMENT_EXCEEDED',
    message: `Cart uses ${cartUnits} medical units but only ${beforeUnits} remain.`,
  };
}

function ageViolations(age: number | null): CannabisPurchaseViolation[] {
  // NaN has to be caught here: `NaN < 18` is false, so it would pass the next check.
  if (age === null || !Number.isFinite(age)) {
    return [{ code: 'AGE_RESTRICTED', message: 'A valid date of birth is required for medical sales.' }];
  }
  if (age < MEDICAL_MINIMUM_AGE) {
    return [{ code: 'AGE_RESTRICTED', message: 'Medical cannabis requires a customer age of 18 or older.' }];
  }
  return [];
}

/** Offline nobody else checks the card, so one without a readable expiry is not current. */
function hasCurrentCard(patient: CannabisPatientFacts, now: number): boolean {
  // The card still holds at the exact instant of its expiry.
  return parseIsoTime(patient.expiresAt ?? '') >= now;
}

function fixedBalanceBefore({ patient, localReservedMedicalUnits = 0 }: CannabisPurchaseContext): number | null {
  const remaining = patient?.valid ? cachedMedicalRemainingFixed(patient) : null;
  if (remaining === null) return null;
  // A negative or NaN reservation counts as 0, so it can't raise the balance. With 100 units
  // remaining and 30 reserved, 70,000,000 is left.
  const reserved = localReservedMedicalUnits > 0 ? Math.round(localReservedMedicalUnits * medicalUnit) : 0;
  return Math.max(0, remaining - reserved);
}

/** Where the used and the remaining units disagree, the stricter one holds. */
function cachedMedicalRemainingFixed({ remainingUnits, usedUnits }: CannabisPatientFacts): number | null {
  // Only null and undefined are dropped. A NaN stays in the list and makes the whole balance
  // unknown, even beside a usable number.
  const given = [remainingUnits, usedUnits].filter((units) => units != null);
  if (given.length === 0 || !given.every(Number.isFinite)) return null;

  const allotment = NEW_MEXICO_CANNABIS_LIMITS.medicalUnits;
  // With 400 remaining and 50 used this is min(400, 375, 425) = 375. The last term caps a reported
  // 500 at 425.
  const remaining = Math.min(remainingUnits ?? allotment, allotment - (usedUnits ?? 0), allotment);
  return Math.round(Math.max(0, remaining) * medicalUnit);
}
