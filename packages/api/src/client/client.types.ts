import type { CacheDomain } from './cache-rules';
import type { RequestCoordinator } from './request-coordinator';

/** Who is asking: the identity that every request carries. */
export interface ApiSession {
  readonly tenantName?: string | null;
  readonly bearerToken?: string | null;
  /** Changes on every fresh sign-in, but not when the token is renewed. */
  readonly loginIdentity?: string | null;
  readonly cashierId?: number | string | null;
  readonly drawerId?: number | string | null;
  readonly stationId?: number | string | null;
  readonly appVersion?: string | null;
  readonly latestAppVersion?: string | null;
  readonly clientApp?: string | null;
  readonly clientPlatform?: string | null;
}

export type TimingCallback = (phase: string, milliseconds: number) => void;

export type HeaderRecord = Readonly<Record<string, string>>;

export interface ApiRequestInit extends RequestInit {
  onTiming?: TimingCallback;
  answerWithinMs?: number;
}

/** What the client needs from the place where it runs. Everything is read afresh for every call. */
export interface ApiPlatformAdapter {
  /** Ends in "/". */
  getBaseUrl(): string;
  getSession(): ApiSession | null | undefined;
  /** Told of a 401, with the session whose headers the refused request carried. */
  onUnauthorized?(session?: ApiSession | null): void;
  fetch(address: string, init?: ApiRequestInit): Promise<Response>;
  generateIdempotencyKey(): string;
}

export interface ApiRequestOptions {
  /** Where a read's reply is kept, and so for how long. Without one it is not kept. */
  readonly domain?: CacheDomain;
  /** The read neither takes a kept reply nor joins a read in flight. Its own reply is still kept. */
  readonly skipCache?: boolean;
  /** With `skipCache` or a signal: it joins a read in flight all the same. Its signal then ends only its own wait. */
  readonly joinsRunning?: boolean;
  /** Nobody joins a read with a signal. */
  readonly signal?: AbortSignal;
  /** One of `WAIT_MS`, for the answer to begin. A caller with a signal decides for itself. */
  readonly answerWithinMs?: number;
  /** Ends the wait when the signal aborts, even where the platform ignores the signal. */
  readonly enforceAbort?: boolean;
  readonly onTiming?: TimingCallback;
  /** Reads that differ in these are kept apart. */
  readonly extraHeaders?: HeaderRecord;
  /** For a sign-in at a device where somebody else may still be signed in: the request carries nobody's token or ids. */
  readonly asNobody?: boolean;
  /** Decides which kept replies a successful write drops. A write without a name drops them all. */
  readonly mutationName?: string;
  /**
   * The paths of all reads that a write changes, in place of a name. For what the register sends by itself and often:
   * everything else stays kept, and a read on its way can still be joined.
   */
  readonly changesOnly?: readonly string[];
  /** A fresh one is made when this is empty. */
  readonly idempotencyKey?: string | null;
  readonly skipIdempotencyKey?: boolean;
  readonly disableRetries?: boolean;
  /**
   * Asked before each further send, which may come minutes after the first one. Without a yes the failure stands. A
   * success after a further send may speak of what the first one has done.
   */
  readonly mayRetry?: () => Promise<boolean>;
}

/** Downloads and streams are sent once and never kept, so only these options mean anything to them. */
export type ApiTransferOptions = Pick<ApiRequestOptions, 'extraHeaders' | 'signal'>;

export interface ParsedResponse<Data = unknown> {
  readonly data: Data;
  /** By lower-cased name. Empty when the reply came from the cache. */
  readonly headers: HeaderRecord;
}

/** Paths are relative to the base address. Replies may be shared between callers: never change one. */
export interface ApiClient {
  get(path: string, options?: ApiRequestOptions): Promise<unknown>;
  getWithHeaders(path: string, options?: ApiRequestOptions): Promise<ParsedResponse>;
  /** An undefined body sends none; null sends "null". */
  post(path: string, body?: unknown, options?: ApiRequestOptions): Promise<unknown>;
  put(path: string, body?: unknown, options?: ApiRequestOptions): Promise<unknown>;
  patch(path: string, body?: unknown, options?: ApiRequestOptions): Promise<unknown>;
  delete(path: string, options?: ApiRequestOptions): Promise<unknown>;
  request(method: string, path: string, options?: ApiRequestOptions, body?: unknown): Promise<unknown>;
  /** A file's bytes. Not a `Blob`: Android can't make one from a reply. */
  getBlob(path: string, options?: ApiTransferOptions): Promise<Uint8Array>;
  /** The open response, for the caller to read as a stream. */
  postStream(path: string, body?: unknown, options?: ApiTransferOptions): Promise<Response>;
  /** Drops the kept reply of one path, or all of them. */
  invalidateCache(path?: string): void;
  /** Notes who is signed in. The check that it gives throws once that is someone else. */
  guardSignIn(): () => void;
  getCoordinator(): RequestCoordinator;
}
