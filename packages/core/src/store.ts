import { createListeners, type Stop } from '@brivel/device';

/** What readers see of a store. Listeners are called synchronously after every change. */
export interface ReadableStore<State> {
  readonly getState: () => State;
  readonly subscribe: (listener: (state: State, previous: State) => void) => Stop;
}

export interface Store<State> extends ReadableStore<State> {
  /** Replaces the state by a copy with these fields changed. */
  readonly setState: (change: Partial<State>) => void;
}

export function createStore<State extends object>(initial: State): Store<State> {
  let state = initial;
  const changes = createListeners<State>();
  return {
    getState: () => state,
    subscribe: (listener) => changes.subscribe((previous) => listener(state, previous)),
    setState(change) {
      const previous = state;
      state = { ...state, ...change };
      changes.emit(previous);
    },
  };
}
