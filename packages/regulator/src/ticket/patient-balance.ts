import type { CannabisTicketContext, PosGuest } from '@brivel/records';
import { calculateCannabisCompliance, cannabisSaleMode, rawGuest } from '@brivel/sale-rules';

/** The patient of a completed medical sale, with the balance that it left them; null when there is nothing to lower. */
export function patientAfterSale(ticket: CannabisTicketContext): PosGuest | null {
  const { selectedGuest } = ticket;
  const info = rawGuest(selectedGuest).userOtherInfoModel;
  if (!selectedGuest || !info || cannabisSaleMode(ticket) !== 'MEDICAL') return null;
  const { medicalUnitsRemaining: remaining, medicalUnitsUsedLast90Days: used } = info;
  const bought = calculateCannabisCompliance(ticket, true).totals.medicalUnits;
  const userOtherInfoModel = {
    ...info,
    medicalUnitsRemaining: remaining == null ? remaining : Math.max(0, remaining - bought),
    medicalUnitsUsedLast90Days: used == null ? used : used + bought,
  };
  return { ...selectedGuest, rawGuest: { id: selectedGuest.id, ...selectedGuest.rawGuest, userOtherInfoModel } };
}
