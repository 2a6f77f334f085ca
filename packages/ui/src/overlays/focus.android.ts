// A modal is a window of its own, and the window below keeps its focus: there is nothing to return or to let go.
const nothingToUndo = (): (() => void) => () => undefined;

export const rememberFocus = (_view?: unknown) => nothingToUndo();
export const letFocusLeave = nothingToUndo;
export const takeLostFocus = (_view: unknown): void => undefined;
export const watchAutoFocus = () => ({ note: nothingToUndo(), restore: nothingToUndo() });
