type Turn<Value> = (value: Value) => Value;

/** Forms of the same thing, of which a device has one at most. */
export type Choice<Value> = Readonly<Record<string, Turn<Value>>>;

/** `value` as a device with these forms says it. */
export function inForms<Value>(value: Value, choices: readonly Choice<Value>[], names: readonly string[]): Value {
  const forms = choices.flatMap((choice) => Object.entries(choice)).filter(([name]) => names.includes(name));
  return forms.reduce((said, [, turn]) => turn(said), value);
}
