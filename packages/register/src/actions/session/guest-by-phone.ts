import { ApiHttpError, cashierApi, hasHttpStatus } from '@brivel/api';
import { orderContextRepository } from '@brivel/catalog';
import { asRecord, isPositiveId, positiveIdOf } from '@brivel/core/values';
import type { GuestRecord, PosGuest } from '@brivel/records';

function extractGuestId(reply: unknown): number | null {
  return isPositiveId(reply) ? reply : positiveIdOf(asRecord(reply).id);
}

function phoneOnlyGuest(mobileNumber: string, storeId: number | null): Partial<GuestRecord> {
  return {
    storeId,
    firstName: '',
    lastName: '',
    mobileNumber,
    gender: null,
    dateOfBirth: null,
    emailId: null,
    licenceNumber: null,
    licenceExpiryDate: null,
    userOtherInfoModel: {
      customerType: 'Recreational',
      country: 'USA',
      mmjStateIDNumber: null,
      mmjStateIDExpDate: null,
      street: null,
      street2: null,
      city: null,
      state: null,
      postalCode: null,
      phoneNumber: null,
      driverLicenseExpDate: null,
      card_limit: null,
    },
  };
}

/** The service refuses an unknown number in several ways. Where it never looked, the guest may well have an account. */
function noneIfLookedFor(error: unknown): null {
  if (error instanceof ApiHttpError && !hasHttpStatus(error, 401, 429, 502, 503, 504)) return null;
  throw error;
}

/** Null when an account was made and can't be read back. */
export async function findOrCreateGuest(mobileNumber: string, storeId: number | null): Promise<PosGuest | null> {
  const known = await orderContextRepository.getGuestByMobileNumber(mobileNumber).catch(noneIfLookedFor);
  if (known) return known;
  const id = extractGuestId(await cashierApi.guestCrud.create(phoneOnlyGuest(mobileNumber, storeId)));
  return id === null ? null : orderContextRepository.getGuestById(id);
}
