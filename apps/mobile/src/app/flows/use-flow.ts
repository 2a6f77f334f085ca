import { useStore, type ReadableStore } from '@brivel/core';
import { useState } from 'react';

/** One flow for the life of the screen, and its present state. */
export function useFlow<State, Flow>(create: () => Flow & ReadableStore<State>): readonly [Flow, State] {
  const [flow] = useState(create);
  const state = useStore<State, State>(flow, (whole) => whole);
  return [flow, state];
}
