import { join } from 'node:path';
import Database from 'better-sqlite3';
import type { RunningApp } from './app';

/** What the device holds in its plain storage or among its secrets, whose values stay sealed. */
export function storedEntries({ dataDir }: RunningApp, place: 'storage' | 'secrets'): Record<string, string> {
  const database = new Database(join(dataDir, `${place}.db`), { readonly: true });
  try {
    const rows = database.prepare<[], { key: string; value: string }>('SELECT key, value FROM entries').all();
    return Object.fromEntries(rows.map(({ key, value }) => [JSON.parse(key), JSON.parse(value)]));
  } finally {
    database.close();
  }
}

/** For settings that a device has before the test begins to use it. The app must have opened its storage. */
export function storeEntries({ dataDir }: RunningApp, entries: Readonly<Record<string, string>>): void {
  const database = new Database(join(dataDir, 'storage.db'), { fileMustExist: true });
  try {
    const insert = database.prepare('INSERT OR REPLACE INTO entries (key, value) VALUES (?, ?)');
    for (const [key, value] of Object.entries(entries)) insert.run(JSON.stringify(key), JSON.stringify(value));
  } finally {
    database.close();
  }
}

/** The device's id and its permissions, which no sign-out takes away. */
const OF_THE_DEVICE = /^brivel_(device_install_id|overlay_permission_\w+_prompt)$/;

/** They say only that a database has its tables, and the databases stay too. */
const SCHEMA_MARKER = /_(schema|product_preferences)_v1_applied$/;

/** Sealed offline access. Sales that still wait for their upload need its grants after a sign-out too. */
const OFFLINE_ACCESS = /^(item\.(grant|operator):|pin\.)/;

/** The offline copies of a catalog and its stock. Their keys name the owner, so that nobody else finds them. */
const OFFLINE_COPY = /^(brivel_owner_[0-9a-f]+_|brivel_demo_offline_|brivel:rld-pos-)/;

/** Each says whose it is, and counts for nobody else. */
const OF_ONE_BUSINESS = /^brivel_(mobile_steps_passed:|hardware_first_owner$|card_reader_owner$)/;

/** The names of all stored entries and secrets that belong to whoever is, or was, signed in. */
export function accountEntryNames(app: RunningApp): string[] {
  const names = Object.keys({ ...storedEntries(app, 'storage'), ...storedEntries(app, 'secrets') });
  return names.filter(
    (name) =>
      ![OF_THE_DEVICE, OF_ONE_BUSINESS, SCHEMA_MARKER, OFFLINE_ACCESS, OFFLINE_COPY].some((kept) => kept.test(name)),
  );
}
