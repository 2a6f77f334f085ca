import { type OfflineRuntimeScope, sha256Namespace } from '@brivel/core';
import { device, type SqlDatabase } from '@brivel/device';
import { isDamagedFile } from '../device-database/offline-database';
import { createNativeCardLedger, type NativeCardLedger } from './card-ledger';
import { createNativeCashLedger, type NativeCashLedger } from './cash-ledger';
import { damaged } from './stored-columns';

/** As much of a scope as names its ledgers. */
export type LedgerScope = Pick<OfflineRuntimeScope, 'key' | 'ownerKey'>;

interface LedgerFile {
  readonly database: SqlDatabase;
  readonly cash: NativeCashLedger;
  readonly card: NativeCardLedger;
}

async function openFile(scopeKey: string, owner: string): Promise<LedgerFile> {
  const opening = device.sqlite.open(`brivel_cash_${sha256Namespace(scopeKey)}.sqlite`);
  const database = await opening.catch((error: unknown) =>
    isDamagedFile(error) ? damaged(error) : Promise.reject(error),
  );
  try {
    const cash = createNativeCashLedger(database, owner);
    const card = createNativeCardLedger(database, owner);
    await cash.initialize();
    await card.initialize();
    return { database, cash, card };
  } catch (error) {
    // The first failure is the one to tell.
    await database.close().catch(() => undefined);
    throw error;
  }
}

/** One file for each owner, holding both ledgers. It stays open: a reader may forward a payment at any time. */
export function createLedgerFiles() {
  const openings = new Map<string, Promise<LedgerFile>>();

  return {
    async open({ key, ownerKey }: LedgerScope): Promise<LedgerFile> {
      if (!ownerKey) throw new Error('This offline database has no verified owner.');
      const opening =
        openings.get(key) ??
        openFile(key, ownerKey).catch((error: unknown) => {
          openings.delete(key);
          throw error;
        });
      openings.set(key, opening);
      return opening;
    },

    /** What the end of the process does; for tests. */
    async closeAll(): Promise<void> {
      const open = [...openings.values()];
      openings.clear();
      await Promise.allSettled(open.map(async (opening) => (await opening).database.close()));
    },
  };
}

export const nativeCashDatabases = createLedgerFiles();
