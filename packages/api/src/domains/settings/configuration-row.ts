import { isRecord, positiveIdOf, textOf, withoutAbsent } from '@brivel/core/values';

/** One parameter of the business's configuration. */
export interface ConfigurationRow {
  /** Absent until it has been stored. */
  readonly id?: number;
  readonly parameter: string;
  /** JSON text for the structured parameters. */
  readonly value: string;
  /** Absent when it holds for every store. */
  readonly storeId?: number;
}

/** Null for a parameter that was never stored. Members that aren't named here are kept, since a save sends them back. */
export function readConfigurationRow(reply: unknown): ConfigurationRow | null {
  if (!isRecord(reply)) return null;
  const { id, parameter, value, storeId } = reply;
  return withoutAbsent({
    ...reply,
    id: positiveIdOf(id) ?? undefined,
    parameter: textOf(parameter),
    value: isRecord(value) ? JSON.stringify(value) : textOf(value),
    storeId: positiveIdOf(storeId) ?? undefined,
  });
}
