import { useEffect } from 'react';
import { synchronizeNativeCards } from './card-sync';
import { synchronizeNativeCash } from './cash-sync';
import { startSyncSchedule } from './sync-schedule';

/** Shows nothing. While it is mounted, both ledgers are sent to the service. */
export function NativeOfflineSync(): null {
  useEffect(() => startSyncSchedule([synchronizeNativeCash, synchronizeNativeCards]), []);
  return null;
}
