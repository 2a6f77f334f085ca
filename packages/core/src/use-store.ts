import { useSyncExternalStore } from 'react';
import type { ReadableStore } from './store';

/** Renders again when the selected value changes. `select` must not build a new object at each call. */
export function useStore<State, Selected>(store: ReadableStore<State>, select: (state: State) => Selected): Selected {
  return useSyncExternalStore(store.subscribe, () => select(store.getState()));
}
