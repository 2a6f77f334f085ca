import { ApiHttpError, cashierApi, createRequestKeeper, hasHttpStatus } from '@brivel/api';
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
  if (error instanceof ApiHttpError && !hasHttpStatus(error, 401, 408, 425, 429, 502, 503, 504)) return null;
  throw error;
}

const findGuest = (mobileNumber: string): Promise<PosGuest | null> =>
  orderContextRepository.getGuestByMobileNumber(mobileNumber).catch(noneIfLookedFor);

const newGuests = createRequestKeeper<string, PosGuest | null>({
  name: 'guest by phone',
  thing: 'the guest',
  keptIn: 'memory',
  look: findGuest,
  isDone: (_mobileNumber, _before, now) => now !== null,
});

/** Null when an account was made and can't be read back. */
export async function findOrCreateGuest(mobileNumber: string, storeId: number | null): Promise<PosGuest | null> {
  const known = await findGuest(mobileNumber);
  if (known) return known;
  const sent = await newGuests.send(mobileNumber, null, (key) =>
    cashierApi.guestCrud.create(phoneOnlyGuest(mobileNumber, storeId), key),
  );
  if ('seen' in sent) return sent.seen;
  const id = extractGuestId(sent.reply);
  return id === null ? null : orderContextRepository.getGuestById(id);
}
