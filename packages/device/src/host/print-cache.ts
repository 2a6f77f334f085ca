import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { checkPrintCacheKey } from '../documents/print-cache-key';
import { createTurns } from '../turns';
import { isRecord } from '../unknown';

export interface PrintCache {
  read(key: string): Promise<string | null>;
  write(key: string, text: string): Promise<void>;
}

/** One private file a key. A file is replaced whole or not at all, and calls take effect in their order. */
export function createPrintCache(folder: string): PrintCache {
  const inTurn = createTurns();
  const pathOf = (key: string) => join(folder, checkPrintCacheKey(key));
  // One name for all, since writes take turns: what a kill leaves behind, the next write replaces.
  const draft = join(folder, 'draft');
  return {
    read: (key) =>
      inTurn(() =>
        readFile(pathOf(key), 'utf8').catch((error: unknown) => {
          if (isRecord(error) && error.code === 'ENOENT') return null;
          throw error;
        }),
      ),
    write: (key, text) =>
      inTurn(async () => {
        const path = pathOf(key);
        await mkdir(folder, { recursive: true, mode: 0o700 });
        try {
          await writeFile(draft, text, { mode: 0o600, flush: true });
          await rename(draft, path);
        } finally {
          await rm(draft, { force: true });
        }
      }),
  };
}
