import { errorMessage, textOf, withoutAbsent } from '@brivel/core/values';
import { dateInputToUtcMs, parseBiotrackDate, type GuestCrmForm, type MedicalCardLookup } from '@brivel/guests';
import type { GuestOtherInfo } from '@brivel/records';

/** Only a date that exists: any other would be saved as none, and a card without one never expires. */
function expiryOf({ expirationDate }: MedicalCardLookup): string | undefined {
  const expiry = parseBiotrackDate(expirationDate);
  return dateInputToUtcMs(expiry) === null ? undefined : expiry;
}

export function formWithCard(form: GuestCrmForm, card: MedicalCardLookup): GuestCrmForm {
  return {
    ...form,
    cardLimit: textOf(card.cardLimit ?? form.cardLimit),
    mmjStateIDExp: expiryOf(card) ?? form.mmjStateIDExp,
  };
}

/** What the state says of a card outranks what was typed. */
export function verifiedCardFields(card: MedicalCardLookup): GuestOtherInfo {
  return withoutAbsent({
    card_limit: card.cardLimit ?? undefined,
    medicalCardValidationProvider: card.provider,
    medicalCardValidationStatus: 'valid',
    medicalCardType: card.cardType ?? undefined,
    medicalUnitsUsedLast90Days: card.usedLast90Days ?? undefined,
    medicalUnitsRemaining: card.remaining ?? undefined,
    mmjStateIDExpDate: dateInputToUtcMs(expiryOf(card)) ?? undefined,
  });
}

export function verificationFailure(error: unknown): string {
  return errorMessage(error, '').includes('Invalid username or password')
    ? 'Medical lookup authentication failed. Check DAV2I settings and try again.'
    : 'Unable to verify Medical ID. Please try again later.';
}
