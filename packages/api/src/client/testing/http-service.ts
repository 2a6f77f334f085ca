import { createServer, type IncomingHttpHeaders, type ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';

export interface ReceivedRequest {
  readonly method: string;
  readonly url: string;
  readonly headers: IncomingHttpHeaders;
  readonly body: string;
}

export type Behaviour = (response: ServerResponse) => void;

/** A text goes out as it is, anything else as JSON. */
export const reply =
  (status: number, body: unknown = '', headers: Record<string, string> = {}): Behaviour =>
  (response) =>
    response.writeHead(status, headers).end(typeof body === 'string' ? body : JSON.stringify(body));

export const ok = (data: unknown): Behaviour => reply(200, { data });

export const drop: Behaviour = (response) => response.destroy();

export const dropInBody =
  (status: number): Behaviour =>
  (response) =>
    response.writeHead(status, { 'Content-Length': 100 }).write('{"data":', () => response.destroy());

/** Keeps a request waiting until the test lets it go. */
export function held() {
  let receive: (response: ServerResponse) => void;
  const arrived = new Promise<ServerResponse>((resolve) => (receive = resolve));
  const behaviour: Behaviour = (response) => receive(response);
  return { behaviour, arrived, release: async (answer: Behaviour) => answer(await arrived) };
}

/** A real server on the loopback address that answers as it is told and keeps what it got. */
export async function startHttpService() {
  const received: ReceivedRequest[] = [];
  let behaviours: Behaviour[] = [];

  const server = createServer((request, response) => {
    void text(request).then((body) => {
      received.push({ method: request.method ?? '', url: request.url ?? '', headers: request.headers, body });
      const behave = behaviours.length > 1 ? behaviours.shift() : behaviours[0];
      (behave ?? ok(received.length))(response);
    });
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = server.address();
  if (typeof address !== 'object' || !address) throw new Error('The test service has no port.');

  return {
    baseUrl: `http://127.0.0.1:${address.port}/app/v2/`,
    received,
    /** One behaviour for each request; the last one repeats. Without any, a reply is the number of its request. */
    answer(...next: Behaviour[]) {
      behaviours = next;
    },
    close() {
      server.closeAllConnections();
      return new Promise<void>((resolve) => server.close(() => resolve()));
    },
  };
}

export type HttpService = Awaited<ReturnType<typeof startHttpService>>;
