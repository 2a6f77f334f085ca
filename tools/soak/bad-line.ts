import { type IncomingMessage, request as httpRequest } from 'node:http';
import { text } from 'node:stream/consumers';
import type { Chance } from '../chance';
import { type Delivery, type Request, SERVICE_URL } from './protocol';
import type { Weather } from './weather';

const FAULTS = [
  'dropped',
  'answer lost',
  'error',
  'error after the work',
  'slow',
  'arrives late',
  'repeated',
  'never answered',
] as const;

export type Fault = (typeof FAULTS)[number];

/** The connection stands, and nothing comes back on it: longer than any life of the app. */
const FOR_EVER_MS = 24 * 60 * 60_000;

const FAILURE = { status: 503, body: '{"message":"The service is unavailable."}' };

/** The way from the app to the service. What is on its way arrives, also when the app has been killed since. */
export function createBadLine(serviceUrl: string, chance: Chance) {
  let late: { readonly dueAt: number; readonly request: Request }[] = [];
  /** A fault may outlast the client's own retries. */
  const lasting = new Map<string, { readonly fault: Fault; left: number }>();

  async function pass({ url, method, headers, body }: Request) {
    const length = { 'content-length': Buffer.byteLength(body ?? '') };
    const reply = await new Promise<IncomingMessage>((answer, fail) => {
      const address = url.replace(SERVICE_URL, serviceUrl);
      httpRequest(address, { method, headers: { ...headers, ...length } }, answer)
        .on('error', fail)
        .end(body ?? '');
    });
    return { status: reply.statusCode ?? 0, body: await text(reply) };
  }

  function faultFor({ method, url }: Request, weather: Weather): Fault | null {
    if (weather === 'fine') return null;
    const line = `${method} ${url}`;
    const earlier = lasting.get(line);
    if (earlier && earlier.left-- > 0) return earlier.fault;
    if (!chance.oneIn(method === 'GET' ? 15 : 4)) return null;
    const fault = chance.pick(FAULTS);
    lasting.set(line, { fault, left: chance.pick([0, 0, 3]) });
    return fault;
  }

  async function deliver(request: Request, fault: Fault | null): Promise<Delivery> {
    const afterMs = fault === 'slow' ? chance.between(2000, 25_000) : chance.between(20, 200);
    if (fault === 'arrives late' || fault === 'repeated') {
      late.push({ dueAt: Date.now() + chance.between(100, 30_000), request });
    }
    if (fault === 'dropped' || fault === 'arrives late') return { afterMs, reply: null };
    if (fault === 'error') return { afterMs, reply: FAILURE };
    const reply = await pass(request);
    if (fault === 'answer lost') return { afterMs, reply: null };
    if (fault === 'never answered') return { afterMs: FOR_EVER_MS, reply: null };
    return { afterMs, reply: fault === 'error after the work' ? FAILURE : reply };
  }

  return {
    async send(request: Request, weather: Weather): Promise<Delivery & { readonly fault: Fault | null }> {
      const fault = faultFor(request, weather);
      return { ...(await deliver(request, fault)), fault };
    },

    /** Answers the requests that have arrived only now. */
    async catchUp(): Promise<Request[]> {
      const due = late.filter(({ dueAt }) => dueAt <= Date.now()).sort((one, other) => one.dueAt - other.dueAt);
      late = late.filter((each) => !due.includes(each));
      for (const { request } of due) await pass(request);
      return due.map(({ request }) => request);
    },
  };
}
