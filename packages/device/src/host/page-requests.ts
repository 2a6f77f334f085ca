import { networkFailure } from '../unknown';
import { bytes, newHandle, requestHead, type Handlers } from './arguments';
import type { Cookies } from './cookies';

interface OpenRequest {
  readonly control: AbortController;
  body?: ReadableStreamDefaultReader<Uint8Array<ArrayBuffer>>;
}

/** The HTTP requests that one page has under way. */
export function createPageRequests(cookies: Cookies) {
  const requests = new Map<unknown, OpenRequest>();

  function abort(handle: unknown): void {
    requests.get(handle)?.control.abort();
    requests.delete(handle);
  }

  const failing = (handle: unknown) => (error: unknown) => {
    abort(handle);
    throw networkFailure(error);
  };

  const handlers: Handlers<'http'> = {
    async 'http.send'(given, head, upload) {
      const handle = newHandle(given, requests);
      const { url, withCookies, ...init } = requestHead(head);
      // A Blob, because Node can send that again after a redirect.
      const body = upload === null ? null : new Blob([bytes(upload).slice()]);
      const request: OpenRequest = { control: new AbortController() };
      requests.set(handle, request);

      const send = withCookies ? cookies.fetch : fetch;
      const reply = await send(url, { ...init, body, signal: request.control.signal }).catch(failing(handle));
      if (reply.body) request.body = reply.body.getReader();
      else requests.delete(handle);
      return {
        url: reply.url,
        status: reply.status,
        statusText: reply.statusText,
        headers: [...reply.headers],
        redirected: reply.redirected,
        hasBody: reply.body !== null,
      };
    },
    async 'http.read'(handle) {
      const body = requests.get(handle)?.body;
      if (!body) throw networkFailure('the request is over');
      const { done, value } = await body.read().catch(failing(handle));
      if (done) requests.delete(handle);
      return value ?? null;
    },
    'http.abort': abort,
    'http.clearCookies': cookies.clear,
  };

  return { handlers, release: () => Array.from(requests.keys()).forEach(abort) };
}
