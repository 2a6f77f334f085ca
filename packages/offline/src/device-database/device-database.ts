import { createLatest, createStore, type OfflineRuntimeScope } from '@brivel/core';
import { device } from '@brivel/device';
import { migrateLegacyStorage } from './legacy-migration';
import { isDamagedFile, type OfflineDatabase, openOfflineDatabase } from './offline-database';
import { createSqliteOutboxProcessor, type SqliteOutboxProcessor } from './outbox-processor';
import { applySchema, forgetSchema } from './schema';

export type OfflineDbStatus = 'opening' | 'ready' | 'failed';

export interface DeviceDatabaseState {
  readonly processor: SqliteOutboxProcessor | null;
  readonly db: OfflineDatabase | null;
  readonly ready: boolean;
  readonly status: OfflineDbStatus;
}

export const OPENING: DeviceDatabaseState = { processor: null, db: null, ready: false, status: 'opening' };

/** Nobody uses the handle any more, so there is nobody to tell that it didn't close. */
const letGo = (db: OfflineDatabase | null) => db?.close().catch(() => undefined);

/** The file holds only copies, so a damaged one is replaced: the register would otherwise stay closed for good. */
async function openUndamaged(scope: OfflineRuntimeScope): Promise<OfflineDatabase> {
  try {
    return await openOfflineDatabase(scope.databaseName);
  } catch (error) {
    if (!isDamagedFile(error)) throw error;
    device.log.warn("The device's database is damaged. Another file takes its place.", error);
    await forgetSchema(scope);
    return openOfflineDatabase(`${scope.databaseName}_replacement`);
  }
}

/** One scope's database, from the opening to the close. */
export function createDeviceDatabase(scope: OfflineRuntimeScope) {
  const store = createStore(OPENING);
  const openings = createLatest();

  function close(): void {
    openings.cancel();
    void letGo(store.getState().db);
    store.setState(OPENING);
  }

  /** Starts afresh, whatever the state. Never fails: the status tells. */
  async function open(): Promise<void> {
    close();
    const isWanted = openings.begin();
    let opened: OfflineDatabase | null = null;
    try {
      const db = (opened = await openUndamaged(scope));
      if (isWanted()) await applySchema(db, scope);
      if (isWanted() && scope.migrateLegacyStorage) await migrateLegacyStorage(db);
      if (!isWanted()) return await letGo(db);
      store.setState({ db, processor: createSqliteOutboxProcessor(() => db), ready: true, status: 'ready' });
    } catch {
      await letGo(opened);
      if (isWanted()) store.setState({ status: 'failed' });
    }
  }

  return { getState: store.getState, subscribe: store.subscribe, open, close };
}
