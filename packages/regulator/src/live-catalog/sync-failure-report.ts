import { CLIENT_PLATFORM_NAME, fileFailureReport, mobilePlatformAdapter } from '@brivel/api';
import { getActiveCashierSession, mobileFailureVersion } from '@brivel/core';
import { asRecord, textOf } from '@brivel/core/values';
import { device } from '@brivel/device';

/** Never fails. A stage that the error names itself outranks the given one. */
export function reportMobileRldSyncFailure(thrown: unknown, storeId: number, menuId: number, stage: string): void {
  try {
    const error = thrown instanceof Error ? thrown : new Error(textOf(thrown ?? 'RLD inventory sync failed.'));
    const { rldSyncStage, requestMethod, requestPath } = asRecord(error);
    fileFailureReport({
      tenant: getActiveCashierSession().tenantName,
      source: 'mobile-frontend-rld-sync',
      reason: 'RLD_INVENTORY_SYNC_FAILED',
      message: error.message,
      storeId,
      ...mobileFailureVersion(),
      deskshell: false,
      context: {
        runtime: CLIENT_PLATFORM_NAME,
        menuId,
        apiBaseUrl: mobilePlatformAdapter.getBaseUrl(),
        rldSyncStage: rldSyncStage ?? stage,
        requestMethod: requestMethod ?? null,
        requestPath: requestPath ?? null,
        errorName: error.name,
        stack: error.stack,
      },
    });
  } catch (error) {
    // The caller is handling the sync's own failure, which this one must not replace.
    device.log.warn('The regulator sync failure could not be reported.', error);
  }
}
