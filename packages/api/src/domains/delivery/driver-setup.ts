/*
 * Covers the requests for setting up delivery drivers: the setup snapshot, settings, accounts,
 * identity links, vehicles, zones and regulated profiles. Reads go through an uncached caller, and
 * writes through one that carries a common mutation name. Vehicles, zones and profiles share a
 * single save routine that chooses between update and create.
 */
import type { ApiClient } from '../../client';
import { type Id, path } from '../../paths';
import { NO_CACHE, operations, type RequestBody, serviceCalls } from '../support';
import type { DeliveryPaymentOptions, DriverSetupSnapshot, NewDriverAccount } from './driver-setup.types';

/**
 * Without a usable id, which includes null and 0, a save creates a new record.
 */
type Saveable = RequestBody & { readonly id?: Id | null };

export function createDriverSetupDomain(client: ApiClient) {
  const { get } = serviceCalls(client, { domain: 'orders', ...NO_CACHE });
  const write = serviceCalls(client, { domain: 'orders', mutationName: 'updateDeliveryAssignment' });

  /** Updates the record with that id, or creates one. The id never travels in the body. */
  const saveIn =
    (collection: string) =>
    <Saved extends Saveable>({ id, ...body }: Saved) =>
      id ? write.put(collection + path`/${id}`, body) : write.post(collection, body);

  return operations({
    paymentOptions: (storeId: Id) => get<DeliveryPaymentOptions>(path`delivery/payment-options?storeId=${storeId}`),
    snapshot: (storeId: Id) => get<DriverSetupSnapshot>(path`delivery/admin/setup?storeId=${storeId}`),
    saveSettings: (storeId: Id, settings: RequestBody) =>
      write.put(path`delivery/admin/settings?storeId=${storeId}`, settings),

    // The operation id goes out both in the body and as the idempotency key, so a repeated attempt
    // has to reuse the same id to be recognised.
    createDriver: (account: NewDriverAccount) =>
      write.post('delivery/admin/setup/drivers', account, { idempotencyKey: account.operationId }),
    identityLinks: (storeId: Id) => get(path`delivery/admin/setup/identity-links?storeId=${storeId}`),
    linkIdentity: (link: RequestBody) => write.post('delivery/admin/setup/identity-links', link),
    revokeIdentityLink: (storeId: Id, linkId: Id) =>
      write.delete(path`delivery/admin/setup/identity-links/${linkId}?storeId=${storeId}`),

    vehicles: (storeId: Id) => get(path`delivery/admin/vehicles?storeId=${storeId}`),
    saveVehicle: saveIn('delivery/admin/vehicles'),
    zones: (storeId: Id) => get(path`delivery/admin/zones?storeId=${storeId}`),
    saveZone: saveIn('delivery/admin/zones'),
    // Asks for profiles without limiting them to active ones.
    regulatedProfiles: (storeId: Id) => get(path`delivery-driver/store/${storeId}?activeOnly=false`),
    saveRegulatedProfile: saveIn('delivery-driver'),
  });
}
