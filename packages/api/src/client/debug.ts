type DebugHook = (...details: unknown[]) => void;

// Silent on purpose: what passes here belongs to customers. They are the places for a breakpoint.
export const devLog: DebugHook = () => {};
/** No caller in the app. */
export const devWarn: DebugHook = () => {};
/** No caller in the app. */
export const devError: DebugHook = () => {};
