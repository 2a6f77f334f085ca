import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer, type RequestListener, type ServerResponse } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from 'vitest';
import { startApp, type RunningApp } from './support';

const rootView = fileURLToPath(new URL('fixtures/device-view.tsx', import.meta.url));

async function serve(listener: RequestListener): Promise<string> {
  const server = createServer(listener).listen(0, '127.0.0.1');
  onTestFinished(() => server.close().closeAllConnections());
  await once(server, 'listening');
  const address = server.address();
  return `http://127.0.0.1:${typeof address === 'object' ? address?.port : address}/`;
}

test('what was stored survives kill -9 of the host; an open transaction does not', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'brivel-data-'));
  onTestFinished(() => rmSync(dataDir, { recursive: true }));
  const first = await startApp({ rootView, dataDir });
  onTestFinished(first.stop);
  const page = await first.openPage();
  await page.evaluate(async () => {
    const { storage, secrets, sqlite } = window.device;
    await storage.setItem('drawer', '200.00');
    await secrets?.setItem('token', 'abc');
    await secrets?.saveOfflinePin('ana', '482916');
    const database = await sqlite.open('sales.db');
    await database.execute('CREATE TABLE sales (id TEXT)');
    await database.transaction((transaction) => transaction.execute("INSERT INTO sales VALUES ('committed')"));
    await new Promise((written) => {
      void database.transaction(async (transaction) => {
        written(await transaction.execute("INSERT INTO sales VALUES ('open')"));
        await new Promise(() => {});
      });
    });
  });
  expect(await page.evaluate(() => localStorage.length + sessionStorage.length)).toBe(0);
  // From a second process, after the first has touched all of its files.
  await expect(startApp({ dataDir })).rejects.toThrow('Another device host is using');
  await first.kill();
  await page.close();
  // The browser logs the connections that it lost.
  page.takeErrors();

  const second = await startApp({ rootView, dataDir });
  onTestFinished(second.stop);
  const found = await (
    await second.openPage()
  ).evaluate(async () => {
    const { storage, secrets, sqlite } = window.device;
    return [
      await storage.getItem('drawer'),
      await secrets?.getItem('token'),
      await secrets?.verifyOfflinePin('ana', '482916'),
      (await (await sqlite.open('sales.db')).execute('SELECT id FROM sales')).rows,
    ];
  });
  expect(found).toEqual(['200.00', 'abc', true, [{ id: 'committed' }]]);
});

