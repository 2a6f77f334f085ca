import { device, mayBecomeLicense } from '@brivel/device';
import { appendedInputText, createWedgeState, feedKey, flushIfAamva, type WedgeStep } from '@brivel/peripherals';

/** A licence has line breaks of its own, so only silence ends it. */
const END_OF_LICENSE_MS = 400;

/** Makes scans of what a scanner types into a hidden field. The field must be emptied with each scan. */
export function createWedgeReader(onScan: (text: string) => void) {
  let state = createWedgeState();
  let fieldText = '';
  let silence: ReturnType<typeof setTimeout> | undefined;

  function stopWaiting(): void {
    clearTimeout(silence);
    silence = undefined;
  }

  function reset(): void {
    stopWaiting();
    state = createWedgeState();
    fieldText = '';
  }

  function completes(step: WedgeStep): boolean {
    state = step.state;
    if (step.completed === undefined) return false;
    reset();
    onScan(step.completed);
    return true;
  }

  // A field hands its text over in bursts, whose timing says nothing about the keys'.
  const feed = (key: string) =>
    feedKey(state, { key, timeMs: state.lastKeyAt > 0 ? state.lastKeyAt + 1 : device.clock.now() });

  function awaitSilence(): void {
    stopWaiting();
    silence = setTimeout(() => {
      silence = undefined;
      // What only began like a licence is a barcode after all.
      if (!completes(flushIfAamva(state)) && state.buffer.endsWith('\n')) completes(feed('Enter'));
    }, END_OF_LICENSE_MS);
  }

  /** `text` is all that the field holds. */
  function read(text: string): void {
    stopWaiting();
    const appended = appendedInputText(fieldText, text).replaceAll('\r\n', '\n');
    fieldText = text;
    if (!appended) return;
    for (const character of appended) {
      // Without its header, a licence's first line would pass for a whole barcode.
      const isEnter = /[\r\n]/.test(character) && !mayBecomeLicense(state.buffer);
      if (completes(feed(isEnter ? 'Enter' : character))) return;
    }
    awaitSilence();
  }

  /** For a key that is no text, such as Tab. Answers false for a person's, who moves on with it. */
  function readLineEnd(): boolean {
    if (!silence || !mayBecomeLicense(state.buffer)) return false;
    ({ state } = feed('\n'));
    awaitSilence();
    return true;
  }

  return { read, readLineEnd, reset };
}
