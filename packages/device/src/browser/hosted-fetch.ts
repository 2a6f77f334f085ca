import { abortableBody, untilAborted } from '../abortable';
import type { HttpRequestHead } from '../channel/protocol';
import type { Fetch } from '../device.types';
import { letGo, type Channel } from './channel';

function headOf(request: Request, init: RequestInit | undefined): HttpRequestHead {
  const headers = new Headers(request.headers);
  // A page's Request drops headers such as Cookie and User-Agent, which the Android app may send.
  new Headers(init?.headers).forEach((value, name) => headers.set(name, value));
  return {
    url: request.url,
    method: request.method,
    headers: [...headers],
    redirect: request.redirect,
    withCookies: request.credentials !== 'omit',
  };
}

/** Sends requests through the device host, since a page may not call other origins. */
export function createHostedFetch({ call, newHandle }: Channel): Fetch {
  // A body that nobody reads or cancels would keep its connection in the host for the life of the page.
  const forgotten = new FinalizationRegistry<number>((handle) => letGo(call('http.abort', handle)));

  return async (input, init) => {
    const request = new Request(input, init);
    // The caller's own: the request's copy stops following it once the request has been collected.
    const signal = init?.signal ?? (input instanceof Request ? input.signal : request.signal);
    const upload = new Uint8Array(await request.arrayBuffer());
    signal.throwIfAborted();

    const handle = newHandle();
    const abort = () => letGo(call('http.abort', handle));
    const sending = call('http.send', handle, headOf(request, init), upload.length > 0 ? upload : null);
    const { url, redirected, hasBody, ...head } = await untilAborted(signal, sending, abort);

    // The exchange is watched, not the stream: a browser may collect that object while `text()` still reads from it.
    const exchange = { read: () => call('http.read', handle), abort };
    if (hasBody) forgotten.register(exchange, handle);
    const body = hasBody ? abortableBody(signal, exchange) : null;
    return Object.defineProperties(new Response(body, head), {
      url: { value: url },
      redirected: { value: redirected },
    });
  };
}