describe('in a page', () => {
  let app: RunningApp;
  beforeAll(async () => {
    app = await startApp({ rootView, settings: { DISTRIBUTION: 'tablet-test' } });
  });
  afterAll(() => app.stop());

  test('settings arrive, and the launch link only once', async () => {
    const page = await app.openPage({ link: 'brivel://demo?token=a&b' });
    expect(await page.evaluate(() => window.device.buildConfig.DISTRIBUTION)).toBe('tablet-test');
    expect(await page.evaluate(() => window.device.links.initial())).toBe('brivel://demo?token=a&b');
    await page.reload();
    expect(await page.evaluate(() => window.device.links.initial())).toBeNull();
    await expect(page.evaluate(() => window.device.links.open('javascript:alert(1)'))).rejects.toThrow('Nothing on');
  });

  test("requests reach another origin past many unanswered ones, with the page's entry points blocked", async () => {
    const url = await serve((request, response) => {
      if (request.url !== '/silent') response.end(request.headers['user-agent']);
    });
    const page = await app.openPage();
    const answer = await page.evaluate(async (service) => {
      Object.assign(window, { fetch: null, WebSocket: null, XMLHttpRequest: null });
      const control = new AbortController();
      const silent = Array.from({ length: 8 }, () =>
        window.device.http.fetch(`${service}silent`, { signal: control.signal }).catch((reason: unknown) => reason),
      );
      const reply = await window.device.http.fetch(service, { headers: { 'User-Agent': 'Register' } });
      control.abort('enough');
      return [await reply.text(), ...new Set(await Promise.all(silent))];
    }, url);
    expect(answer).toEqual(['Register', 'enough']);
  });

  test('collecting garbage does not cut off a reply that is being read', async () => {
    const replies: ServerResponse[] = [];
    const url = await serve((_, response) => {
      replies.push(response);
      response.write('first ');
    });
    const page = await app.openPage();
    const reading = await page.evaluateHandle(async (service) => {
      const text = await window.device.http.fetch(service).then((reply) => [reply.text().catch(String)]);
      // It is the collection of young objects that lets go of a stream which only the browser itself still uses.
      for (let round = 0; round < 200; round++) {
        await new Promise((resolve) =>
          setTimeout(
            resolve,
            0,
            Array.from({ length: 10_000 }, () => ({})),
          ),
        );
      }
      return text;
    }, url);
    await page.requestGC();
    await page.evaluate(() => window.device.storage.getItem('anything'));

    replies[0]?.end('and last');
    expect(await reading.evaluate(([text]) => text)).toBe('first and last');
  });

  test('the real entry points still reach out after all five were wrapped', async () => {
    const reached = new Set<string | undefined>();
    const url = await serve((request, response) => {
      reached.add(request.url);
      response.writeHead(200, { 'access-control-allow-origin': '*', 'content-type': 'text/event-stream' }).end();
    });
    const page = await app.openPage();
    await page.evaluate(async (service) => {
      Object.assign(XMLHttpRequest.prototype, { open: null, send: null });
      Object.assign(window, { fetch: null, WebSocket: null, EventSource: null, XMLHttpRequest: null });
      Object.assign(Navigator.prototype, { sendBeacon: null });

      const real = window.device.network.entryPoints;
      if (!real.WebSocket || !real.EventSource || !real.XMLHttpRequest) throw new Error('An entry point is missing.');
      await real.fetch(`${service}fetch`);
      real.sendBeacon?.(`${service}beacon`);
      const request = new real.XMLHttpRequest();
      request.open('GET', `${service}request`);
      request.send();
      const stream = new real.EventSource(`${service}stream`);
      stream.addEventListener('open', () => stream.close());
      const socket = new real.WebSocket(`${service.replace('http', 'ws')}socket`);
      await new Promise((resolve) => socket.addEventListener('close', resolve));
    }, url);
    await expect.poll(() => reached).toEqual(new Set(['/fetch', '/beacon', '/request', '/stream', '/socket']));
    await page.close();
    // The service is no WebSocket server, which the browser logs.
    page.takeErrors();
  });

  test('a reload inside a transaction rolls it back', async () => {
    const page = await app.openPage();
    await page.evaluate(async () => {
      const database = await window.device.sqlite.open('reload.db');
      await database.execute('CREATE TABLE sales (id TEXT)');
      await new Promise((written) => {
        void database.transaction(async (transaction) => {
          written(await transaction.execute("INSERT INTO sales VALUES ('open')"));
          // Busy, so that only the reload can end it.
          for (;;) await transaction.execute('SELECT 1');
        });
      });
    });
    await page.reload();
    await page.waitForFunction(() => 'device' in window);
    const rows = await page.evaluate(async () => {
      const database = await window.device.sqlite.open('reload.db');
      return (await database.execute('SELECT id FROM sales')).rows;
    });
    expect(rows).toEqual([]);
  });

  test('a page of another origin gets nothing, even with the token', async () => {
    const page = await app.openPage();
    const token = await page.evaluate(() => window.brivelHost?.token);
    await page.goto(await serve((_, response) => response.end('elsewhere')));
    const outcomes = await page.evaluate(
      async ([url, stolen]) => {
        const socket = new WebSocket(`${url?.replace('http', 'ws')}_device?token=${stolen}&page=a`);
        return Promise.all([
          new Promise((resolve) =>
            Object.assign(socket, { onopen: () => resolve('open'), onclose: () => resolve('refused') }),
          ),
          fetch(String(url)).then(
            (reply) => reply.text(),
            () => 'refused',
          ),
        ]);
      },
      [app.url, token],
    );
    expect(outcomes).toEqual(['refused', 'refused']);
    await page.close();
    page.takeErrors();
  });

  test('the network, the colour scheme and the back button follow the browser', async () => {
    const page = await app.openPage();
    const seen = await page.evaluateHandle(() => {
      const changes: unknown[] = [];
      window.device.network.subscribe(({ isConnected }) => changes.push(isConnected));
      window.device.appearance.subscribe((scheme) => changes.push(scheme));
      window.device.backButton.subscribe(() => changes.push('older handler') > 0);
      window.device.backButton.subscribe(() => changes.push('back') > 0);
      return changes;
    });
    await page.setConnected(false);
    await expect.poll(() => seen.jsonValue()).toEqual([false]);
    await page.emulateMedia({ colorScheme: 'dark' });
    await expect.poll(() => seen.jsonValue()).toEqual([false, 'dark']);
    await page.goBack();
    await expect.poll(() => seen.jsonValue()).toEqual([false, 'dark', 'back']);
    await page.goBack();
    await expect.poll(() => seen.jsonValue()).toEqual([false, 'dark', 'back', 'back']);
  });

  test('a change of the colour scheme is announced, also when a view has read it first', async () => {
    const page = await app.openPage();
    const seen = await page.evaluateHandle(() => {
      const { appearance } = window.device;
      const changes: unknown[] = [];
      appearance.subscribe((scheme) => changes.push(scheme));
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => appearance.colorScheme() === 'light' && port2.postMessage(null);
      port2.postMessage(null);
      return changes;
    });
    await page.emulateMedia({ colorScheme: 'dark' });
    await expect.poll(() => seen.jsonValue()).toEqual(['dark']);
  });

  test('a dialog holds the keyboard above a modal view, and leaves that view open', async () => {
    const page = await app.openPage({ size: 'phone' });
    const dialog = page.getByRole('alertdialog', { name: 'Void this ticket?' });
    const focused = () => page.evaluate(() => document.activeElement?.textContent);
    async function ask() {
      await page.getByRole('button', { name: 'Ask' }).click();
      await dialog.getByText('It <b>cannot</b> be undone.').waitFor();
    }
    await page.getByRole('button', { name: 'Open ticket' }).click();

    await ask();
    const stops = [await focused()];
    for (const key of ['Tab', 'Tab', 'Shift+Tab']) {
      await page.keyboard.press(key);
      stops.push(await focused());
    }
    expect(stops).toEqual(['Keep', 'Void', 'Keep', 'Void']);
    await page.keyboard.press('Enter');
    expect(await focused()).toBe('Ask');

    await ask();
    await page.keyboard.press('Escape');
    await ask();
    await dialog.getByRole('heading').click();
    await dialog.getByRole('button', { name: 'Keep' }).click();
    await ask();
    await page.mouse.click(5, 5);
    await page.getByText('Answers: voided dismissed kept dismissed').waitFor();
  });

  test("dialogs come one at a time, and one without a dismiss answer can't be dismissed", async () => {
    const page = await app.openPage();
    const answers = page.evaluate(() =>
      Promise.all(
        ['First', 'Second'].map((title) =>
          window.device.dialogs.show({ title, buttons: [{ text: 'OK', answer: title }] }),
        ),
      ),
    );
    await page.getByRole('alertdialog', { name: 'First' }).waitFor();
    await page.keyboard.press('Escape');
    await page.keyboard.press('Escape');
    await page.mouse.click(5, 5);
    expect(await page.getByRole('alertdialog').getByRole('heading').allTextContents()).toEqual(['First']);
    await page.getByRole('button', { name: 'OK' }).click();
    await page.keyboard.press('Enter');
    expect(await answers).toEqual(['First', 'Second']);
  });
});
