import { useState } from 'react';

/**
 * One flow for the life of the screen, without its state: no change of the flow draws the screen again. A large screen
 * hands the flow to its panels, and each takes its slice with `useStore(flow, select)`.
 */
export function useFlowInstance<Flow>(create: () => Flow): Flow {
  const [flow] = useState(create);
  return flow;
}
