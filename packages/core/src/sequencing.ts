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
