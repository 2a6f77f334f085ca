import type { Events, Stop } from '../device.types';
import { BARCODE_SCAN_EVENT } from '../event-names';
import { raiseWhileHeard } from '../events';
import { createScanSplitter } from '../scanners/scan-splitter';

const takesText = (target: EventTarget | null) =>
  target instanceof HTMLElement &&
  (target.isContentEditable || target.matches('textarea, input:not([type=checkbox], [type=radio], [type=button])'));

/** With Alt, the digits of the number pad may go by other names, such as "Home". */
const digitWithAlt = ({ altKey, code }: KeyboardEvent) => (altKey ? /^Numpad(\d)$/.exec(code)?.[1] : undefined);

function watchKeys(onScan: (barcode: string) => void): Stop {
  const split = createScanSplitter(onScan);
  function onKey(event: KeyboardEvent): void {
    // A field with the cursor in it gets the scan as its text. Raised as well, a product would be added twice.
    if (takesText(event.target) || event.repeat || event.metaKey) return;
    const isScanners = split({
      key: digitWithAlt(event) ?? event.key,
      timeMs: event.timeStamp,
      isCtrl: event.ctrlKey && !event.altKey,
      isAlt: event.altKey,
    });
    if (!isScanners) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }
  window.addEventListener('keydown', onKey, true);
  return () => window.removeEventListener('keydown', onKey, true);
}

/** Raises the scans of a scanner that types like a keyboard. The keys are watched only while somebody listens. */
export const withScannerKeys = (events: Events): Events =>
  raiseWhileHeard(events, BARCODE_SCAN_EVENT, () => watchKeys((barcode) => events.emit(BARCODE_SCAN_EVENT, barcode)));
