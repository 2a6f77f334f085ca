/** Each modal is a window of its own, and Android knows which is on top. */
export function keepModalMarkTrue(_modal: unknown): (() => void) | undefined {
  return undefined;
}
