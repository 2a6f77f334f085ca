import { once } from 'node:events';
import { createServer, type IncomingHttpHeaders, type IncomingMessage, type ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import { asRecord, errorMessage, parseJson, textOf, type UnknownRecord } from '@brivel/core/values';
import { settingsOf } from '@brivel/demo';
import { businessOf, TEST_ACCOUNTS } from './accounts';
import { createBackOffice } from './back-office';
import type { Business } from './business';
import { answerDisplay } from './routes/display-routes';
import { createDisturbances, type Sent } from './disturbances';
import { createFrontDoor } from './front-door';
import { CONFLICT, Refusal } from './refusal';
import { createSpentKeys } from './spent-keys';
import { createTenantRegistry } from './tenant-registry';
import { createWording, type Words, wordsFrom } from './words';

const LOOPBACK = '127.0.0.1';
const API_ROOT = '/app/v2/';

export interface RecordedRequest {
  readonly method: string;
  /** What follows "/app/v2/", with its query. */
  readonly path: string;
  readonly headers: IncomingHttpHeaders;
  readonly body: unknown;
  /** Absent until a reply has been sent. */
  status?: number;
}

export interface TestServiceOptions {
  /** Any free one by default. */
  readonly port?: number;
  /** What the update check offers. */
  readonly androidRelease?: UnknownRecord;
  readonly onReply?: (request: RecordedRequest) => void;
  /** Other words to answer in. By default those of the environment's WORDS; null is the service's usual ones. */
  readonly words?: Words | null;
  /** Refuses another body under the key of a request that was carried out. By default on in other words. */
  readonly strict?: boolean;
}

export type TestService = Awaited<ReturnType<typeof startTestService>>;

/** A service for the app to talk to, on this machine only. Each one starts with fresh accounts and forgets them. */
export async function startTestService({
  port = 0,
  androidRelease,
  onReply,
  words = wordsFrom(process.env.WORDS),
  strict = words !== null,
}: TestServiceOptions = {}) {
  const businesses = TEST_ACCOUNTS.map(businessOf);
  const askRegistry = createTenantRegistry(businesses);
  const frontDoor = createFrontDoor(businesses);
  const backOffice = createBackOffice(androidRelease);
  const disturbances = createDisturbances();
  const spentKeys = createSpentKeys();
  const wording = createWording(words);
  const requests: RecordedRequest[] = [];
  const repeated = new WeakSet<RecordedRequest>();

  async function answer(request: RecordedRequest, sent: string): Promise<unknown> {
    const { method, path: address, headers, body } = request;
    const [path = ''] = address.split('?');
    const tenant = textOf(headers['tenant-name']);
    const visit = { method, path, tenant, body: asRecord(body) };

    const fromRegistry = askRegistry(visit);
    if (fromRegistry !== undefined) return fromRegistry;
    const toDisplay = answerDisplay(businesses, method, address, visit.body);
    if (toDisplay !== undefined) return toDisplay;
    const fromFrontDoor = frontDoor.answer(visit);
    if (fromFrontDoor !== undefined) return { data: fromFrontDoor };

    const session = frontDoor.requireSession(headers.authorization, tenant);
    if (method === 'POST' && path === 'auth/logout') {
      frontDoor.endSession(session);
      return { data: null };
    }
    const earlierBody = spentKeys.bodyUnder(request, session.user.id);
    if (earlierBody !== undefined) repeated.add(request);
    if (strict && (earlierBody ?? sent) !== sent) {
      throw new Refusal(422, 'This idempotency key belongs to another request.');
    }
    const reply = await backOffice.routerFor(session.business, session.user)(API_ROOT + address, {
      method,
      body: sent || undefined,
      headers: { 'X-Idempotency-Key': textOf(headers['x-idempotency-key']) },
    });
    if (reply.ok) spentKeys.spend(request, session.user.id, sent);
    const data: unknown = await reply.json();
    // The demo's 501 would have the client try again for three seconds, as it never would with an unknown path.
    if (reply.status === 501) throw new Refusal(404, `The test service does not know ${method} ${path}.`);
    const { message, code } = asRecord(data);
    if (!reply.ok && code === CONFLICT) throw new Refusal(409, textOf(message), CONFLICT);
    if (!reply.ok)
      throw new Refusal(reply.status, textOf(message), code === 'LOCAL_DEMO_VALIDATION' ? undefined : textOf(code));
    return { data };
  }

  async function replyTo(request: RecordedRequest, sent: string): Promise<Sent> {
    const call = `${request.method} ${request.path}`;
    const business = businesses.find(({ tenant }) => tenant === request.headers['tenant-name']);
    const settings = business ? settingsOf(business.demo()).configurations : [];
    const taxPercent = Number(settings.find(({ parameter }) => parameter === 'Tax')?.value ?? 0);
    const say = (status: number, body: unknown) =>
      wording.say({ call, isRepeated: repeated.has(request), taxPercent }, status, body);
    try {
      return say(200, await answer(request, sent));
    } catch (error) {
      const refusal = error instanceof Refusal ? error : null;
      const message = errorMessage(error, 'The request failed.');
      return say(refusal?.status ?? 500, { message, code: refusal?.code });
    }
  }

  async function serve(incoming: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method = 'GET', url = '', headers } = incoming;
    const sent = await text(incoming);
    const path = url.startsWith(API_ROOT) ? url.slice(API_ROOT.length) : url;
    const request: RecordedRequest = { method, path, headers, body: parseJson(sent) };
    requests.push(request);

    const reply = await disturbances.apply(`${method} ${path}`, () => replyTo(request, sent));
    if (!reply) return void response.destroy();
    request.status = reply.status;
    response.writeHead(reply.status, { 'Content-Type': 'application/json' }).end(reply.text);
    onReply?.(request);
  }

  // A client may hang up in the middle of its request.
  const server = createServer((incoming, response) => void serve(incoming, response).catch(() => response.destroy()));
  await once(server.listen(port, LOOPBACK), 'listening');

  return {
    /** The build setting SERVICE_URL. */
    url: `http://${LOOPBACK}:${Number(asRecord(server.address()).port)}${API_ROOT}`,
    /** Oldest first, answered or not. */
    requests,
    /** The names of the forms that it answers in. */
    forms: wording.names,
    isStrict: strict,
    /** The bodies of failure reports and bug records. */
    failureReports: backOffice.failureReports,

    business(tenant: string): Business {
      const business = businesses.find((candidate) => candidate.tenant === tenant);
      if (!business) throw new Error(`The test service has no tenant "${tenant}".`);
      return business;
    },
    /** What a card reader finds under a client secret. */
    issuedIntent: (clientSecret: string) =>
      businesses.flatMap(({ cards }) => cards.intents).find((intent) => intent.clientSecret === clientSecret),
    decideSignup: frontDoor.decideSignup,
    expireSessions: frontDoor.expireSessions,
    disturb: disturbances.add,
    recover: disturbances.clear,

    async close(): Promise<void> {
      disturbances.clear();
      const closed = once(server.close(), 'close');
      server.closeAllConnections();
      await closed;
    },
  };
}
