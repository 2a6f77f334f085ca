import { type CannabisComplianceDomain, serviceClock } from '@brivel/api';
import type { CannabisTicketContext, MedicalPatientVerification, PurchaseLimitQuote } from '@brivel/records';
import {
  cannabisCartRevision,
  cannabisSaleMode,
  medicalCardId,
  purchaseLimitQuoteLines,
  rawGuest,
} from '@brivel/sale-rules';

type GuestContext = Pick<CannabisTicketContext, 'selectedGuest'>;

/** The balance is statewide, and the patient may buy elsewhere, so a check holds for four minutes only. */
const VERIFICATION_CURRENT_MS = 240_000;

export function hasCurrentMedicalVerification(
  context: GuestContext,
  storeId: number,
  now = serviceClock.now(),
): boolean {
  const info = rawGuest(context.selectedGuest).userOtherInfoModel;
  if (!info?.medicalVerificationId) return false;
  const checkedAt = info.medicalBalanceCheckedAt;
  return (
    info.medicalCardValidationStatus === 'valid' &&
    info.medicalBalanceAuthoritative === true &&
    info.medicalVerificationStoreId === storeId &&
    info.medicalVerificationCustomerId === Number(context.selectedGuest?.id) &&
    info.medicalVerificationCardId === medicalCardId(context) &&
    typeof checkedAt === 'number' &&
    checkedAt <= now &&
    now - checkedAt < VERIFICATION_CURRENT_MS
  );
}

/** The patient has no valid card. Asking again changes nothing. */
export class PatientRefusedError extends Error {}

/** The fields to merge into the guest's `userOtherInfoModel`, if that guest with that card is still selected. */
export async function verifyMobileMedicalPatient(
  compliance: Pick<CannabisComplianceDomain, 'verifyMedicalPatient'>,
  storeId: number,
  context: GuestContext,
): Promise<MedicalPatientVerification> {
  const cardId = medicalCardId(context);
  if (!context.selectedGuest || !cardId)
    throw new PatientRefusedError('Select a patient with a medical cannabis card ID.');

  const reply = await compliance.verifyMedicalPatient(storeId, { medicalCannabisCardId: cardId });
  if (reply?.status !== 'VERIFIED' || !reply.authoritative || !reply.verificationId) {
    const isRefusal = Boolean(reply?.status) && reply.status !== 'VERIFIED';
    throw new (isRefusal ? PatientRefusedError : Error)(
      'The medical card and statewide balance could not be verified. Re-verify the patient before checkout.',
    );
  }
  return {
    medicalCardValidationProvider: reply.provider,
    medicalCardValidationStatus: 'valid',
    medicalBalanceAuthoritative: true,
    medicalBalanceCheckedAt: reply.checkedAt,
    medicalVerificationId: reply.verificationId,
    medicalVerificationStoreId: storeId,
    medicalVerificationCustomerId: Number(context.selectedGuest.id),
    medicalVerificationCardId: cardId,
    medicalCardType: reply.cardType ?? null,
    medicalUnitsUsedLast90Days: reply.usedLast90Days ?? null,
    medicalUnitsRemaining: reply.remaining ?? null,
  };
}

export async function requestMobilePurchaseLimitQuote(
  compliance: Pick<CannabisComplianceDomain, 'purchaseLimitQuote'>,
  storeId: number,
  context: CannabisTicketContext,
): Promise<PurchaseLimitQuote> {
  const { selectedGuest } = context;
  const saleMode = cannabisSaleMode(context);
  const medical = saleMode === 'MEDICAL';
  if (medical && !hasCurrentMedicalVerification(context, storeId))
    throw new Error('Re-verify the selected patient before checking purchase limits.');

  const verificationId = rawGuest(selectedGuest).userOtherInfoModel?.medicalVerificationId;
  return compliance.purchaseLimitQuote(storeId, {
    saleMode,
    customerId: selectedGuest ? Number(selectedGuest.id) : null,
    medicalVerificationId: medical ? (verificationId ?? null) : null,
    cartRevision: cannabisCartRevision(context),
    fulfillmentMode: 'PICKUP',
    roomType: context.cannabisRoomType ?? 'retail',
    lines: purchaseLimitQuoteLines(context),
  });
}
