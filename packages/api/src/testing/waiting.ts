/** Lets every promise that can go on do so. It needs the real clock. */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < 10; turn++) await new Promise((resolve) => setTimeout(resolve));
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
