import { type OfflineFeePolicy, paymentRepository, readOfflineFeePolicy } from '@brivel/api';
import { captureOfflineOwner, isCannabisBusinessType, type OfflineRuntimeScope, offlineStorage } from '@brivel/core';
import { asRecord, isFiniteNumber } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { BootstrapSnapshot } from '@brivel/records';

const POLICY_KEY = 'native_offline_card_policy_v1';

export interface OfflineCardPolicyRecord {
  readonly policy: OfflineFeePolicy;
  /** The store's default reader location. */
  readonly locationId: string;
  readonly preparedAt: number;
}

export function sellsCannabis({ storeContext, businessType }: BootstrapSnapshot): boolean {
  return isCannabisBusinessType(storeContext?.businessType || businessType);
}

/** Keeps what decides, later and without a connection, whether a card may be taken. A failure leaves the last copy. */
export async function prepareOfflineCardPolicy(snapshot: BootstrapSnapshot): Promise<void> {
  const store = snapshot.storeContext;
  if (!store || sellsCannabis(snapshot)) return;

  const owner = captureOfflineOwner();
  const [policy, locationId] = await Promise.all([
    paymentRepository.getOfflineFeePolicy(store.id, store.currencyCode),
    paymentRepository.getDefaultStripeLocationId(store.id),
  ]);
  owner.assertCurrent();
  if (!policy || !locationId || (policy.storeId ?? store.id) !== store.id) {
    throw new Error('Offline Stripe policy is not bound to this store.');
  }
  const record: OfflineCardPolicyRecord = { policy, locationId, preparedAt: device.clock.now() };
  await offlineStorage.set(POLICY_KEY, record, owner.scope);
}

export async function preparedCardPolicy(scope: OfflineRuntimeScope): Promise<OfflineCardPolicyRecord | null> {
  const { locationId, preparedAt, ...stored } = asRecord(await offlineStorage.get(POLICY_KEY, scope));
  const policy = readOfflineFeePolicy(stored.policy);
  return policy && typeof locationId === 'string' && isFiniteNumber(preparedAt)
    ? { policy, locationId, preparedAt }
    : null;
}
