import { isRecord, recordsIn, type UnknownRecord } from '@brivel/core/values';
import type { Form } from './form';

export type Change = (record: UnknownRecord) => unknown;
type Turn = (value: unknown) => unknown;

const same: Turn = (value) => value;

/** The record itself, those of a list, or the products of a catalog. */
function rowsOf(data: unknown): UnknownRecord[] {
  if (!isRecord(data)) return recordsIn(data);
  return Array.isArray(data.products) ? recordsIn(data.products) : [data];
}

export const each =
  (change: Change): Form =>
  ({ data }) =>
    rowsOf(data).forEach(change);

function visit(value: unknown, change: Change): void {
  if (Array.isArray(value)) for (const item of value) visit(item, change);
  if (!isRecord(value)) return;
  for (const member of Object.values(value)) visit(member, change);
  change(value);
}

/** Every record, however deep, the inner ones first. */
export const throughout =
  (change: Change): Form =>
  ({ data }) =>
    visit(data, change);

export const all =
  (...changes: readonly Change[]): Change =>
  (record) =>
    changes.forEach((change) => change(record));

export const without =
  (...names: readonly string[]): Change =>
  (record) =>
    names.forEach((name) => delete record[name]);

export const only =
  (...names: readonly string[]): Change =>
  (record) =>
    Object.keys(record).forEach((name) => names.includes(name) || delete record[name]);

/** Members that say something. */
export const turned =
  (names: readonly string[], turn: Turn): Change =>
  (record) => {
    for (const name of names) if (record[name] != null) record[name] = turn(record[name]);
  };

/** In one member or the other: never in both. */
export const moved =
  (from: string, to: string, turn = same): Change =>
  (record) => {
    if (record[from] == null) return;
    const value = turn(record[from]);
    delete record[from];
    record[to] = value;
  };

/** Left out where they say what holds without them. */
export const unsaid =
  (usual: UnknownRecord): Change =>
  (record) => {
    for (const [name, value] of Object.entries(usual)) if (record[name] === value) delete record[name];
  };

/** In the records that stand under such a member. */
export const inside =
  (names: readonly string[], change: Change): Change =>
  (record) => {
    for (const name of names) for (const inner of [record[name]].flat()) if (isRecord(inner)) change(inner);
  };

export const numberAsText: Turn = (value) => (typeof value === 'number' ? String(value) : value);
export const amountAsText: Turn = (value) => (typeof value === 'number' ? value.toFixed(2) : value);
export const inSeconds: Turn = (value) => (typeof value === 'number' ? Math.round(value / 1000) : value);
export const asIsoTime: Turn = (value) => (typeof value === 'number' ? new Date(value).toISOString() : value);

const isEmpty = (data: unknown) => data === null || (Array.isArray(data) && data.length === 0);

export const asNothing: Form = (reply) => (reply.status = 204);
export const asNull: Form = (reply) => (reply.data = null);
export const asEmptyBody: Form = (reply) => (reply.text = '');

export const whenEmpty =
  (form: Form): Form =>
  (reply) =>
    isEmpty(reply.data) && form(reply);

export const refuse =
  (status: number, message: string): Form =>
  (reply) =>
    void Object.assign(reply, { status, envelope: null, data: { message } });
