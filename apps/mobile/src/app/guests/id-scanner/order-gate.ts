import { evaluateCannabisId, scannedGuestReviewReason } from '@brivel/cannabis';
import { trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import { getGuestOtherInfo } from '@brivel/guests';
import type { LicenseMatchedBy, LicenseScanContext } from '@brivel/peripherals';
import type { GuestRecord, LicenseData } from '@brivel/records';

function dispensaryIssue(guest: GuestRecord, license: LicenseData, matchedBy: LicenseMatchedBy): string | null {
  const check = evaluateCannabisId(license, guest, device.clock.now());
  if (!check.eligible) return check.reason;
  const mismatch = scannedGuestReviewReason(license, guest, matchedBy);
  if (mismatch) return mismatch;
  const { customerType, street, city, state } = getGuestOtherInfo(guest);
  if (customerType !== 'Medical' && customerType !== 'Recreational') {
    return 'Select the cannabis customer type before starting an order.';
  }
  return [street, city, state].every(trimmedText) ? null : 'Complete the customer address before starting an order.';
}

function shopIssue(guest: GuestRecord): string | null {
  return guest.mobileNumber ? null : 'Add a mobile number before starting an order.';
}

/** Whether the holder of a licence may go straight to the register. */
export const orderGate: LicenseScanContext['gate'] = (guest, isCannabis, license, matchedBy) => {
  const reason = isCannabis ? dispensaryIssue(guest, license, matchedBy) : shopIssue(guest);
  return reason === null ? { proceed: true } : { proceed: false, reason };
};
