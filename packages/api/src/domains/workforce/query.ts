import { formQuery, type QueryParameters } from '../../paths';

/** Unlike other areas, this one sends a null as the text "null", and keeps the "?" when no parameter is left. */
export function workforceQuery(base: string, parameters: QueryParameters): string {
  const spelledOut = Object.entries(parameters).map(
    ([name, value]) => [name, value === null ? 'null' : value] as const,
  );
  return `${base}?${formQuery(Object.fromEntries(spelledOut))}`;
}
