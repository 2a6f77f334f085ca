import { device } from '@brivel/device';
import { appendedInputText, createWedgeState, feedKey, flushIfAamva, type WedgeStep } from '@brivel/peripherals';

/** A licence has line breaks of its own, so only silence ends it. */
const END_OF_LICENSE_MS = 400;

/** Makes scans of what a scanner types into a hidden field. The field must be emptied with each scan. */
export function createWedgeReader(onScan: (text: string) => void) {
  let state = createWedgeState();
  let fieldText = '';
  let silence: ReturnType<typeof setTimeout> | undefined;

  function reset(): void {
    clearTimeout(silence);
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

  /** `text` is all that the field holds. */
  function read(text: string): void {
    clearTimeout(silence);
    const appended = appendedInputText(fieldText, text).replaceAll('\r\n', '\n');
    fieldText = text;
    if (!appended) return;
    for (const character of appended) {
      const key = character === '\n' || character === '\r' ? 'Enter' : character;
      // A field hands its text over in bursts, whose timing says nothing about the keys'.
      const timeMs = state.lastKeyAt > 0 ? state.lastKeyAt + 1 : device.clock.now();
      if (completes(feedKey(state, { key, timeMs }))) return;
    }
    silence = setTimeout(() => completes(flushIfAamva(state)), END_OF_LICENSE_MS);
  }

  return { read, reset };
}
