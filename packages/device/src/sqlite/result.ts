import type { SqlResult, SqlValue } from '../device.types';
import { isRecord } from '../unknown';
import { returnsChangedRows } from './statement';

export const isSqlValue = (value: unknown): value is SqlValue =>
  value === null || typeof value === 'string' || typeof value === 'number';

const isRow = (row: unknown): row is Record<string, SqlValue> => isRecord(row) && Object.values(row).every(isSqlValue);

/** The result of a statement that has columns. */
export function resultWithRows(sql: string, rows: unknown[]): SqlResult {
  if (!rows.every(isRow)) throw new Error('Only text, numbers and null can be read from the database.');
  return { rows, rowsAffected: returnsChangedRows(sql) ? rows.length : 0 };
}
