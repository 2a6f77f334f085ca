import { parseJson } from '@brivel/core/values';
import {
  type ApiClient,
  type ApiPlatformAdapter,
  type ApiRequestInit,
  type ApiRequestOptions,
  type ApiSession,
  createApiClient,
  RequestCoordinator,
} from '../client';

export const TEST_BASE_URL = 'https://service.test/app/v2/';

export interface SentRequest {
  readonly method: string;
  /** Relative to the base address, with its query. */
  readonly path: string;
  readonly headers: Readonly<Record<string, string>>;
  /** The parsed JSON; undefined when no body was sent. */
  readonly body: unknown;
  readonly signal: AbortSignal | null | undefined;
}

export interface RecordedCall {
  readonly method: string;
  readonly path: string;
  readonly body: unknown;
  readonly options: ApiRequestOptions | undefined;
}

/** A `Response` is sent as it is, an `Error` fails the send, any other value is the reply's `data`. */
type Answer = object | string | number | boolean | null | undefined;

/** By "VERB path?query". A function may answer late, or differently each time. */
export type Script = Record<string, Answer | ((request: SentRequest) => unknown)>;

/** A refusal with the service's usual body. */
export function failure(status: number, message?: string): Response {
  return new Response(message === undefined ? null : JSON.stringify({ message }), { status });
}

/** One answer for each request; the last one repeats. */
export function inTurn(...answers: Answer[]): () => Answer {
  return () => (answers.length > 1 ? answers.shift() : answers[0]);
}

/** Stands in for the network. What the script doesn't name is answered with no content. */
export function scriptedFetch(script: Script = {}, baseUrl = TEST_BASE_URL) {
  const requests: SentRequest[] = [];

  async function fetch(address: string | URL | Request, init: ApiRequestInit = {}): Promise<Response> {
    const url = address instanceof Request ? address.url : String(address);
    const request: SentRequest = {
      method: init.method ?? 'GET',
      path: url.startsWith(baseUrl) ? url.slice(baseUrl.length) : url,
      headers: Object.fromEntries(new Headers(init.headers)),
      body: typeof init.body === 'string' ? parseJson(init.body) : undefined,
      signal: init.signal,
    };
    requests.push(request);

    const entry = script[`${request.method} ${request.path}`];
    const answer: unknown = typeof entry === 'function' ? await entry(request) : entry;
    if (answer instanceof Error) throw answer;
    if (answer instanceof Response) return answer.clone();
    return answer === undefined ? new Response(null, { status: 204 }) : Response.json({ data: answer });
  }

  return { fetch, script, requests, sent: () => requests.map(({ method, path }) => `${method} ${path}`) };
}

function recording(client: ApiClient, calls: RecordedCall[]): ApiClient {
  const read =
    <Reply>(method: string, send: (path: string, options?: ApiRequestOptions) => Reply) =>
    (path: string, options?: ApiRequestOptions) => {
      calls.push({ method, path, body: undefined, options });
      return send(path, options);
    };
  const write =
    <Reply>(method: string, send: (path: string, body?: unknown, options?: ApiRequestOptions) => Reply) =>
    (path: string, body?: unknown, options?: ApiRequestOptions) => {
      calls.push({ method, path, body, options });
      return send(path, body, options);
    };

  return {
    ...client,
    get: read('GET', client.get),
    getWithHeaders: read('GET', client.getWithHeaders),
    getBlob: read('GET', client.getBlob),
    delete: read('DELETE', client.delete),
    post: write('POST', client.post),
    postStream: write('POST', client.postStream),
    put: write('PUT', client.put),
    patch: write('PATCH', client.patch),
    request(method, path, options, body) {
      calls.push({ method, path, body, options });
      return client.request(method, path, options, body);
    },
  };
}

/** The real client, with a cache of its own and no retries, in front of a scripted service. */
export function scriptedService(script: Script = {}, session: ApiSession = { tenantName: 'cafe', bearerToken: 'k' }) {
  const network = scriptedFetch(script);
  const calls: RecordedCall[] = [];
  let keys = 0;
  const adapter: ApiPlatformAdapter = {
    getBaseUrl: () => TEST_BASE_URL,
    getSession: () => session,
    fetch: network.fetch,
    generateIdempotencyKey: () => `generated-${(keys += 1)}`,
  };
  const client = recording(createApiClient({ adapter, coordinator: new RequestCoordinator() }), calls);
  return { ...network, adapter, client, calls };
}
