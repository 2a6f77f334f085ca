/*
 * Runs the start command as a real child process and talks to it over HTTP and a WebSocket, as a
 * browser would. `start` gives each test its own folder, with a view file and a data directory in
 * it, and returns once the command has printed its address. One test rewrites the view and reads
 * the page again, and the other blocks the host with a database statement and interrupts it.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';
import { WebSocket } from 'ws';

const START = fileURLToPath(new URL('../../tools/start.mjs', import.meta.url));

/** `npm start` itself, around a view that the test may rewrite. */
async function start() {
  const folder = mkdtempSync(join(tmpdir(), 'brivel-start-'));
  const view = join(folder, 'view.tsx');
  writeFileSync(view, "export const App = () => 'first wording';");
  const settings = { PORT: '0', NO_OPEN: '1', DATA_DIR: join(folder, 'data'), ROOT_VIEW: view };
  // The command gets these variables and nothing else from the test's own environment.
  const env = Object.fromEntries(Object.entries(settings).map(([name, value]) => [`BRIVEL_HOST_${name}`, value]));
  const command = spawn(process.execPath, [START], { env, stdio: ['ignore', 'pipe', 'ignore'] });
  // Listens from the beginning, so that an exit in the middle of a test is not missed. The
  // clean-up waits for it before it removes the folder that the command works in.
  const exited = once(command, 'exit');
  onTestFinished(async () => {
    command.kill();
    await exited;
    rmSync(folder, { recursive: true });
  });
  let output = '';
  command.stdout.on('data', (chunk) => (output += String(chunk)));
  await expect.poll(() => output, { timeout: 60_000 }).toMatch(/^Building the app[^]*running at/);
  return { command, exited, view, url: /http:\S+/.exec(output)?.[0] ?? '' };
}

const read = async (url: string | URL) => (await fetch(url)).text();

test('the next page has the changed sources, tells of a fault in them, and is back once it is mended', async () => {
  const { url, view } = await start();
  // Asks for the page anew on each call and follows its first `src`, so a changed build is found
  // even under another name.
  const script = async () => read(new URL(/src="([^"]+)"/.exec(await read(url))?.[1] ?? '', url));
  expect((await script()).includes('first wording')).toBe(true);

  writeFileSync(view, 'export const App = (;');
  expect(await read(url)).toContain('view.tsx:1');
  writeFileSync(view, "export const App = () => 'second wording';");
  expect((await script()).includes('second wording')).toBe(true);
  expect((await fetch(`${url}@fs${view}`)).status).toBe(404);
});

test('Ctrl+C ends a host that is caught in an endless statement', async () => {
  const { url, command, exited } = await start();
  const token = /"token":"([^"]+)"/.exec(await read(url))?.[1];
  const channel = new WebSocket(`${url.replace('http', 'ws')}_device?token=${token}&page=a`, {
    origin: new URL(url).origin,
  });
  await once(channel, 'open');
  channel.send(JSON.stringify([1, 'sqlite.open', 'sales.db']));
  // The answer to the first call shows that the database is open before the next call uses it.
  await once(channel, 'message');
  // Each row yields one more row, and `UNION ALL` drops no duplicates, so the count never
  // finishes.
  const endless = 'WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i FROM n) SELECT count(*) FROM n';
  channel.send(JSON.stringify([2, 'sqlite.execute', 'sales.db', endless, []]));
  // The statement will never answer, so there is nothing to wait for but time, in which it gets
  // going.
  await delay(500);

  // Must be set up before the signal, or a close that came quickly would go unnoticed.
  const closed = once(channel, 'close');
  command.kill('SIGINT');
  await Promise.all([exited, closed]);
});
