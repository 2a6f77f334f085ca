import { isRecord, statedNumber, textOf } from '@brivel/core/values';
import type { Id } from '../../paths';

/** Whether, and up to what amount, a store's reader may take cards without a connection. Times are epoch ms. */
export interface OfflineFeePolicy {
  readonly offlineEnabled: boolean;
  readonly effectiveFrom: number;
  readonly expiresAt: number;
  /** How long the device may rely on its copy. */
  readonly maxOfflineAgeMs: number;
  readonly currency: string;
  readonly maxOfflineAmountCents: number;
  /** Null when it holds for every store. */
  readonly storeId: number | null;
  readonly policySnapshotId: Id | null;
}

/** Null when the value is no policy. A limit that isn't stated allows nothing. */
export function readOfflineFeePolicy(value: unknown): OfflineFeePolicy | null {
  if (!isRecord(value)) return null;
  const { policySnapshotId: snapshotId } = value;
  return {
    offlineEnabled: value.offlineEnabled === true,
    effectiveFrom: statedNumber(value.effectiveFrom) ?? 0,
    expiresAt: statedNumber(value.expiresAt) ?? 0,
    maxOfflineAgeMs: statedNumber(value.maxOfflineAgeMs) ?? 0,
    currency: textOf(value.currency),
    maxOfflineAmountCents: statedNumber(value.maxOfflineAmountCents) ?? 0,
    storeId: statedNumber(value.storeId),
    policySnapshotId: typeof snapshotId === 'string' || typeof snapshotId === 'number' ? snapshotId : null,
  };
}
