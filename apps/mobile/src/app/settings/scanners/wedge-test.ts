import { createStore } from '@brivel/core';
import { device } from '@brivel/device';
import { cleanScan } from './clean-scan';

interface WedgeTestState {
  readonly buffer: string;
  readonly lastScan: string;
  /** The keys that are coming in; null between scans. */
  readonly burst: { readonly startedAt: number; readonly elapsedMs: number; readonly events: number } | null;
}

const BETWEEN_SCANS = { buffer: '', burst: null };

export const wedgeTiming = ({ burst }: WedgeTestState): string =>
  burst ? `${burst.elapsedMs} ms / ${burst.events} events` : 'Waiting';

/** Shows what a scanner types, and how fast. */
export function createWedgeTest(now = () => device.clock.now()) {
  const { getState, subscribe, setState } = createStore<WedgeTestState>({ ...BETWEEN_SCANS, lastScan: '' });

  function type(text: string): void {
    if (/[\r\n]$/.test(text)) return setState({ ...BETWEEN_SCANS, lastScan: cleanScan(text) });
    const { startedAt, events } = (text.length > 1 && getState().burst) || { startedAt: now(), events: 0 };
    setState({ buffer: text, burst: { startedAt, elapsedMs: Math.max(1, now() - startedAt), events: events + 1 } });
  }

  function commit(): void {
    const { buffer, lastScan } = getState();
    setState({ ...BETWEEN_SCANS, lastScan: cleanScan(buffer) || lastScan });
  }

  return { getState, subscribe, type, commit, reset: () => setState({ ...BETWEEN_SCANS, lastScan: '' }) };
}
