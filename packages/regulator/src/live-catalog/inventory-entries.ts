import type { RldInventoryItem } from '@brivel/api';
import { createWriteChain, type WriteChain } from '@brivel/core';
import { asRecord, isFiniteNumber, numberOr, parseJson, recordsIn } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { RldLocalStock } from '../inventory';

/** Every user of a key shares one entry and changes it in place. */
export interface RldDailyInventoryEntry {
  /** Epoch milliseconds. */
  expiresAt: number;
  /** Absent until the first retrieval. */
  inventory?: readonly RldInventoryItem[];
  localStock: RldLocalStock;
}

function readLocalStock(stored: unknown): RldLocalStock {
  return Object.fromEntries(
    Object.entries(asRecord(stored)).flatMap(([productId, entry]) => {
      const { quantity, updatedAt } = asRecord(entry);
      return isFiniteNumber(quantity) ? [[productId, { quantity, updatedAt: numberOr(updatedAt, 0) }]] : [];
    }),
  );
}

function readEntry(stored: unknown): RldDailyInventoryEntry {
  const { expiresAt, inventory, localStock } = asRecord(stored);
  if (!isFiniteNumber(expiresAt) || localStock == null || (inventory !== undefined && !Array.isArray(inventory)))
    return { expiresAt: 0, localStock: {} };
  return { expiresAt, inventory: inventory && recordsIn(inventory), localStock: readLocalStock(localStock) };
}

/** The daily entries in memory and on the device. Storage may fail: the register sells on with what memory holds. */
export function createInventoryEntries() {
  const entries = new Map<string, Promise<RldDailyInventoryEntry>>();
  const writeChains = new Map<string, WriteChain>();
  /** What each pointer was last set to. Every search online names the active entry again. */
  const pointers = new Map<string, string>();

  /** Null when nothing readable is stored, undefined when the storage fails. */
  async function read(key: string): Promise<unknown> {
    const text = await device.storage.getItem(key).catch(() => undefined);
    return text === undefined ? undefined : (parseJson(text) ?? null);
  }

  return {
    read,
    load(key: string): Promise<RldDailyInventoryEntry> {
      const entry = entries.get(key) ?? read(key).then(readEntry);
      entries.set(key, entry);
      return entry;
    },
    /** Stores the value as it is now, after the key's earlier writes. */
    async write(key: string, value: RldDailyInventoryEntry | string): Promise<void> {
      if (typeof value === 'string') {
        if (pointers.get(key) === value) return;
        pointers.set(key, value);
      }
      const text = JSON.stringify(value);
      const inTurn = writeChains.get(key) ?? createWriteChain();
      writeChains.set(key, inTurn);
      await inTurn(() => device.storage.setItem(key, text)).catch(() => pointers.delete(key));
    },
    forget(): void {
      entries.clear();
      writeChains.clear();
      pointers.clear();
    },
  };
}
