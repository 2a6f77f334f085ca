// Expo installs its standard globals as it loads; these build on them.
import 'expo';

const define = (target: object, name: string, value: unknown) =>
  Object.defineProperty(target, name, { value, configurable: true, writable: true });

/** React Native's signals carry no reason, and the API client tells a time-out from a cancellation by it. */
function addAbortReasons(): void {
  const probe = new AbortController();
  probe.abort('reason');
  if (probe.signal.reason === 'reason') return;

  const { abort } = AbortController.prototype;
  define(AbortController.prototype, 'abort', function (this: AbortController, reason?: unknown) {
    if (this.signal.aborted) return;
    const byDefault = () => Object.assign(new Error('The operation was aborted.'), { name: 'AbortError' });
    define(this.signal, 'reason', reason === undefined ? byDefault() : reason);
    abort.call(this);
  });
  define(AbortSignal.prototype, 'throwIfAborted', function (this: AbortSignal) {
    if (this.aborted) throw this.reason;
  });
}

/** A response made in the app, such as the demo's, has no readable body otherwise. */
function addResponseBody(): void {
  if (Reflect.has(Response.prototype, 'body')) return;
  Object.defineProperty(Response.prototype, 'body', {
    configurable: true,
    get(this: Response) {
      const pull = async (controller: ReadableStreamDefaultController<Uint8Array>) => {
        controller.enqueue(new Uint8Array(await this.arrayBuffer()));
        controller.close();
      };
      // Nothing is read ahead: looking at `body` must not use it up.
      const body = new ReadableStream({ pull }, { highWaterMark: 0 });
      define(this, 'body', body);
      return body;
    },
  });
}

function addResponseJson(): void {
  if (Reflect.has(Response, 'json')) return;
  define(Response, 'json', (value: unknown, init?: ResponseInit) => {
    const headers = new Headers(init?.headers);
    if (!headers.has('content-type')) headers.set('content-type', 'application/json');
    return new Response(JSON.stringify(value), { ...init, headers });
  });
}

addAbortReasons();
addResponseBody();
addResponseJson();
