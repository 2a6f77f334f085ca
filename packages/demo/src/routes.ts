import { asRecord, type UnknownRecord } from '@brivel/core/values';
import type { LocalDemoState } from './commerce/state/state.types';

export interface RouteRequest {
  /** Without its query. */
  readonly path: string;
  readonly method: string;
  readonly query: URLSearchParams;
  /** Empty when what was sent is no JSON object. */
  readonly body: UnknownRecord;
  /** The body as it came, for the routes that take a list or repeat it. */
  readonly sent: unknown;
  readonly state: LocalDemoState;
}

/** Gets the text of each placeholder and bracket of its pattern, in order. */
type RouteAnswer<Request> = (request: Request, ...parts: string[]) => unknown;

/** A backend that works out more about a request before it routes it names its own `Request`. */
export interface Route<Request = RouteRequest> {
  readonly methods: readonly string[] | null;
  readonly pattern: RegExp;
  readonly answer: RouteAnswer<Request>;
}

const PLACEHOLDERS: Readonly<Record<string, string>> = {
  '{n}': '(\\d+)',
  '{amount}': '([\\d.]+)',
  '{text}': '([^/]+)',
  '*': '(.*)',
};

/**
 * `methods` is "ANY", or one or more separated by blanks. `pattern` covers the whole path: {n} is a run of digits,
 * {amount} of digits and points, {text} one segment, * anything, (a|b) a choice and (a)? an optional part.
 */
export function route<Request = RouteRequest>(
  methods: string,
  pattern: string,
  answer: RouteAnswer<Request>,
): Route<Request> {
  const source = pattern.replace(/\{\w+\}|\*/g, (placeholder) => PLACEHOLDERS[placeholder] ?? placeholder);
  return { methods: methods === 'ANY' ? null : methods.split(' '), pattern: new RegExp(`^${source}$`, 's'), answer };
}

/** Reads the arguments of a backend. Escapes in the path stay as they were sent. */
export function routeRequest(address: string, method: string, sent: unknown, state: LocalDemoState): RouteRequest {
  const [, path = '', query = ''] = /^\/?([^?#]*)(?:\?([^#]*))?/.exec(address) ?? [];
  return { path, method, query: new URLSearchParams(query), body: asRecord(sent), sent, state };
}

export function withoutFinalSlash(path: string): string {
  return path.replace(/\/$/, '');
}

/** The answer of the first route that matches; undefined when none does. */
export function answerByRoutes<Request extends Pick<RouteRequest, 'path' | 'method'>>(
  routes: readonly Route<Request>[],
  request: Request,
): unknown {
  for (const { methods, pattern, answer } of routes) {
    if (methods && !methods.includes(request.method)) continue;
    const match = pattern.exec(request.path);
    if (match) return answer(request, ...match.slice(1).map((part) => part ?? ''));
  }
  return undefined;
}

export const emptyList = (): never[] => [];

/** For a route that stores a record and answers with it. */
export function append<Row>(rows: Row[], row: Row): Row {
  rows.push(row);
  return row;
}
