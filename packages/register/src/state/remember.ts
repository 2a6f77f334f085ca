export function areSame(one: readonly unknown[], other: readonly unknown[]): boolean {
  return one.length === other.length && one.every((value, index) => Object.is(value, other[index]));
}

/** Gives the same answer until an argument is another, so that what didn't change stays identical. */
export function rememberLast<Inputs extends readonly unknown[], Answer>(
  compute: (...inputs: Inputs) => Answer,
): (...inputs: Inputs) => Answer {
  let last: { readonly inputs: Inputs; readonly answer: Answer } | null = null;
  return (...inputs) => {
    if (!last || !areSame(last.inputs, inputs)) last = { inputs, answer: compute(...inputs) };
    return last.answer;
  };
}
