import { textOf } from '@brivel/core/values';

/** A name that the store typed, reduced to its ASCII letters and digits in lower case: "Table No." is "tableno". */
export function compactName(name: unknown): string {
  return textOf(name)
    .replace(/[^A-Za-z0-9]/g, '')
    .toLowerCase();
}
