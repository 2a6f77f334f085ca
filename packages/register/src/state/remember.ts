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

function haveSameFields(one: object, other: object): boolean {
  return areSame(Object.keys(one), Object.keys(other)) && areSame(Object.values(one), Object.values(other));
}

/** Gives the last record again when the new one has the very same values. */
export function keepEqual<Fields extends object>(): (fields: Fields) => Fields {
  let last: Fields | null = null;
  return (fields) => {
    if (!last || !haveSameFields(last, fields)) last = fields;
    return last;
  };
}

/**
 * Gives the maker of a list whose rows, and the list itself, stay identical until they change. A row is built again
 * only when its source, or what `detailOf` says about it, is another.
 */
export function keepRows<Source, Row extends object, Detail = undefined>(
  keyOf: (source: Source) => string | number,
  build: (source: Source, detail: Detail | undefined) => Row,
): (sources: readonly Source[], detailOf?: (source: Source) => Detail) => readonly Row[] {
  let kept = new Map<string | number, { source: Source; detail: Detail | undefined; row: Row }>();
  let list: readonly Row[] = [];

  return (sources, detailOf) => {
    const earlier = kept;
    kept = new Map();
    const rows = sources.map((source) => {
      const key = keyOf(source);
      const detail = detailOf?.(source);
      let entry = earlier.get(key);
      if (!entry || entry.source !== source || entry.detail !== detail) {
        const row = build(source, detail);
        entry = { source, detail, row: entry && haveSameFields(entry.row, row) ? entry.row : row };
      }
      kept.set(key, entry);
      return entry.row;
    });
    if (!areSame(rows, list)) list = rows;
    return list;
  };
}
