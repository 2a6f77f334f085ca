import { nativeCashDatabases } from '../ledgers/ledger-files';

export { answeringDialogs, answeringEach, type ShownDialog } from './dialogs';
export { cashRequest, snapshotForTest } from './fixtures';
export { CASH_RECEIVED, ENABLE_OFFLINE, grantForTest, openPreparedRegister } from './prepared-register';

/**
 * Forgets the open ledgers and leaves their files alone. Wait for it before each test that reaches a ledger (the last
 * test's files are gone), or to play a restart.
 */
export const resetOfflineState = (): Promise<void> => nativeCashDatabases.closeAll();
