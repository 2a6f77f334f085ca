import { abortError } from '@brivel/api';
import { getLocalDemoSession, type DemoBusinessType, type LocalDemoSession } from '@brivel/core';
import { asRecord, errorText, parseJson, textOf, trimmedText } from '@brivel/core/values';
import type { Fetch } from '@brivel/device';

/**
 * One area of the demo business. `path` is what follows "/app/v2/", with its query. It answers at once and may change
 * the state in place. Undefined means "not mine" (null is an answer); it refuses by throwing a sentence for the user,
 * and the error's `code`, if it has one, goes along.
 */
export type DemoBackend<State> = (path: string, method: string, body: unknown, state: State) => unknown;

export type DemoRouterSession = Pick<LocalDemoSession, 'sessionId' | 'businessType'>;

/** A request whose answer depends on who stands at the register. */
export interface PersonalRequest {
  readonly demoPath: string;
  readonly method: string;
  readonly actingCashierId: string | null;
}

/** Refuses for lack of a right. */
export class DemoForbidden extends Error {}

export interface DemoRouterOptions<State> {
  /** Asked before the backends, which don't learn who asks. It answers and refuses as they do. */
  readonly answerPersonal?: (request: PersonalRequest, state: State) => unknown;
  /** Asked in this order until one answers. */
  readonly backends: readonly DemoBackend<State>[];
  readonly getState: (businessType: DemoBusinessType) => State;
  readonly resetState: (businessType: DemoBusinessType) => void;
  /** The installed local demo by default. A server that stands in for the service brings a session of its own. */
  readonly getSession?: () => DemoRouterSession | null;
}

interface DemoRequest extends PersonalRequest {
  readonly url: URL;
  readonly body: unknown;
  readonly idempotencyKey: string | null;
}

const API_ROOT = '/app/v2/';
const ABORTED = 'Request aborted';

/** Lets relative addresses be parsed. It is never contacted. */
const PLACEHOLDER_ORIGIN = 'https://local-demo.invalid';

/** Every manual kitchen send of an order carries the same key, so a replay would swallow all but the first. */
const NEVER_REPLAYED = /^order\/\d+\/kitchen-send-commit(\?|$)/;

function reply(status: number, json: string): Response {
  return new Response(json, { status, headers: { 'Content-Type': 'application/json', 'X-Brivel-Demo': 'local' } });
}

const refusal = (status: number, message: string, code?: string): Response =>
  reply(status, JSON.stringify({ message, code }));

/** The request as the backends need it, or the refusal of an address or a body that the demo doesn't serve. */
async function readRequest(input: string | URL | Request, init: RequestInit): Promise<DemoRequest | Response> {
  const request = input instanceof Request ? input : null;
  const url = new URL(request?.url ?? textOf(input), PLACEHOLDER_ORIGIN);
  const rootAt = url.pathname.indexOf(API_ROOT);
  if (rootAt < 0) {
    return refusal(403, 'External requests are disabled in the local demo.', 'LOCAL_DEMO_EXTERNAL_BLOCKED');
  }

  const method = (init.method ?? request?.method ?? 'GET').toUpperCase();
  if (init.signal?.aborted || request?.signal.aborted) throw abortError(ABORTED);

  const sent = init.body ?? (request && method !== 'GET' && method !== 'HEAD' ? await request.text() : null);
  if (sent !== null && (typeof sent !== 'string' || sent === '')) {
    return refusal(403, 'External uploads are disabled in the local demo.');
  }
  const body = sent === null ? {} : parseJson(sent);
  if (body === undefined) return refusal(400, 'This upload format is unavailable in the local demo.');

  const headers = new Headers(init.headers ?? request?.headers);
  return {
    url,
    demoPath: url.pathname.slice(rootAt + API_ROOT.length) + url.search,
    method,
    body,
    actingCashierId: headers.get('X-Acting-Cashier-Id') || null,
    idempotencyKey: headers.get('X-Idempotency-Key') || headers.get('Idempotency-Key'),
  };
}

/** A `fetch` that answers from the demo's backends, as the service would, and sends nothing anywhere. */
export function createDemoRouter<State>(options: DemoRouterOptions<State>): Fetch {
  const { backends, getState, resetState, getSession = getLocalDemoSession } = options;

  /** The session that each business's data belongs to, and the JSON that its writes were answered with. */
  const runs = new Map<DemoBusinessType, { sessionId: string; replays: Map<string, string> }>();

  /** The first request of a new session starts that business from its seed. */
  function replaysOf({ sessionId, businessType }: DemoRouterSession): Map<string, string> {
    let run = runs.get(businessType);
    if (run?.sessionId !== sessionId) {
      resetState(businessType);
      run = { sessionId, replays: new Map() };
      runs.set(businessType, run);
    }
    return run.replays;
  }

  function askBackends({ demoPath, method, body }: DemoRequest, state: State): unknown {
    for (const backend of backends) {
      const answer = backend(demoPath, method, body, state);
      if (answer !== undefined) return answer;
    }
    return undefined;
  }

  function answerRequest(request: DemoRequest, session: DemoRouterSession): Response {
    const { url, demoPath, method, idempotencyKey } = request;
    const replays = replaysOf(session);
    const state = getState(session.businessType);

    const replayable = idempotencyKey && method !== 'GET' && !NEVER_REPLAYED.test(demoPath);
    const replayKey = replayable ? JSON.stringify([method, demoPath, idempotencyKey]) : null;
    const replayed = replayKey && replays.get(replayKey);
    if (replayed) return reply(200, replayed);

    try {
      const answer = options.answerPersonal?.(request, state) ?? askBackends(request, state);
      if (answer === undefined) {
        const message = `This operation is unavailable in the local demo (${method} ${url.pathname}).`;
        return refusal(501, message, 'LOCAL_DEMO_UNSUPPORTED');
      }
      const json = JSON.stringify(answer);
      if (replayKey) replays.set(replayKey, json);
      return reply(200, json);
    } catch (error) {
      if (error instanceof DemoForbidden) return refusal(403, error.message);
      const code = trimmedText(asRecord(error).code) || 'LOCAL_DEMO_VALIDATION';
      return refusal(400, errorText(error), code);
    }
  }

  return async (input, init = {}) => {
    const session = getSession();
    if (!session) throw new Error('Local demo session is missing.');
    const request = await readRequest(input, init);
    // Answered for a session that has ended, it would put its successor's business back to the seed.
    if (getSession()?.sessionId !== session.sessionId) throw abortError(ABORTED);
    return request instanceof Response ? request : answerRequest(request, session);
  };
}
