import { fetch as nativeFetch } from 'expo/fetch';
import { abortableBody, untilAborted } from '../abortable';
import type { Fetch } from '../device.types';
import { networkFailure } from '../unknown';

type Body = ReadableStream<Uint8Array<ArrayBuffer>>;
type Head = Pick<Response, 'status' | 'statusText' | 'headers' | 'url' | 'redirected'>;

async function readAll(body: Body): Promise<Uint8Array<ArrayBuffer>> {
  const reader = body.getReader();
  const chunks: Uint8Array[] = [];
  for (let next = await reader.read(); !next.done; next = await reader.read()) chunks.push(next.value);

  const whole = new Uint8Array(chunks.reduce((length, chunk) => length + chunk.length, 0));
  let offset = 0;
  for (const chunk of chunks) {
    whole.set(chunk, offset);
    offset += chunk.length;
  }
  return whole;
}

/** React Native's Response can't be made from a stream, so its readers are replaced. */
function streamedResponse(head: Head, stream: Body): Response {
  let body = stream;
  const text = async () => new TextDecoder().decode(await readAll(body));
  const response = Object.assign(new Response(null, head), {
    url: head.url,
    redirected: head.redirected,
    arrayBuffer: async () => (await readAll(body)).buffer,
    text,
    json: async (): Promise<unknown> => JSON.parse(await text()),
    blob: () => Promise.reject(new Error('Android makes no Blob from bytes. Read the reply with arrayBuffer().')),
    clone() {
      const [kept, given] = body.tee();
      body = kept;
      return streamedResponse(head, given);
    },
  });
  return Object.defineProperties(response, { body: { get: () => body }, bodyUsed: { get: () => body.locked } });
}

function failAsNetwork(cause: unknown): never {
  throw networkFailure(cause);
}

/** Expo's fetch streams and keeps cookies, but knows no abort reasons and can't read a Request's body. */
export const androidFetch: Fetch = async (input, init = {}) => {
  const request = input instanceof Request ? input : undefined;
  const signal = init.signal ?? request?.signal ?? new AbortController().signal;
  const method = init.method ?? request?.method ?? 'GET';
  const given = init.body ?? (request && !/^(GET|HEAD)$/i.test(method) ? await request.arrayBuffer() : null);
  // In place of a missing body, Expo would send a zero byte.
  const body = given ?? (/^(POST|PUT|PATCH)$/i.test(method) ? new Uint8Array(0) : null);
  signal.throwIfAborted();

  const native = new AbortController();
  const abort = () => native.abort();
  const sending = nativeFetch(input instanceof Request ? input.url : input.toString(), {
    method,
    body,
    headers: init.headers ?? request?.headers,
    credentials: init.credentials ?? request?.credentials,
    redirect: init.redirect,
    signal: native.signal,
  });
  const reply = await untilAborted(signal, sending.catch(failAsNetwork), abort);

  const reader = reply.body?.getReader();
  const read = async () => (await reader?.read().catch(failAsNetwork))?.value ?? null;
  const { status, statusText, headers, url, redirected } = reply;
  return streamedResponse({ status, statusText, headers, url, redirected }, abortableBody(signal, { read, abort }));
};
