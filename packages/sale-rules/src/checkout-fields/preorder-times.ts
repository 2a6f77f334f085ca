import { trimmedText } from '@brivel/core/values';
import { storeDateTimeEpoch } from '../time/store-time';
import {
  isCheckoutKitchenReleaseField,
  isCheckoutPreorderKitchenLeadField,
  PICKUP_DATE_FIELD_NAMES,
  PICKUP_TIME_FIELD_NAMES,
} from './field-kinds';
import { firstRowValue, type SavedCheckoutRow } from './field-values';

export const MINUTE_MS = 60_000;
export const MAX_KITCHEN_LEAD_MINUTES = 1440;

/** How long before pickup a preorder may go to the kitchen: whole minutes, up to a day. */
export function isKitchenLead(minutes: unknown): minutes is number {
  if (typeof minutes !== 'number') return false;
  return Number.isInteger(minutes) && minutes >= 0 && minutes <= MAX_KITCHEN_LEAD_MINUTES;
}

/** When the guest will collect the order, in milliseconds since the epoch. */
export function resolveScheduledPickupAtFromRows(
  rows: readonly SavedCheckoutRow[],
  timeZone?: string | null,
): number | null {
  const date = firstRowValue(rows, PICKUP_DATE_FIELD_NAMES);
  const time = firstRowValue(rows, PICKUP_TIME_FIELD_NAMES);
  if (!date || !time) return null;
  const pickupAt = storeDateTimeEpoch(`${date}T${time}`, timeZone || firstRowValue(rows, ['storetimezone']));
  return Number.isFinite(pickupAt) ? pickupAt : null;
}

function leadFromRelease(rows: readonly SavedCheckoutRow[], release: string): number | null {
  const pickupAt = resolveScheduledPickupAtFromRows(rows);
  if (pickupAt === null) return null;
  const timeZone = trimmedText(rows.find((row) => row.fieldName === 'Store Timezone')?.fieldValue);
  return Math.round((pickupAt - storeDateTimeEpoch(release, timeZone)) / MINUTE_MS);
}

function typedLead(rows: readonly SavedCheckoutRow[]): number | null {
  const text = trimmedText(rows.find(isCheckoutPreorderKitchenLeadField)?.fieldValue);
  return text ? Number(text) : null;
}

/** A time at which to send the order to the kitchen outranks a number of minutes. No caller in the app. */
export function resolvePreorderKitchenLeadMinutesFromRows(rows: readonly SavedCheckoutRow[]): number | null {
  const release = trimmedText(rows.find(isCheckoutKitchenReleaseField)?.fieldValue);
  const lead = release ? leadFromRelease(rows, release) : typedLead(rows);
  return isKitchenLead(lead) ? lead : null;
}
