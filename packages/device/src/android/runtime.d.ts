// What Android's runtime has beyond React Native's own declarations: Hermes, Expo's standard globals
// and ./polyfills.ts. What is missing here is missing there, and shared code must do without it.

declare const performance: { now(): number };
declare function queueMicrotask(task: () => void): void;
declare function structuredClone<Value>(value: Value): Value;
declare function atob(base64: string): string;
declare function btoa(binary: string): string;

declare function setTimeout(handler: (nothing: undefined) => void, timeout?: number): number;
declare function clearTimeout(handle: number | undefined): void;
declare function clearInterval(handle: number | undefined): void;

declare class TextEncoder {
  encode(text?: string): Uint8Array<ArrayBuffer>;
}

declare class TextDecoder {
  /** The only encoding that Android decodes. */
  constructor(encoding?: 'utf-8' | 'utf8', options?: { fatal?: boolean; ignoreBOM?: boolean });
  decode(bytes?: ArrayBuffer | ArrayBufferView, options?: { stream?: boolean }): string;
}

interface URL {
  readonly origin: string;
  protocol: string;
  username: string;
  password: string;
  host: string;
  hostname: string;
  port: string;
  pathname: string;
  search: string;
  hash: string;
}

interface URLSearchParams {
  readonly size: number;
  get(name: string): string | null;
  getAll(name: string): string[];
  has(name: string): boolean;
  set(name: string, value: string): void;
  delete(name: string): void;
  sort(): void;
  forEach(visit: (value: string, name: string) => void): void;
  entries(): IterableIterator<[string, string]>;
  keys(): IterableIterator<string>;
  values(): IterableIterator<string>;
}

interface AbortController {
  abort(reason?: unknown): void;
}

interface AbortSignal {
  readonly reason: unknown;
  throwIfAborted(): void;
}

type ReadableStreamReadResult<Chunk> = { done: false; value: Chunk } | { done: true; value: undefined };

interface ReadableStreamDefaultReader<Chunk> {
  read(): Promise<ReadableStreamReadResult<Chunk>>;
  cancel(reason?: unknown): Promise<void>;
  releaseLock(): void;
}

interface ReadableStreamDefaultController<Chunk> {
  enqueue(chunk: Chunk): void;
  close(): void;
  error(reason?: unknown): void;
}

declare class ReadableStream<Chunk = unknown> {
  constructor(
    source?: {
      start?(controller: ReadableStreamDefaultController<Chunk>): unknown;
      pull?(controller: ReadableStreamDefaultController<Chunk>): void | PromiseLike<void>;
      cancel?(reason: unknown): void | PromiseLike<void>;
    },
    strategy?: { highWaterMark?: number },
  );
  readonly locked: boolean;
  getReader(): ReadableStreamDefaultReader<Chunk>;
  cancel(reason?: unknown): Promise<void>;
  tee(): [ReadableStream<Chunk>, ReadableStream<Chunk>];
}

type BodyInit = BodyInit_;
type HeadersInit = HeadersInit_;
type RequestCredentials = RequestCredentials_;
type RequestRedirect = 'follow' | 'manual' | 'error';

interface RequestInit {
  redirect?: RequestRedirect;
}

interface Response {
  readonly body: ReadableStream<Uint8Array<ArrayBuffer>> | null;
}
