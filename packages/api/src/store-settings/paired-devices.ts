import type { Id } from '../paths';

export const PAIRING_CODE_LENGTH = 6;

export function normalizePairingCode(text: string): string {
  return text
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, PAIRING_CODE_LENGTH);
}

/** Both times in milliseconds. */
export function relativeSeen(time: number | null | undefined, now = Date.now()): string {
  if (!time) return 'Never seen';
  const seconds = Math.max(0, Math.round((now - time) / 1000));
  if (seconds < 60) return `${seconds}s ago`;
  const minutes = Math.round(seconds / 60);
  return minutes < 60 ? `${minutes}m ago` : `${Math.round(minutes / 60)}h ago`;
}

export function stationName(
  stations: readonly { readonly id?: Id | null; readonly stationName?: string | null }[],
  stationId: Id | null | undefined,
): string {
  const station = stations.find(({ id }) => Number(id) === Number(stationId));
  return station?.stationName ?? (stationId ? `Station ${stationId}` : 'Station');
}
