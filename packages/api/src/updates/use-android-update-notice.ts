/*
 * Gives a component the current update notice, or null while the published one belongs to a tenant
 * other than the active one.
 */
import { useActiveCashierSession, useStore } from '@brivel/core';
import type { AndroidUpdateNoticeState } from './release-rules';
import { androidUpdateNoticeStore } from './update-notice';

export function useAndroidUpdateNotice(): AndroidUpdateNoticeState | null {
  const { tenantName } = useActiveCashierSession();
  return useStore(androidUpdateNoticeStore, (state) => (state.tenantName === tenantName ? state.notice : null));
}
