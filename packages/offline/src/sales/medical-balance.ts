import type { CannabisPurchaseEvaluation } from '@brivel/cannabis';
import { authStore, captureOfflineOwner, sha256Namespace } from '@brivel/core';
import { isFiniteNumber } from '@brivel/core/values';
import type { CannabisTicketContext } from '@brivel/records';
import { medicalCardId, rawGuest } from '@brivel/sale-rules';
import { type MedicalReservation, offlineCashLedger } from '../ledgers';
import { hasLedgers } from '../ledgers/owner-ledgers';

type PatientView = Pick<CannabisTicketContext, 'selectedGuest'>;

function subjectOf(ticket: PatientView, storeId: number | null): string {
  const { tenantSlug } = authStore.getState();
  return sha256Namespace(JSON.stringify([tenantSlug, storeId, ticket.selectedGuest?.id, medicalCardId(ticket)]));
}

export function medicalReservation(
  ticket: PatientView,
  storeId: number,
  { totals, medicalBalance }: CannabisPurchaseEvaluation,
): MedicalReservation {
  const before = medicalBalance?.beforeUnits;
  return {
    subject: subjectOf(ticket, storeId),
    units: totals.medicalUnits,
    cachedRemaining: isFiniteNumber(before) ? before : null,
    checkedAt: rawGuest(ticket.selectedGuest).userOtherInfoModel?.medicalBalanceCheckedAt ?? 0,
  };
}

/** A balance fresh from the regulator counts the sales that it accepted before, so their units are held no longer. */
export async function acknowledgeFreshMedicalBalance(ticket: PatientView): Promise<void> {
  const owner = captureOfflineOwner();
  if (!owner.isCurrent() || !hasLedgers(owner.scope)) return;
  const info = rawGuest(ticket.selectedGuest).userOtherInfoModel;
  if (!info?.medicalBalanceAuthoritative || !info.medicalBalanceCheckedAt || !ticket.selectedGuest?.id) return;

  const subject = subjectOf(ticket, authStore.getState().storeId);
  const ledger = await offlineCashLedger(owner.scope);
  owner.assertCurrent();
  await ledger.acknowledgeFreshBalance(subject, info.medicalBalanceCheckedAt);
}
