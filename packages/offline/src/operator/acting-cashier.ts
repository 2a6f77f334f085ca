import type { OfflineSeller } from '@brivel/api';
import { actingCashierId, getActiveCashierSession } from '@brivel/core';

/** Whether this is who works here now, and at the same station. */
export function isAtThisRegister({ cashierId, stationId }: Pick<OfflineSeller, 'cashierId' | 'stationId'>): boolean {
  return cashierId === actingCashierId() && (stationId ?? null) === getActiveCashierSession().stationId;
}
