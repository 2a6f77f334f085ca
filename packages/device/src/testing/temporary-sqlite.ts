/*
 * Gives tests real SQLite files. The folder is made on the first `open` and shared by later ones,
 * so reopening a name finds the same file until the databases are discarded.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Sqlite } from '../device.types';
import { connectSqlite } from '../host/sqlite';
import type { SqlConnection } from '../sqlite/database';
import { createSqlite } from '../sqlite/sqlite';

let current: { sqlite: Sqlite; discard(): void } | undefined;

function createTemporaryDatabases() {
  const folder = mkdtempSync(join(tmpdir(), 'brivel-sqlite-'));
  const connections: SqlConnection[] = [];
  const sqlite = createSqlite(async (name) => {
    const connection = connectSqlite(join(folder, name));
    connections.push(connection);
    return connection;
  });
  function discard() {
    // Closed before the folder is removed, as some systems refuse to delete open files.
    for (const connection of connections) void connection.close();
    rmSync(folder, { recursive: true, force: true });
  }
  return { sqlite, discard };
}

/** Real database files in a folder that lasts until the test device is reset. */
export const temporarySqlite: Sqlite = {
  open: (name) => (current ??= createTemporaryDatabases()).sqlite.open(name),
};

export function discardTemporaryDatabases(): void {
  current?.discard();
  // Forgotten, so that the next `open` starts with a new, empty folder.
  current = undefined;
}
