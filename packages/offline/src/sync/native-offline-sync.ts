import { useEffect } from 'react';
import { isRegisterLeft } from '../outbox/operations';
import { synchronizeNativeCards } from './card-sync';
import { synchronizeNativeCash } from './cash-sync';
import { syncProcessor } from './sync-processor';
import { startSyncSchedule } from './sync-schedule';

/** While the device's own register is open, its screen sends them. */
const sendLeftTickets = async () => isRegisterLeft() && syncProcessor.startSync();

/** Shows nothing. While it is mounted, both ledgers are sent to the service, and the tickets that nobody comes back for. */
export function NativeOfflineSync(): null {
  useEffect(() => startSyncSchedule([synchronizeNativeCash, synchronizeNativeCards, sendLeftTickets]), []);
  return null;
}
