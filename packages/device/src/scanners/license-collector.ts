import { systemClock } from '../clock';
import { createKeyReader, type KeyPress } from './key-reader';
import { LICENSE_GAP_MS, LICENSE_HEADER } from './license-text';
import { MAX_GAP_MS } from './scan-splitter';
import type { HidLicenseScanEvent } from './scanners.types';

const MAX_LENGTH = 8192;

/** Puts a licence together from its keys. It holds line ends of its own, so only a silence ends it. */
export function createLicenseCollector(onScan: (scan: Omit<HidLicenseScanEvent, 'epoch'>) => void) {
  const read = createKeyReader();
  let text = '';
  let first = { pressedAt: 0, heardAt: 0 };
  let last = first;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function cancel(): void {
    clearTimeout(timer);
    text = '';
  }

  function finish(): void {
    const barcode = text;
    cancel();
    if (barcode.length > MAX_LENGTH || !LICENSE_HEADER.test(barcode)) return;
    onScan({
      barcode,
      inputDurationMs: last.pressedAt - first.pressedAt,
      eventDurationMs: Math.round(last.heardAt - first.heardAt),
      quietMs: Math.round(systemClock.monotonic() - last.heardAt),
    });
  }

  function feed(press: KeyPress): void {
    const now = { pressedAt: press.timeMs, heardAt: systemClock.monotonic() };
    // Until the header is in, the keys may be a person's, typing an e-mail address.
    const mayRest = text.includes('\n') || LICENSE_HEADER.test(text);
    if (now.pressedAt - last.pressedAt > (mayRest ? LICENSE_GAP_MS : MAX_GAP_MS)) finish();
    last = now;

    const character = read(press);
    if (text === '' && character !== '@') return;
    if (text === '') first = now;
    if (text.length <= MAX_LENGTH) text += character;
    clearTimeout(timer);
    timer = setTimeout(finish, LICENSE_GAP_MS);
  }

  return { feed, cancel };
}
