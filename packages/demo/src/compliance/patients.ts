import { medicalGuestIssue } from '@brivel/cannabis';
import { textOf, trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { GuestRecord } from '@brivel/records';
import { DEMO_CARD_LIMIT } from '../commerce/seed/guests';
import { type LocalDemoState, takeId } from '../commerce/state';
import type { RouteRequest } from '../routes';
import { complianceStore, STATE_SYSTEM } from './compliance-store';

const ANONYMOUS_GUEST_AGE = 35;

/** Whole years by the device's calendar; null when the guest has no usable date of birth. */
export function demoGuestAge(guest: GuestRecord | undefined): number | null {
  if (!guest) return ANONYMOUS_GUEST_AGE;
  const born = new Date(guest.dateOfBirth || Number.NaN);
  if (Number.isNaN(born.getTime())) return null;

  const today = new Date(device.clock.now());
  const birthdayToCome = (today.getMonth() - born.getMonth() || today.getDate() - born.getDate()) < 0;
  return today.getFullYear() - born.getFullYear() - (birthdayToCome ? 1 : 0);
}

export function patientWithCard(state: LocalDemoState, cardId: unknown): GuestRecord | undefined {
  const card = trimmedText(cardId);
  if (!card) return undefined;
  return state.guests.find(
    ({ userOtherInfoModel: info }) => info?.customerType === 'Medical' && trimmedText(info.mmjStateIDNumber) === card,
  );
}

export function hasValidCard(patient: GuestRecord | undefined): boolean {
  return medicalGuestIssue(patient, true, device.clock.now()) === null;
}

export function medicalBalance(state: LocalDemoState, patient: GuestRecord | undefined) {
  const usedUnits = patient ? (complianceStore(state).medicalUsage.get(patient.id) ?? 0) : 0;
  return { usedUnits, remainingUnits: Math.max(0, DEMO_CARD_LIMIT - usedUnits) };
}

/** A card without a readable expiry doesn't expire, as in the register's own check. */
function cardExpiry(patient: GuestRecord | undefined): Date | null {
  const stored = trimmedText(patient?.userOtherInfoModel?.mmjStateIDExpDate);
  const expiry = new Date(stored ? Number(stored) : Number.NaN);
  return Number.isNaN(expiry.getTime()) ? null : expiry;
}

export function verifyMedicalCard({ state, body }: RouteRequest) {
  const now = device.clock.now();
  const patient = patientWithCard(state, body.medicalCannabisCardId);
  const expiry = cardExpiry(patient);
  const authoritative = hasValidCard(patient);
  const statusOfCurrentCard = authoritative ? 'VERIFIED' : 'INVALID';
  const { usedUnits, remainingUnits } = medicalBalance(state, patient);
  return {
    verificationId: `demo-medical-${takeId(state)}`,
    status: expiry && expiry.getTime() < now ? 'EXPIRED' : statusOfCurrentCard,
    provider: STATE_SYSTEM,
    cardLastFour: textOf(body.medicalCannabisCardId).slice(-4),
    cardType: 'Patient',
    patientExpirationDate: expiry?.toISOString() ?? null,
    limit: DEMO_CARD_LIMIT,
    usedLast90Days: usedUnits,
    remaining: authoritative ? remainingUnits : 0,
    checkedAt: now,
    authoritative,
  };
}

/** Before a patient is saved. Any card is good, or none could be entered; one that begins with "X" plays an unknown one. */
export function validateMedicalCard({ state, body }: RouteRequest) {
  const cardId = trimmedText(body.medicalCannabisCardId);
  if (/^(X|$)/i.test(cardId)) throw new Error('The state knows no such card.');
  const { usedUnits, remainingUnits } = medicalBalance(state, patientWithCard(state, cardId));
  return {
    cardType: 'Patient',
    limit: DEMO_CARD_LIMIT,
    usedLast90Days: usedUnits,
    remaining: remainingUnits,
    patientExpirationDate: `${new Date(device.clock.now()).getFullYear() + 1}1231`,
  };
}
