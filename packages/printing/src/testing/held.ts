/** A promise that the test settles by hand. */
export function held<Value = void>() {
  let release: (value: Value) => void = () => {};
  const promise = new Promise<Value>((resolve) => (release = resolve));
  return { promise, release };
}
