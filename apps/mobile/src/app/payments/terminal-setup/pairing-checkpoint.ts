import { businessEntryKey } from '@brivel/core';
import { asRecord, parseIsoTime, parseJson, textOf, trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';

/** A store's last pairing code, kept so that it can be checked after a walk to the terminal and back. */
export interface SquarePairingCheckpoint {
  readonly deviceCodeId: string;
  readonly deviceCode: string;
  readonly pairBy: string | null;
  /** "paired" for a terminal whose id the service didn't name. */
  readonly pairedDeviceId: string | null;
  readonly pairingStatus: string;
}

export const pairingCheckpointKey = (storeId: number) => `brivel_terminal_pairing_${storeId}` as const;

export function squarePairingDeadline(pairBy: string | null | undefined): number | null {
  const deadline = parseIsoTime(trimmedText(pairBy));
  return deadline > 0 ? deadline : null;
}

export async function savePairingCheckpoint(storeId: number, checkpoint: SquarePairingCheckpoint): Promise<void> {
  await device.storage.setItem(await businessEntryKey(pairingCheckpointKey(storeId)), JSON.stringify(checkpoint));
}

const isTextOrAbsent = (value: unknown) => value == null || typeof value === 'string';

/** A damaged one is removed. */
export async function loadPairingCheckpoint(storeId: number): Promise<SquarePairingCheckpoint | null> {
  const key = await businessEntryKey(pairingCheckpointKey(storeId));
  const text = await device.storage.getItem(key);
  if (!text) return null;
  const parsed = parseJson(text);
  const stored = asRecord(parsed);
  if (parsed == null || ![stored.deviceCodeId, stored.deviceCode, stored.pairBy].every(isTextOrAbsent)) {
    await device.storage.removeItem(key);
    return null;
  }
  if (!trimmedText(stored.deviceCodeId) || !trimmedText(stored.deviceCode)) return null;

  const pairBy = textOf(stored.pairBy) || null;
  const pairedDeviceId = textOf(stored.pairedDeviceId) || null;
  const deadline = squarePairingDeadline(pairBy);
  const hasExpired = deadline !== null && deadline <= device.clock.now() && !pairedDeviceId;
  return {
    deviceCodeId: textOf(stored.deviceCodeId),
    deviceCode: textOf(stored.deviceCode),
    pairBy,
    pairedDeviceId,
    pairingStatus: hasExpired ? 'EXPIRED' : textOf(stored.pairingStatus) || 'UNPAIRED',
  };
}
