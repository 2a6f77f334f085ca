import { cashierApi } from '@brivel/api';
import {
  captureOfflineOwner,
  connectivityStore,
  getActiveOfflineRuntimeScope,
  type OfflineOwner,
  offlineStorage,
} from '@brivel/core';
import { asList, digitsOf, isRecord, textOf } from '@brivel/core/values';
import type { CheckoutField, GuestRecord, PosGuest, PosOrderType } from '@brivel/records';
import { listReply, mapCheckoutFields, mapGuest, mapGuests, mapOrderTypes } from '../start-data';
import { cachedGuests, cacheGuests } from './guest-cache';

export interface GuestSearch {
  readonly storeId: number;
  readonly search: string;
  readonly pageSize?: number;
  /** Without a connection there is only the first page. */
  readonly pageIndex?: number;
}

const isCheckoutField = (value: unknown): value is CheckoutField => isRecord(value) && Array.isArray(value.options);

async function searchCachedGuests(search: string): Promise<PosGuest[]> {
  const wanted = search.trim().toLowerCase();
  return (await cachedGuests()).filter(({ displayName, phoneNumber, email }) =>
    [displayName, phoneNumber, email].map(textOf).join(' ').toLowerCase().includes(wanted),
  );
}

/** A full storage must not keep a guest off the ticket whom the service has found. */
async function keepCopy(guests: readonly PosGuest[], owner: OfflineOwner): Promise<void> {
  await cacheGuests(guests, owner).catch(() => owner.assertCurrent());
}

async function rememberGuest(lookUp: () => Promise<GuestRecord | null | undefined>): Promise<PosGuest | null> {
  const owner = captureOfflineOwner();
  const guest = mapGuest(await lookUp());
  if (guest) await keepCopy([guest], owner);
  return guest;
}

/**
 * What a ticket needs besides the catalog. Connected, a read goes to the service, fails when that does, and leaves a
 * copy on the device; the copy answers only while there is no connection.
 */
export const orderContextRepository = {
  /** Needs a connection. */
  async getCashierOrderTypes(storeId: number): Promise<PosOrderType[]> {
    const reply = await cashierApi.orderTypes.getByStoreCashier(storeId);
    return mapOrderTypes(listReply(reply, 'The order types could not be loaded.'));
  },

  async getCheckoutFields(orderTypeId: number): Promise<CheckoutField[]> {
    const key = `checkout_fields:${orderTypeId}`;
    if (!connectivityStore.isConnected()) return asList(await offlineStorage.get(key)).filter(isCheckoutField);

    const scope = getActiveOfflineRuntimeScope();
    const reply = await cashierApi.checkoutForms.getByOrderTypeId(orderTypeId);
    const fields = mapCheckoutFields(listReply(reply, 'The checkout fields could not be loaded.'));
    await offlineStorage.set(key, fields, scope);
    return fields;
  },

  async searchGuests({ storeId, search, pageSize = 20, pageIndex = 0 }: GuestSearch): Promise<PosGuest[]> {
    if (!connectivityStore.isConnected()) return (await searchCachedGuests(search)).slice(0, pageSize);

    // The client lets a reply through after a change of store, whose cache is another.
    const owner = captureOfflineOwner();
    const guests = mapGuests(await cashierApi.guests.getAllByPage({ storeId, search, pageSize, pageIndex }));
    await keepCopy(guests, owner);
    return guests;
  },

  async getGuestById(guestId: number): Promise<PosGuest | null> {
    if (connectivityStore.isConnected()) return rememberGuest(() => cashierApi.guests.getById(guestId));
    return (await cachedGuests()).find(({ id }) => id === guestId) ?? null;
  },

  async getGuestByMobileNumber(mobileNumber: string): Promise<PosGuest | null> {
    if (connectivityStore.isConnected()) {
      return rememberGuest(() => cashierApi.guests.getByMobileNumber(mobileNumber));
    }
    const digits = digitsOf(mobileNumber);
    if (!digits) return null;
    return (await cachedGuests()).find(({ phoneNumber }) => digitsOf(phoneNumber) === digits) ?? null;
  },
};
