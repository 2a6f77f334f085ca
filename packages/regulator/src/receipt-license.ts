import { authStore } from '@brivel/core';
import { trimmedText } from '@brivel/core/values';
import { createListeners } from '@brivel/device';

/** Two businesses may give their stores the same id. */
const placeOf = (storeId: number) => `${authStore.getState().tenantSlug ?? ''}:${storeId}`;

/** The retail licence numbers known in this run, and the way by which a refused print asks for a missing one. */
export function createReceiptLicenses() {
  const licenses = new Map<string, string>();
  const requests = createListeners<number | null>();
  return {
    /** A blank or absent value forgets the store's number. */
    cacheCannabisReceiptLicense: (storeId: number, value: string | null | undefined): void => {
      const license = trimmedText(value);
      if (license) licenses.set(placeOf(storeId), license);
      else licenses.delete(placeOf(storeId));
    },
    getCachedCannabisReceiptLicense: (storeId: number | null | undefined): string | undefined =>
      storeId == null ? undefined : licenses.get(placeOf(storeId)),
    onCannabisReceiptLicenseRequested: requests.subscribe,
    /** Null asks for the licence of whichever store is open. */
    requestCannabisReceiptLicense: requests.emit,
  };
}

export const {
  cacheCannabisReceiptLicense,
  getCachedCannabisReceiptLicense,
  onCannabisReceiptLicenseRequested,
  requestCannabisReceiptLicense,
} = createReceiptLicenses();
