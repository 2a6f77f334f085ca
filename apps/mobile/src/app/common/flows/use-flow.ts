import { useStore, type ReadableStore } from '@brivel/core';
import { useFlowInstance } from './use-flow-instance';

/** One flow for the life of a form, and its whole state. Every change draws the whole form again. */
export function useFlow<State, Flow>(create: () => Flow & ReadableStore<State>): readonly [Flow, State] {
  const flow = useFlowInstance(create);
  const state = useStore<State, State>(flow, (whole) => whole);
  return [flow, state];
}
