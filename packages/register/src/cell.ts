/** Always holds the latest value, also one that has not been published to the screen yet. */
export interface Cell<Value> {
  current: Value;
}
