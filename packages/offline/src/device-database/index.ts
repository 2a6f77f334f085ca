export type { OfflineDbStatus } from './device-database';
export { type OfflineDatabase, openOfflineDatabase } from './offline-database';
export {
  OfflineDbContext,
  OfflineDbProvider,
  useOfflineDb,
  useOfflineDbStatus,
  useOutboxProcessor,
  useOutboxReady,
} from './offline-db-provider';
export type { SqliteOutboxProcessor, SyncQueueRow } from './outbox-processor';
