import { type OfflineRuntimeScope, scopedOfflineStorageKey } from '@brivel/core';
import { errorMessage, textOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import { isMarked, setMarker } from './markers';
import type { OfflineDatabase } from './offline-database';
import { DEVICE_SCHEMA, PRODUCT_PREFERENCES_SCHEMA } from './tables';

async function create(db: OfflineDatabase, statements: readonly string[]): Promise<void> {
  for (const statement of statements) {
    try {
      await db.executeSql(statement);
    } catch (error) {
      if (!errorMessage(error, textOf(error)).includes('already exists')) throw error;
    }
  }
}

const schemaMarkerOf = (scope: OfflineRuntimeScope) => scopedOfflineStorageKey('schema_v1_applied', scope);

/** For another file under the scope's markers: the next opening creates all tables. */
export const forgetSchema = (scope: OfflineRuntimeScope): Promise<void> =>
  device.storage.removeItem(schemaMarkerOf(scope));

export async function applySchema(db: OfflineDatabase, scope: OfflineRuntimeScope): Promise<void> {
  const schemaMarker = schemaMarkerOf(scope);
  const preferencesMarker = scopedOfflineStorageKey('product_preferences_v1_applied', scope);

  if (await isMarked(schemaMarker)) {
    if (await isMarked(preferencesMarker)) return;
    await create(db, PRODUCT_PREFERENCES_SCHEMA);
    return setMarker(preferencesMarker);
  }

  await create(db, DEVICE_SCHEMA);
  // The database is usable without either setting.
  await db.executeSql('PRAGMA journal_mode = WAL').catch(() => undefined);
  await db.executeSql('PRAGMA foreign_keys = ON').catch(() => undefined);
  await setMarker(schemaMarker);
  await setMarker(preferencesMarker);
}
