/*
 * Values from the page arrive as `unknown`, and these checks return them with a proper type or
 * throw an error that says what was expected. The small checks are combined into those for lists,
 * targets and request heads, so handlers work with typed values.
 */
import type { CallName, HostCalls, HttpRequestHead } from '../channel/protocol';
import type { SqlValue, TcpTarget } from '../device.types';
import { isSqlValue } from '../sqlite/result';
import { isRecord } from '../unknown';

type Result<Name extends CallName> = ReturnType<HostCalls[Name]>;

/** The host's side of a group of calls. The arguments are whatever the page sent. */
export type Handlers<Group extends string> = {
  /**
   * For the group "tcp" this demands a handler for each call whose name starts with "tcp.".
   */
  [Name in Extract<CallName, `${Group}.${string}`>]: (...args: unknown[]) => Result<Name> | Promise<Result<Name>>;
};

/**
 * Returning `never` lets it stand as the other branch of a conditional without widening the type.
 */
function refuse(expected: string): never {
  throw new Error(`The device host expected ${expected}.`);
}

export const text = (value: unknown): string => (typeof value === 'string' ? value : refuse('a text'));
export const bytes = (value: unknown): Uint8Array => (value instanceof Uint8Array ? value : refuse('bytes'));

const number = (value: unknown): number => (typeof value === 'number' ? value : refuse('a number'));
const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : refuse('a list'));
const record = (value: unknown) => (isRecord(value) ? value : refuse('a record'));

export const texts = (value: unknown): string[] => list(value).map(text);

export const sqlValues = (value: unknown): SqlValue[] =>
  list(value).map((entry) => (isSqlValue(entry) ? entry : refuse('a text, a number or null')));

/**
 * The page picks the number. With 1 held, 1 is refused, since it would displace the entry in use;
 * 2 is returned, and the text "2" fails as no number.
 */
export function newHandle(value: unknown, held: ReadonlyMap<unknown, unknown>): number {
  return held.has(value) ? refuse('a handle that is not in use') : number(value);
}

export function tcpTarget(value: unknown): TcpTarget {
  const { host, port, timeoutMs } = record(value);
  return { host: text(host), port: number(port), timeoutMs: number(timeoutMs) };
}

/**
 * Address, method and headers must be right or the call fails. An unknown `redirect` becomes
 * "follow", and anything but true leaves the cookies out.
 */
export function requestHead(value: unknown): HttpRequestHead {
  const { url, method, headers, redirect, withCookies } = record(value);
  return {
    url: /^https?:/.test(text(url)) ? text(url) : refuse('an http or https address'),
    method: text(method),
    headers: list(headers)
      .map(list)
      .map(([name, content]) => [text(name), text(content)]),
    redirect: redirect === 'manual' || redirect === 'error' ? redirect : 'follow',
    withCookies: withCookies === true,
  };
}
