import { isRecord, lowerCased, positiveIdOf, textOf, type UnknownRecord, withoutAbsent } from '@brivel/core/values';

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

/** The ways in which a tax setting has stated its rate. */
const VALUES = ['value', 'taxValue', 'rate'];

/** Without a single member that says something. */
const isEmpty = (record: UnknownRecord): boolean => Object.values(record).every((value) => value == null);

/**
 * The answer to a read of one parameter; null when it was never stored. Anything else fails: taken for "never stored",
 * another record would print the default, and soon be saved over the real setting.
 */
export function configurationReply(reply: unknown, asked: string): UnknownRecord | null {
  if (!reply) return null;
  if (isRecord(reply)) {
    if (isEmpty(reply)) return null;
    const { parameter } = reply;
    const isAsked =
      parameter == null ? VALUES.some((name) => name in reply) : lowerCased(parameter) === lowerCased(asked);
    if (isAsked) return reply;
  }
  throw new Error('The saved settings could not be read. Try again.');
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
