/*
 * Opens the host's data folder: it takes a lock on the folder, moves damaged secrets aside, and
 * then builds storage, secrets, databases, cookies and print cache on files inside. SQLite
 * connections made on the way are collected in one map. Closing ends those connections first and
 * the lock last, and a start that fails halfway takes the same path.
 */
import { closeSync, existsSync, mkdirSync, openSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import type { KeyValueStorage, Secrets, Sqlite } from '../device.types';
import { consoleLog } from '../log';
import { createSecrets } from '../secrets/secrets';
import { openDatabase, type SqlConnection } from '../sqlite/database';
import { createSqlite } from '../sqlite/sqlite';
import { createSqlStorage } from '../storage/sql-storage';
import { toError } from '../unknown';
import { openCookies, type Cookies } from './cookies';
import { createPrintCache, type PrintCache } from './print-cache';
import { connectSqlite, openSqliteFile } from './sqlite';
import { createVault, scryptPinHasher } from './vault';

/** All that the device keeps. */
export interface DataFolder {
  readonly storage: KeyValueStorage;
  readonly secrets: Secrets;
  readonly sqlite: Sqlite;
  readonly cookies: Cookies;
  readonly printCache: PrintCache;
  close(): Promise<void>;
}

/** For this user alone even in a folder that others may enter. SQLite's side files get the same rights. */
function makePrivate(path: string): string {
  // Appending creates a missing file and leaves an existing one's content alone. The mode counts
  // only at creation, so this has to run before SQLite would create the file.
  closeSync(openSync(path, 'a', 0o600));
  return path;
}

/** The system's own file lock, which ends with its process however that ends: no stale lock is left to clear. */
function takeOwnership(folder: string): () => void {
  // With no waiting time a second host fails at once instead of hanging until the first one ends.
  const lock = openSqliteFile(makePrivate(join(folder, 'owner.lock')), { timeout: 0 });
  try {
    // The transaction is never committed; holding it open is what holds the lock.
    lock.exec('BEGIN EXCLUSIVE');
  } catch (cause) {
    lock.close();
    const error = toError(cause);
    // Only a busy lock means another owner. Anything else, such as a full disk, keeps its own
    // error.
    if (!('code' in error) || error.code !== 'SQLITE_BUSY') throw error;
    throw new Error(`Another device host is using ${folder}. Stop it, or name another folder in BRIVEL_HOST_DATA_DIR.`);
  }
  return () => void lock.close();
}

function isWhole(path: string): boolean {
  const file = openSqliteFile(path);
  try {
    return file.pragma('quick_check', { simple: true }) === 'ok';
  } catch (cause) {
    const error = toError(cause);
    // Only these codes prove damage. Another failure is thrown on, so that a sound file isn't set
    // aside because it could not be read just now.
    if ('code' in error && /^SQLITE_(CORRUPT|NOTADB)/.test(String(error.code))) return false;
    throw error;
  } finally {
    file.close();
  }
}

/** A damaged file would bar every sign-in for good. Whoever works here signs in again. */
function setAsideIfDamaged(path: string): void {
  if (!existsSync(path) || isWhole(path)) return;
  consoleLog.warn(`${path} is damaged. It was set aside, and a new one takes its place.`);
  // The side files belong to the old database. Left behind, they would sit beside the new one
  // under its name; renamed alike, they still match the damaged file.
  for (const ending of ['', '-wal', '-shm']) {
    if (existsSync(path + ending)) renameSync(path + ending, `${path}.damaged${ending}`);
  }
}

export async function openDataFolder(folder: string): Promise<DataFolder> {
  mkdirSync(join(folder, 'databases'), { recursive: true, mode: 0o700 });
  // Comes before any data file is opened or moved, so two hosts can't both do so.
  const giveUpOwnership = takeOwnership(folder);
  const connections = new Map<string, SqlConnection>();

  function connect(...names: string[]): SqlConnection {
    const path = join(folder, ...names);
    const connection = connectSqlite(makePrivate(path));
    connections.set(path, connection);
    return connection;
  }

  async function close(): Promise<void> {
    // The lock must outlive the connections, or the next owner could start while files are still
    // being written.
    for (const connection of connections.values()) await connection.close();
    giveUpOwnership();
  }

  try {
    // The storage supplies the ending, so it can ask for a file beside the first: "storage.db"
    // plus an ending.
    const storageIn = (name: string) => createSqlStorage((ending) => openDatabase(connect(name + ending)));
    // Must precede the vault, which would otherwise work on the damaged file. Only the secrets get
    // this check.
    setAsideIfDamaged(join(folder, 'secrets.db'));
    const vault = createVault(storageIn('secrets.db'), join(folder, 'secrets.key'));
    return {
      storage: storageIn('storage.db'),
      secrets: createSecrets(vault, scryptPinHasher),
      sqlite: createSqlite(async (name) => connect('databases', name)),
      cookies: await openCookies(vault),
      printCache: createPrintCache(join(folder, 'print-cache')),
      close,
    };
  } catch (error) {
    // Without this a failed start would keep the folder locked for as long as the process lives.
    await close();
    throw error;
  }
}
