import type { Stop } from '@brivel/device';
import { onTestFinished } from 'vitest';
import { settle } from './waiting';

/** Starts a flow as its view would; `leave` takes the view away. */
export async function shown<Flow extends { start(): Stop }>(flow: Flow): Promise<Flow & { leave: Stop }> {
  const leave = flow.start();
  onTestFinished(leave);
  await settle();
  return { ...flow, leave };
}
