import { randomBase36 } from '@brivel/core';
import { device } from '@brivel/device';

export function generateId(prefix: 'offline' | 'cash-operation'): string {
  return [prefix, device.clock.now().toString(36), randomBase36(), randomBase36()].join('-');
}

// Work that the service hasn't numbered yet has a negative id, in three ranges that never meet: cash sales from -1,
// card sales from -1,000,000,001, and saved tickets at minus their time in milliseconds.
const CARD_IDS_FROM = -1_000_000_000;
const CARD_IDS_END = -2_000_000_000;

export const cashLocalId = (rowNumber: number): number => -rowNumber;
export const cardLocalId = (rowNumber: number): number => CARD_IDS_FROM - rowNumber;

export function isNativeOfflineCardId(id: number | null | undefined): boolean {
  return id != null && id <= CARD_IDS_FROM && id > CARD_IDS_END;
}
