import type { Events, Log } from '../../device.types';
import { BARCODE_SCAN_EVENT } from '../../event-names';
import { raiseWhileHeard } from '../../events';
import { createListeners } from '../../listeners';
import { createLicenseCollector } from '../../scanners/license-collector';
import { LICENSE_GAP_MS } from '../../scanners/license-text';
import { createScanSplitter, MAX_GAP_MS } from '../../scanners/scan-splitter';
import type { HidLicenseScanEvent, LicenseScanner } from '../../scanners/scanners.types';
import type { KeyCaptureModule, NativeKey } from './modules.types';

const KEY_NAMES: Readonly<Record<number, string>> = { 20: 'ArrowDown', 61: 'Tab', 66: 'Enter', 160: 'Enter' };
const NUMPAD_0 = 144;

function nameOf({ keyCode, characterCode }: NativeKey): string {
  // Scanners mean digits, whatever the state of Num Lock.
  if (keyCode >= NUMPAD_0 && keyCode <= NUMPAD_0 + 9) return String(keyCode - NUMPAD_0);
  return KEY_NAMES[keyCode] ?? (characterCode > 0 ? String.fromCharCode(characterCode) : 'Unidentified');
}

/** Finds barcodes and licences in the keys that the window passes on. Those are watched only while one is wanted. */
export function createScanners(native: KeyCaptureModule, deviceEvents: Events, log: Log) {
  const licenses = createListeners<HidLicenseScanEvent>();
  let split: ReturnType<typeof createScanSplitter> | null = null;
  let collector: ReturnType<typeof createLicenseCollector> | null = null;

  function follow(): void {
    native
      .watchKeys(split !== null, collector !== null, MAX_GAP_MS, LICENSE_GAP_MS)
      .catch((error: unknown) => log.warn('The scanner keys could not be watched.', error));
  }

  native.addListener('onKey', (event) => {
    const press = { key: nameOf(event), timeMs: event.timeMs, isCtrl: event.isCtrl, isAlt: event.isAlt };
    collector?.feed(press);
    // A field with the cursor in it gets the scan as its text. Raised as well, a product would be added twice.
    if (!event.isInField) split?.(press);
  });

  const events = raiseWhileHeard(deviceEvents, BARCODE_SCAN_EVENT, () => {
    split = createScanSplitter((barcode) => deviceEvents.emit(BARCODE_SCAN_EVENT, barcode));
    follow();
    return () => {
      split = null;
      follow();
    };
  });

  function configure(enabled: boolean, epoch: string): void {
    // A licence that is half read belongs to the earlier epoch.
    collector?.cancel();
    collector = enabled ? createLicenseCollector((scan) => licenses.emit({ ...scan, epoch })) : null;
    follow();
  }

  const licenseScanner: LicenseScanner = {
    configure,
    clear: () => configure(false, ''),
    subscribe: licenses.subscribe,
  };
  return { events, licenseScanner };
}
