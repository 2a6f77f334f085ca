import { createLatest } from '@brivel/core';
import type { CatalogViewApi, ViewSettings } from './view-settings';

const MOST_IDENTITIES = 32;

function createViewMemo() {
  const entries = new Map<string, { readonly settings: ViewSettings; readonly readAt: number }>();
  return {
    /** A save overtakes every read that began before it. */
    reads: createLatest(),
    get: (identity: string) => entries.get(identity),
    put(identity: string, settings: ViewSettings, readAt: number): void {
      entries.set(identity, { settings, readAt });
      const [earliest] = entries.keys();
      if (entries.size > MOST_IDENTITIES && earliest !== undefined) entries.delete(earliest);
    },
    clear: (): void => entries.clear(),
  };
}

const memos = new WeakMap<CatalogViewApi, ReturnType<typeof createViewMemo>>();

/** The settings that were last read through this client, for every screen that uses it. */
export function viewMemoOf(api: CatalogViewApi) {
  const memo = memos.get(api) ?? createViewMemo();
  memos.set(api, memo);
  return memo;
}
