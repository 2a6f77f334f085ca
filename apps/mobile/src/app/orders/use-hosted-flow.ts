import { createStore, type ReadableStore } from '@brivel/core';
import { useLayoutEffect } from 'react';
import { useFlow, useFlowInstance } from '../common';

/** The flow of a sheet or panel of the order's screen. It asks for the screen's latest props whenever it acts. */
export function useHostedFlow<Props, State, Flow>(
  create: (host: () => Props) => Flow & ReadableStore<State>,
  props: Props,
): readonly [Flow, State] {
  const latest = useFlowInstance(() => createStore({ props }));
  useLayoutEffect(() => latest.setState({ props }), [latest, props]);
  return useFlow<State, Flow>(() => create(() => latest.getState().props));
}
