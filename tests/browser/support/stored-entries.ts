import { join } from 'node:path';
import { ownerOfEntry } from '@brivel/core/testing';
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

/** The names of all stored entries and secrets that the device may keep only while somebody is signed in. */
export function accountEntryNames(app: RunningApp): string[] {
  // Offline access stays, as its sales may still wait for their upload.
  const secrets = Object.keys(storedEntries(app, 'secrets')).filter((name) => !name.startsWith('pin.'));
  const names = [...Object.keys(storedEntries(app, 'storage')), ...secrets.map((name) => name.replace(/^item\./, ''))];
  return names.filter((name) => !['store', 'named', 'device'].includes(ownerOfEntry(name) ?? ''));
}
