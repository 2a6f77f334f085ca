import { createExclusive } from '@brivel/core';
import { useState } from 'react';

/** For a sheet that does one thing at a time. A second press before the next draw is refused too. */
export function useBusyWork(): readonly [busy: boolean, run: (work: () => unknown) => Promise<void>] {
  const [turn] = useState(createExclusive);
  const [busy, setBusy] = useState(false);

  async function run(work: () => unknown): Promise<void> {
    const release = turn.take();
    if (!release) return;
    setBusy(true);
    try {
      await work();
    } finally {
      release();
      setBusy(false);
    }
  }

  return [busy, run];
}
