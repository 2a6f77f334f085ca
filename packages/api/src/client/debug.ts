type DebugHook = (...details: unknown[]) => void;

// Silent on purpose: what passes here belongs to customers. They are the places for a breakpoint.
export const devLog: DebugHook = () => {};
export const devWarn: DebugHook = () => {};
export const devError: DebugHook = () => {};
