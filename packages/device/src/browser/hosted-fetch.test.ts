import { once } from 'node:events';
import { createServer, type RequestListener, type ServerResponse } from 'node:http';
import { text } from 'node:stream/consumers';
import { expect, test } from 'vitest';
import { connectPage, startTestHost, temporaryFolder } from '../testing/host-page';
import { createLatch, listenForTest } from '../testing/peers';

const serve = async (listener: RequestListener) => `http://127.0.0.1:${await listenForTest(createServer(listener))}`;

/** A service whose one reply the test writes by hand. */
async function serveByHand() {
  const asked = createLatch<ServerResponse>();
  const url = await serve((_, response) => asked.open(response));
  return { url, asked: asked.opened, page: connectPage(await startTestHost()) };
}

test('carries method, headers and body there, through a redirect, and the whole reply back', async () => {
  const url = await serve((request, response) => {
    if (request.url === '/old') response.writeHead(307, { location: '/new' }).end();
    else if (request.url === '/empty') response.writeHead(204).end();
    else {
      response.writeHead(409, { 'x-seen': `${request.method} ${String(request.headers['x-store'])}` });
      void text(request).then((body) => response.end(body));
    }
  });
  const page = connectPage(await startTestHost());

  const reply = await page.fetch(`${url}/old`, { method: 'PUT', headers: { 'X-Store': '7' }, body: 'café' });
  expect([reply.status, reply.url, reply.redirected]).toEqual([409, `${url}/new`, true]);
  expect([reply.headers.get('x-seen'), await reply.text()]).toEqual(['PUT 7', 'café']);
  expect(await (await page.fetch(new Request(url, { method: 'POST', body: 'own' }))).text()).toBe('own');
  expect((await page.fetch(`${url}/empty`)).status).toBe(204);
});

test('keeps a cookie that a redirect set, over a restart, and leaves it out when told to', async () => {
  const url = await serve((request, response) => {
    if (request.url === '/login') response.writeHead(302, { location: '/', 'set-cookie': 'session=1; HttpOnly' });
    response.end(request.headers.cookie ?? 'none');
  });
  const dataDir = temporaryFolder();
  const first = await startTestHost({ dataDir });
  expect(await (await connectPage(first).fetch(`${url}/login`)).text()).toBe('session=1');
  await first.close();

  const page = connectPage(await startTestHost({ dataDir }));
  expect(await (await page.fetch(url)).text()).toBe('session=1');
  expect(await (await page.fetch(url, { credentials: 'omit' })).text()).toBe('none');
});

test('aborting before the reply fails with the reason and ends the request at the service', async () => {
  const { url, asked, page } = await serveByHand();
  const control = new AbortController();
  const sending = page.fetch(url, { signal: control.signal });
  const ended = once(await asked, 'close');
  control.abort('too slow');
  await expect(sending).rejects.toBe('too slow');
  await ended;
  await expect(page.fetch(url, { signal: control.signal })).rejects.toBe('too slow');
});

test.each(['abort', 'cancel', 'page gone', 'service gone'])(
  'a streamed reply ends on both sides: %s',
  async (cause) => {
    const { url, asked, page } = await serveByHand();
    const control = new AbortController();
    const sending = page.fetch(url, { signal: control.signal });
    const response = await asked;
    response.write('first');
    const reader = (await sending).body?.getReader();
    expect(new TextDecoder().decode((await reader?.read())?.value)).toBe('first');

    const ended = once(response, 'close');
    const next = reader?.read().catch((error: unknown) => error);
    if (cause === 'abort') control.abort('signed out');
    if (cause === 'cancel') await reader?.cancel();
    if (cause === 'page gone') page.goAway();
    if (cause === 'service gone') response.destroy();
    await ended;

    const outcomes: Record<string, unknown> = { abort: 'signed out', cancel: { done: true } };
    expect(await next).toEqual(outcomes[cause] ?? expect.any(Error));
  },
);

test('a service that cannot be reached is a network failure in words for staff', async () => {
  const { url, asked, page } = await serveByHand();
  const failure = page.fetch(url).catch((error: unknown) => error);
  (await asked).destroy();
  expect(await failure).toEqual(new TypeError('Network error: the service did not answer. Check the connection.'));
});

test('emptied cookies stay gone: over a restart, and when an earlier request is answered late', async () => {
  const late = createLatch<ServerResponse>();
  const url = await serve((request, response) => {
    if (request.url !== '/') response.setHeader('set-cookie', 'session=1');
    if (request.url === '/late') late.open(response);
    else response.end(request.headers.cookie ?? 'none');
  });
  const dataDir = temporaryFolder();
  const first = await startTestHost({ dataDir });
  const page = connectPage(first);
  await page.fetch(`${url}/login`);
  const sending = page.fetch(`${url}/late`);
  const response = await late.opened;
  await page.clearCookies();
  response.end();
  await sending;
  expect(await (await page.fetch(url)).text()).toBe('none');
  await first.close();
  expect(await (await connectPage(await startTestHost({ dataDir })).fetch(url)).text()).toBe('none');
});
