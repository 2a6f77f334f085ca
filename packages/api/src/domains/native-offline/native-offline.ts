/*
 * Carries offline grants, episodes and sales to the service through two sets of calls on one
 * client: `reads`, which go without a cache, and `writes`, which go without retries. The caller
 * hands in the authorization token, which is added to the body of acknowledgements and sales.
 */
import type { ApiClient } from '../../client';
import { encoded, type Id, path } from '../../paths';
import { keyFrom, NO_CACHE, NO_RETRIES, operations, serviceCalls } from '../support';
import type {
  NativeCardReceipt,
  NativeCardSaleRecord,
  NativeCashReceipt,
  NativeCashSale,
  OfflineEpisode,
  OfflineGrant,
  OfflineGrantRequest,
} from './offline-sales.types';

/** The service's side of selling offline. The ledgers decide when a write is sent again, never the client. */
export function createNativeOfflineDomain(client: ApiClient) {
  // A cached status could hide that a sale has changed since.
  const reads = serviceCalls(client, { domain: 'orders', ...NO_CACHE });
  const writes = serviceCalls(client, { domain: 'orders', ...NO_RETRIES });

  return operations({
    prepare: (request: OfflineGrantRequest) => writes.post<OfflineGrant>('native-offline-grants', request),
    // The text version stands after the spread, so it replaces the number. The activation id is
    // the key, so sending the same episode again carries the same key.
    acknowledge: (episode: OfflineEpisode, authorizationToken: string) =>
      writes.post(
        'native-offline-episodes',
        { ...episode, acknowledgementVersion: String(episode.acknowledgementVersion), authorizationToken },
        keyFrom(episode, 'activationId'),
      ),
    // The key comes from the record itself, so a later try must reuse that record and not make a
    // new key.
    recordCash: (sale: NativeCashSale, authorizationToken: string) =>
      writes.post<NativeCashReceipt>(
        'native-offline-sales',
        { ...sale, authorizationToken },
        keyFrom(sale, 'idempotencyKey'),
      ),
    recordCard: (record: NativeCardSaleRecord, authorizationToken: string) =>
      writes.post<NativeCardReceipt>(
        'native-offline-card-sales',
        { ...record, authorizationToken },
        keyFrom(record, 'idempotencyKey'),
      ),
    status: (clientSaleId: string, deviceId: string) =>
      reads.get<NativeCashReceipt>(path`native-offline-sales/${encoded(clientSaleId)}?deviceId=${encoded(deviceId)}`),
    list: (storeId: Id) => reads.get(path`cannabis-compliance/stores/${storeId}/offline-sales`),
    // Names its own domain, unlike the other reads, which stay with `orders`.
    notifications: (storeId: Id) =>
      reads.get(path`native-offline-notifications?storeId=${storeId}`, { domain: 'infrastructure' }),
    // The sale is not uploaded again: path and query name it, and the body is empty.
    retry: (clientSaleId: string, deviceId: string) =>
      writes.post(path`native-offline-sales/${encoded(clientSaleId)}/retry?deviceId=${encoded(deviceId)}`, {}),
  });
}
