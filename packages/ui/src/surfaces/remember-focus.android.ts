/** A modal is a window of its own, and the window below keeps its focus: there is nothing to return. */
export function rememberFocus(): () => void {
  return () => undefined;
}
