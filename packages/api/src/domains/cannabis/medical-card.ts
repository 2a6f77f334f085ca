import { isRecord, statedNumber, stringOrNull } from '@brivel/core/values';

/** What the regulator knows of a medical card. Amounts are medical units; null is not stated, and 0 is a value. */
export interface MedicalCardValidation {
  readonly cardType: string | null;
  readonly limit: number | null;
  readonly usedLast90Days: number | null;
  readonly remaining: number | null;
  /** Both begin with "YYYYMMDD". */
  readonly patientExpirationDate: string | null;
  readonly caregiverExpirationDate: string | null;
}

/** An empty reply is a failure: whoever asks would take the card for valid. */
export function readMedicalCardValidation(card: unknown): MedicalCardValidation {
  if (!isRecord(card)) throw new Error('Unable to verify Medical ID. Please try again later.');
  return {
    cardType: stringOrNull(card.cardType),
    limit: statedNumber(card.limit),
    usedLast90Days: statedNumber(card.usedLast90Days),
    remaining: statedNumber(card.remaining),
    patientExpirationDate: stringOrNull(card.patientExpirationDate),
    caregiverExpirationDate: stringOrNull(card.caregiverExpirationDate),
  };
}
