/*
 * Keeps one live state per business type in memory, seeded on first use. Callers share that
 * object, so their edits last until a reset.
 */
import type { DemoBusinessType } from '@brivel/core';
import { createLocalDemoState } from './seed/seed';
import type { LocalDemoState } from './state';

const states = new Map<DemoBusinessType, LocalDemoState>();

export function getLocalDemoState(businessType: DemoBusinessType): LocalDemoState {
  const state = states.get(businessType) ?? createLocalDemoState(businessType);
  states.set(businessType, state);
  return state;
}

/** Forgets one business, or both. The next use seeds it afresh. */
export function resetLocalDemoData(businessType?: DemoBusinessType): void {
  // A state fetched before the reset is detached: edits to it no longer reach later callers.
  if (businessType) states.delete(businessType);
  else states.clear();
}
