import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { get } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket, type ClientOptions } from 'ws';
import { startApp, type RunningApp } from './support';

// The folder of the root view is served, and the data folder lies inside it.
const served = mkdtempSync(join(tmpdir(), 'brivel-served-'));
const rootView = join(served, 'view.tsx');
let app: RunningApp;

beforeAll(async () => {
  writeFileSync(rootView, 'export const App = () => <p>Served hot</p>;');
  app = await startApp({ page: 'hot', rootView, dataDir: join(served, 'data (1)') });
});
afterAll(async () => {
  await app.stop();
  rmSync(served, { recursive: true });
});

const statusOf = (path: string) =>
  new Promise<number | undefined>((resolve, reject) => {
    get(app.url, { path, agent: false }, (response) => resolve(response.resume().statusCode)).on('error', reject);
  });

const connect = (protocol: string, options: ClientOptions, query = '') =>
  new WebSocket(app.url.replace('http', 'ws') + query, protocol, options);

test('no file of the data folder is served, and asking for the lock file does not end the lock', async () => {
  expect(await statusOf(`/@fs${rootView}`)).toBe(200);
  for (const name of ['secrets.key', 'secrets.key?import&raw', 'secrets.db', 'owner.lock']) {
    expect(await statusOf(encodeURI(`/@fs${app.dataDir}/${name}`)), name).toBe(403);
  }
  await expect(startApp({ dataDir: app.dataDir })).rejects.toThrow('Another device host is using');
});

test.each(['vite-hmr', 'vite-ping'])('a stranger gets no %s socket', async (protocol) => {
  const foreignName = { origin: 'http://evil.localhost', headers: { host: 'evil.localhost' } };
  for (const stranger of [{}, { origin: 'http://evil.test' }, foreignName]) {
    await expect(once(connect(protocol, stranger), 'open')).rejects.toThrow('403');
  }
});

test('neither an unreadable address nor a broken frame ends the host', async () => {
  for (const path of ['http://[', '//[', '/%.html']) expect(await statusOf(path), path).toBe(400);

  const ping = connect('vite-ping', { origin: new URL(app.url).origin });
  ping.on('upgrade', ({ socket }) => socket.write(Buffer.from([0xff, 0xff, 0, 0])));
  await once(ping, 'close');
  expect(await statusOf('/')).toBe(200);
});

test.each(['', ',"data":{"path":"/src/main.web.tsx","message":{"toString":1}}'])(
  'a malformed hot-reload message ends its socket, not the host (%#)',
  async (data) => {
    const token = /wsToken = "([^"]+)"/.exec(await (await fetch(`${app.url}@vite/client`)).text())?.[1];
    const socket = connect('vite-hmr', { origin: new URL(app.url).origin }, `?token=${token}`);
    await once(socket, 'message');
    socket.send(`{"type":"custom","event":"vite:invalidate"${data}}`);
    await once(socket, 'close');
    expect(await statusOf('/')).toBe(200);
  },
);

test('the sources, served one by one, make a page that runs', async () => {
  await (await app.openPage()).getByText('Served hot').waitFor();
});
