import type { ReadableStore } from '@brivel/core';
import type { Stop } from '@brivel/device';
import { useEffect } from 'react';
import { useFlow } from './use-flow';

interface RunningFlow<State> extends ReadableStore<State> {
  /** Begins the flow's reads and subscriptions. */
  readonly start: () => Stop;
}

/** A flow that runs by itself for as long as its view is shown. */
export function useRunningFlow<State, Flow>(create: () => Flow & RunningFlow<State>): readonly [Flow, State] {
  const [flow, state] = useFlow<State, Flow & RunningFlow<State>>(create);
  useEffect(() => flow.start(), [flow]);
  return [flow, state];
}
