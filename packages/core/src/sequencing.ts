import { createTurns, type InTurn } from '@brivel/device';

/** Runs each step after the one before it has settled. A failed step fails its own caller only. */
export type WriteChain = InTurn;
export const createWriteChain: () => WriteChain = createTurns;

/** Fails with the first failure, but only once all the work has ended, so that nothing of it overtakes what follows. */
export async function finishAll(work: readonly Promise<unknown>[]): Promise<void> {
  for (const outcome of await Promise.allSettled(work)) {
    if (outcome.status === 'rejected') throw outcome.reason;
  }
}

export function pause(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}

const READ_AGAIN_AFTER_MS = [100, 500];

/**
 * For what a start needs of the device's storage, which may be busy for a moment. The caller must keep a read that fails
 * in the end apart from one that finds nothing, and change nothing stored on the strength of it.
 */
export async function readPatiently<Value>(read: () => Promise<Value>): Promise<Value> {
  for (const waitMs of READ_AGAIN_AFTER_MS) {
    try {
      return await read();
    } catch {
      await pause(waitMs);
    }
  }
  return read();
}

/** For work of which only the newest run counts, such as a search or a reload. */
export interface Latest {
  /** Overtakes every earlier run. Ask the answer after each wait whether this run is still the newest. */
  readonly begin: () => () => boolean;
  /** Follows the present run without overtaking it. */
  readonly hold: () => () => boolean;
  /** Overtakes every run without starting one. */
  readonly cancel: () => void;
}

export function createLatest(): Latest {
  let newest = 0;
  const hold = () => {
    const run = newest;
    return () => run === newest;
  };
  const cancel = () => {
    newest++;
  };
  return {
    begin() {
      cancel();
      return hold();
    },
    hold,
    cancel,
  };
}

/** A busy flag that only its taker clears, so that a refused second press can't free the first one's work. */
export interface Exclusive {
  /** The way to clear the flag, or null while someone else has it. Clearing twice does no harm. */
  readonly take: () => (() => void) | null;
  readonly isTaken: () => boolean;
}

export function createExclusive(): Exclusive {
  let taker: symbol | null = null;
  return {
    take() {
      if (taker) return null;
      const mine = (taker = Symbol());
      return () => {
        if (taker === mine) taker = null;
      };
    },
    isTaken: () => taker !== null,
  };
}
