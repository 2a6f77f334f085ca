import { cashierApi, createRequestKeeper } from '@brivel/api';
import { listReply } from '@brivel/catalog';
import { asRecord, isPositiveId, positiveIdOf } from '@brivel/core/values';
import { formFromGuest, isSamePerson, type GuestCrmPayload } from '@brivel/guests';
import { isGuest } from '../guest-book';

/** Without a number nobody is found. The guest is then asked for again, under the same key. */
async function searchByNumber({ licenceNumber, mobileNumber, storeId }: GuestCrmPayload): Promise<unknown> {
  if (licenceNumber) return cashierApi.guests.searchByLicenseList(licenceNumber, storeId);
  if (!mobileNumber) return [];
  // The lookup by mobile number answers an unknown one with an error. A search just finds nobody.
  const search = { search: mobileNumber, profileStatus: 'all', storeId, pageSize: 20, pageIndex: 0 };
  return cashierApi.guests.getAllByPage(search);
}

const newGuests = createRequestKeeper<GuestCrmPayload, number | null>({
  name: 'new guest',
  thing: 'the guest',
  keptIn: 'memory',
  async look(asked) {
    const found = listReply(await searchByNumber(asked), 'The guests could not be searched.').filter(isGuest);
    // Strict, since the form may be saved over this guest.
    return found.find((guest) => isSamePerson(formFromGuest(guest), formFromGuest(asked), 3))?.id ?? null;
  },
  isDone: (_asked, _before, now) => now !== null,
  isSame: (earlier, asked) => isSamePerson(formFromGuest(earlier), formFromGuest(asked)),
});

/**
 * `id` is null when the service names none. A guest who was asked for before the form was changed `isOutdated`: they
 * have the earlier details.
 */
export async function createGuest(payload: GuestCrmPayload): Promise<{ id: number | null; isOutdated: boolean }> {
  const sent = await newGuests.send(payload, null, (key, asked) => cashierApi.guestCrud.create(asked, key));
  const isOutdated = sent.instead !== undefined;
  if ('seen' in sent) return { id: sent.seen, isOutdated };
  const reply: unknown = sent.reply;
  return { id: isPositiveId(reply) ? reply : positiveIdOf(asRecord(reply).id), isOutdated };
}
