import { trimmedText } from '@brivel/core/values';
import type { HardwarePlatform } from './setup-plans';

export const SCANNER_SETUP_COMPLETED_KEY = 'brivel_scanner_setup_completed_v1';

/** "1" under this key says that the guided setup was finished for the store on this device. */
export function scannerSetupCompletedKey(storeId: number | string | null | undefined, platform: HardwarePlatform) {
  return `${SCANNER_SETUP_COMPLETED_KEY}:${trimmedText(storeId) || 'unassigned'}:${platform}` as const;
}

export interface ScannerSetupFacts {
  readonly completedGuide?: boolean;
  readonly savedNetworkScanner?: boolean;
  readonly activeNetworkScanner?: boolean;
  readonly availableHidDevice?: boolean;
}

export function isScannerSetupComplete(facts: ScannerSetupFacts): boolean {
  return Boolean(
    facts.completedGuide || facts.savedNetworkScanner || facts.activeNetworkScanner || facts.availableHidDevice,
  );
}
