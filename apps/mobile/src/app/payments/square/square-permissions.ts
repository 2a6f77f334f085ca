import { device, type PermissionName } from '@brivel/device';

export interface SquarePermissionResult {
  readonly granted: boolean;
  /** The system will not ask again: only its settings help. */
  readonly blocked: boolean;
  readonly missing: readonly PermissionName[];
}

/** A magstripe reader speaks through the headphone jack. */
export function squarePermissionsForPlatform(includeMagstripe: boolean): PermissionName[] {
  const always: PermissionName[] = ['location', 'bluetoothConnect', 'bluetoothScan'];
  return includeMagstripe ? [...always, 'microphone'] : always;
}

export async function requestSquarePaymentPermissions({
  includeMagstripe = false,
} = {}): Promise<SquarePermissionResult> {
  const missing: PermissionName[] = [];
  let blocked = false;
  // In turn: the system shows one question at a time.
  for (const name of squarePermissionsForPlatform(includeMagstripe)) {
    const answer = (await device.permissions.check(name)) ? 'granted' : await device.permissions.request(name);
    if (answer !== 'granted') missing.push(name);
    blocked ||= answer === 'never_ask_again';
  }
  return { granted: missing.length === 0, blocked, missing };
}
