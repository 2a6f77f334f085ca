import { errorMessage } from '@brivel/core/values';
import { device, type SqlResult, type SqlValue } from '@brivel/device';

/** The open database of one offline scope. */
export interface OfflineDatabase {
  executeSql(sql: string, params?: readonly SqlValue[]): Promise<SqlResult>;
  close(): Promise<void>;
}

export async function openOfflineDatabase(name: string): Promise<OfflineDatabase> {
  const database = await device.sqlite.open(name);
  return { executeSql: (sql, params) => database.execute(sql, params), close: () => database.close() };
}

/** SQLite's words for a file that no later try can open either. */
export const isDamagedFile = (failure: unknown): boolean =>
  /file is not a database|disk image is malformed/i.test(errorMessage(failure, ''));
