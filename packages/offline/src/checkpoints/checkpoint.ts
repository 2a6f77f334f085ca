import { isFiniteNumber, isRecord } from '@brivel/core/values';
import type { RestaurantCheckpoint } from '@brivel/records';

export const CHECKPOINT_KEY_MARK = 'brivel:restaurant-draft:v1:';

export type CheckpointScope = Pick<RestaurantCheckpoint, 'tenant' | 'storeId'>;

export function isRestaurantCheckpoint(value: unknown, scope: CheckpointScope): value is RestaurantCheckpoint {
  return (
    isRecord(value) &&
    value.version === 1 &&
    value.tenant === scope.tenant &&
    value.storeId === scope.storeId &&
    typeof value.id === 'string' &&
    typeof value.deviceId === 'string' &&
    isFiniteNumber(value.updatedAt) &&
    typeof value.paymentPending === 'boolean' &&
    typeof value.draft === 'object' &&
    value.draft !== null
  );
}

/** It ends in a colon, so that store 1 doesn't take in store 12. */
export function checkpointKeyPrefix({ tenant, storeId }: CheckpointScope): string {
  return `${CHECKPOINT_KEY_MARK}${encodeURIComponent(tenant)}:${storeId}:`;
}

/** Without the draft's id: a device's newer draft replaces its older one. */
export function restaurantCheckpointKey(checkpoint: CheckpointScope & Pick<RestaurantCheckpoint, 'deviceId'>): string {
  return checkpointKeyPrefix(checkpoint) + encodeURIComponent(checkpoint.deviceId);
}
