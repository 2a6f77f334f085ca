import type { SqlResult, SqlValue, TcpTarget } from '../device.types';

/** A page makes up its id when it loads, and keeps it when it has to connect again. */
export const channelAddress = (token: string, pageId: string): string => `/_device?token=${token}&page=${pageId}`;

/** The code with which the host closes the channel of a page that a newer one has replaced. */
export const REPLACED_CODE = 4000;
/** Where such a page goes. Leaving the app is the one way to end all its timers and queues. */
export const REPLACED_PATH = '/_replaced';

/** The page names each socket, request and transaction that it holds by a number of its own. */
export type Handle = number;

export interface HttpRequestHead {
  readonly url: string;
  readonly method: string;
  readonly headers: [string, string][];
  readonly redirect: 'follow' | 'manual' | 'error';
  readonly withCookies: boolean;
}

export interface HttpReplyHead {
  readonly url: string;
  readonly status: number;
  readonly statusText: string;
  readonly headers: [string, string][];
  readonly redirected: boolean;
  readonly hasBody: boolean;
}

/** Everything that a page may ask of the device host. Bytes are a whole result or one whole argument. */
export interface HostCalls {
  'storage.getItem'(key: string): string | null;
  'storage.setItem'(key: string, value: string): void;
  'storage.removeItem'(key: string): void;
  'storage.getAllKeys'(): string[];
  'storage.removeMany'(keys: readonly string[]): void;

  'secrets.getItem'(key: string): string | null;
  'secrets.setItem'(key: string, value: string): void;
  'secrets.removeItem'(key: string): void;
  'secrets.saveOfflinePin'(key: string, pin: string): void;
  'secrets.verifyOfflinePin'(key: string, pin: string): boolean;

  'sqlite.open'(name: string): void;
  'sqlite.execute'(name: string, sql: string, params: readonly SqlValue[]): SqlResult;
  'sqlite.close'(name: string): void;
  /** Answers when it is this transaction's turn. */
  'sqlite.begin'(transaction: Handle, name: string): void;
  'sqlite.executeIn'(transaction: Handle, sql: string, params: readonly SqlValue[]): SqlResult;
  'sqlite.commit'(transaction: Handle): void;
  'sqlite.rollback'(transaction: Handle): void;

  /** The socket's events follow under its handle. */
  'tcp.connect'(socket: Handle, target: TcpTarget): void;
  'tcp.write'(socket: Handle, bytes: Uint8Array): void;
  'tcp.end'(socket: Handle): void;
  'tcp.destroy'(socket: Handle): void;

  'http.send'(request: Handle, head: HttpRequestHead, body: Uint8Array | null): HttpReplyHead;
  /** The next chunk of the body, or null at its end. The page asks for each, so a slow reader slows the sender. */
  'http.read'(request: Handle): Uint8Array<ArrayBuffer> | null;
  'http.abort'(request: Handle): void;
  'http.clearCookies'(): void;

  'printCache.read'(key: string): string | null;
  'printCache.write'(key: string, text: string): void;

  /** One of `CounterCalls`; the result is its answer as JSON. */
  'cardReader.call'(name: string, params: object): string;
}

export type CallName = keyof HostCalls;

export interface Failure {
  readonly name: string;
  readonly message: string;
  readonly code?: string;
}

/**
 * A frame is a list of values. The page sends `[id, call, ...arguments]`; the host sends
 * `['result', id, value]`, `['failure', id, failure]` or `['event', handle, name, value]`.
 */
export type Frame = readonly unknown[];

/** What the host writes into the page that it serves, ahead of every other script. */
export interface PageGrant {
  readonly token: string;
  readonly osVersion: string;
  /** The host was told of a stand-in card reader. */
  readonly hasCardReader: boolean;
  readonly buildConfig: Readonly<Record<string, string>>;
}
