import { vi } from 'vitest';

/** Lets every promise that can go on do so. A fake clock stays where it is. */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < 10; turn++) {
    await (vi.isFakeTimers() ? vi.advanceTimersByTimeAsync(0) : new Promise((resolve) => setTimeout(resolve)));
  }
}

/** A scripted answer that waits until the test releases it: give `reply` to the script. */
export function heldReply() {
  const waiting: ((answer: unknown) => void)[] = [];
  return {
    reply: () => new Promise((resolve) => waiting.push(resolve)),
    async release(answer?: unknown): Promise<void> {
      if (waiting.length === 0) throw new Error('Nothing has asked for the held reply.');
      for (const resolve of waiting.splice(0)) resolve(answer);
      await settle();
    },
  };
}
