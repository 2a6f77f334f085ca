import { brivelApi } from '../facade';
import type { Id } from '../paths';

const { guests, settings } = brivelApi;

export const guestAccess = {
  guests: {
    getAllByPage: guests.fetchGuestsByPage,
    getById: (guestId: Id) => guests.fetchGuestById(guestId),
    getByMobileNumber: (mobileNumber: string) => guests.fetchGuestByMobileNumber(mobileNumber),
    searchByLicense: settings.searchGuestByLicense,
    searchByLicenseList: settings.searchGuestsByLicense,
    searchByIdentity: settings.searchGuestIdentityList,
  },
  guestCrud: {
    create: guests.createGuestWebCompat,
    update: guests.updateGuest,
    delete: guests.deleteGuest,
  },
};
