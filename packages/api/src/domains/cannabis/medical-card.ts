import { asRecord, statedNumber } from '@brivel/core/values';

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

const textOrNull = (value: unknown) => (typeof value === 'string' ? value : null);

export function readMedicalCardValidation(reply: unknown): MedicalCardValidation {
  const card = asRecord(reply);
  return {
    cardType: textOrNull(card.cardType),
    limit: statedNumber(card.limit),
    usedLast90Days: statedNumber(card.usedLast90Days),
    remaining: statedNumber(card.remaining),
    patientExpirationDate: textOrNull(card.patientExpirationDate),
    caregiverExpirationDate: textOrNull(card.caregiverExpirationDate),
  };
}
