import { brivelApi } from '@brivel/api';
import { isRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { RldTransitionStatus } from '@brivel/records';
import { NM_RLD_BIOTRACK_CUTOFF_AT, shouldFailClosedWhenRldStatusIsUnavailable } from '@brivel/sale-rules';

const CLOSED_AFTER_CUTOFF: RldTransitionStatus = {
  phase: 'CUTOVER_REQUIRED',
  setupStatus: 'BLOCKED_AFTER_CUTOFF',
  effectiveProvider: 'BIOTRACK',
  rldMode: 'DISABLED',
  setupAvailable: true,
  promptRequired: true,
  biotrackAllowed: false,
  canSelfConfigure: false,
  setupStartsAt: Date.parse('2026-08-26T06:00:00Z'),
  biotrackAllowedUntil: NM_RLD_BIOTRACK_CUTOFF_AT,
};

/** Since the state's cutoff, a dispensary whose connection can't be confirmed doesn't reach its register. */
export async function readTransitionStatus(storeId: number, signal?: AbortSignal): Promise<RldTransitionStatus | null> {
  // The regulator's gate says that the read failed, and offers to ask again.
  const status = await brivelApi.cannabisCompliance.transitionStatus(storeId, signal).catch(() => null);
  // An empty reply, or a network's login page, confirms as little as a failure does.
  if (isRecord(status) && Object.keys(status).length > 0) return status;
  const failsClosed = shouldFailClosedWhenRldStatusIsUnavailable(true, device.clock.now());
  return failsClosed ? { storeId, ...CLOSED_AFTER_CUTOFF } : null;
}
