/*
 * Real hosts are started on temporary folders and reached in three ways: plain HTTP requests with
 * chosen headers, a raw channel socket for malformed messages, and `connectPage` for what a page
 * would do. Tests of damage and restarts follow one pattern: start, write, close, change the file,
 * start again. The close matters, since a folder has one owner at a time.
 */
import { once } from 'node:events';
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { get, type OutgoingHttpHeaders } from 'node:http';
import { join } from 'node:path';
import { describe, expect, test, vi } from 'vitest';
import type { KeyValueStorage } from '../device.types';
import { connectPage, openChannelSocket, startTestHost, temporaryFolder } from '../testing/host-page';

/**
 * Gives the status whether the server answers normally or upgrades the connection; Node reports
 * the two through different events.
 */
function statusOf(url: string, headers: OutgoingHttpHeaders): Promise<number | undefined> {
  return new Promise((resolve, reject) => {
    get(url, { headers, agent: false }, (response) => resolve(response.resume().statusCode))
      .on('upgrade', (response, socket) => {
        // An upgraded socket is no longer managed by the HTTP client and would stay open.
        socket.destroy();
        resolve(response.statusCode);
      })
      .on('error', reject);
  });
}

describe('who is let in', () => {
  // Another site may link to the page itself, query included, but may not frame it, load it as a
  // script or link to a file behind it.
  test.each([
    ['the page itself', '', { 'sec-fetch-site': 'same-origin' }, 200],
    ['a link from another site', '?link=x', { 'sec-fetch-site': 'cross-site', 'sec-fetch-dest': 'document' }, 200],
    [
      'a link to anything but the page',
      'src/a.ts',
      { 'sec-fetch-site': 'cross-site', 'sec-fetch-dest': 'document' },
      403,
    ],
    ["another site's frame", '', { 'sec-fetch-site': 'cross-site', 'sec-fetch-dest': 'iframe' }, 403],
    ["another port's script tag", '', { 'sec-fetch-site': 'same-site', 'sec-fetch-dest': 'script' }, 403],
    ["another port's fetch", '', { origin: 'http://127.0.0.1:1' }, 403],
    ['a foreign name pointed at this machine', '', { host: 'evil.test' }, 403],
  ])('files: %s', async (_, path, headers, status) => {
    expect(await statusOf((await startTestHost()).url + path, headers)).toBe(status);
  });

  test('the channel opens only with the token, from our own origin and under our own name', async () => {
    const { url, token } = await startTestHost();
    const { origin, port } = new URL(url);
    // The given headers come last, so a case can add an origin or replace the host while the rest
    // stays a valid handshake.
    const upgrade = (given: string, headers: OutgoingHttpHeaders) =>
      statusOf(`${url}_device?token=${given}&page=a`, {
        connection: 'Upgrade',
        upgrade: 'websocket',
        'sec-websocket-version': '13',
        'sec-websocket-key': 'AAAAAAAAAAAAAAAAAAAAAA==',
        ...headers,
      });

    expect(await upgrade(token, { origin })).toBe(101);
    // As long as the real token, so it is refused for its content and not for its length.
    expect(await upgrade('x'.repeat(token.length), { origin })).toBe(403);
    expect(await upgrade('', { origin })).toBe(403);
    // A missing origin is refused too, even with the right token.
    expect(await upgrade(token, {})).toBe(403);
    expect(await upgrade(token, { origin: 'http://127.0.0.1:1' })).toBe(403);
    // Host and origin agree with each other here, so comparing just those two would let a foreign
    // name in.
    expect(await upgrade(token, { host: `evil.test:${port}`, origin: `http://evil.test:${port}` })).toBe(403);
  });

  test("a setting can't close the page's script", async () => {
    const host = await startTestHost({ buildConfig: { NAME: '</script><script>' } });
    // With no "<" at all, no setting can spell a closing tag inside the inline script.
    expect(host.pageScript).not.toContain('<');
  });
});

test('bad input gets an error, and the host carries on', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const host = await startTestHost();
  const socket = openChannelSocket(host);
  await once(socket, 'open');
  // Each entry is a call's name and its arguments. The first two are names that plain objects
  // inherit, so a careless lookup would find something; the others have wrong types, a path
  // outside the folder, bad SQL, unknown handles or bad addresses.
  const calls = [
    ['toString'],
    ['__proto__'],
    ['storage.setItem', 'key', 7],
    ['storage.removeMany', 'key'],
    ['sqlite.open', '../outside.db'],
    ['sqlite.execute', 'a.db', 'SELECT ?', [{}]],
    ['sqlite.execute', 'a.db', 'NONSENSE', []],
    ['sqlite.commit', 99],
    ['tcp.connect', 1, null],
    ['tcp.write', 1, 'text'],
    ['http.send', 1, { url: 'file:///etc/passwd', method: 'GET', headers: [] }, null],
    ['http.send', 1, { url: 'http://[', method: 'GET', headers: [], withCookies: true }, null],
    ['http.read', 5],
  ].map((call) => JSON.stringify([1, ...call]));

  // First come broken JSON, JSON of the wrong shape and binary messages that are too short or
  // senseless, then the calls.
  for (const message of ['{', 'null', '[]', Buffer.from([1]), Buffer.alloc(9, 255), ...calls]) {
    socket.send(message);
    // Waiting for each reply ties a failure to its message, and shows that the same socket still
    // answers after the one before.
    const [reply] = await once(socket, 'message');
    expect(JSON.parse(String(reply))[0], String(message)).toBe('failure');
  }

  // Not even UTF-8: that ends this page's channel, and nobody else's.
  socket.send(Buffer.from([0xff]), { binary: false });
  await once(socket, 'close');
  // A new page is served as usual, and none of the bad storage calls has left an entry.
  expect(await connectPage(host).storage.getAllKeys()).toEqual([]);
});

test('a data folder has one owner at a time, and a taken port does not keep it', async () => {
  const dataDir = temporaryFolder();
  const first = await startTestHost({ dataDir });
  await expect(startTestHost({ dataDir })).rejects.toThrow('Another device host is using');

  const otherDir = temporaryFolder();
  const port = Number(new URL(first.url).port);
  // The start fails on the port after a folder was named, so the next line succeeds only if that
  // folder was released.
  await expect(startTestHost({ dataDir: otherDir, port })).rejects.toThrow('BRIVEL_HOST_PORT');
  await startTestHost({ dataDir: otherDir });

  await first.close();
  await startTestHost({ dataDir });
});

test.each([
  ['cut in half', (file: Buffer) => file.subarray(0, file.length / 2)],
  ['overwritten', (file: Buffer) => Buffer.alloc(file.length, 'x')],
  ['cut down to nothing', () => Buffer.alloc(0)],
])('secrets that were %s are set aside, and new ones are kept', async (_, damage) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const dataDir = temporaryFolder();
  const path = join(dataDir, 'secrets.db');
  const first = await startTestHost({ dataDir });
  // A hundred values of 100 characters need more than one page of the file, so cutting it in half
  // really loses content.
  for (let index = 0; index < 100; index++)
    await connectPage(first, 'a').secrets?.setItem(`k${index}`, 'x'.repeat(100));
  await first.close();
  writeFileSync(path, damage(readFileSync(path)));

  // Two rounds, because the file that replaced the damaged one must itself open at the next start.
  for (const token of ['one', 'two']) {
    const host = await startTestHost({ dataDir });
    const { secrets } = connectPage(host);
    await secrets?.setItem('token', token);
    expect(await secrets?.getItem('token')).toBe(token);
    // The old secrets are gone for good: they are set aside, not repaired.
    expect(await secrets?.getItem('k1')).toBeNull();
    await host.close();
  }
});

/**
 * One whole run of a host. Closing it lets the test edit the file and the next run own the folder.
 */
async function storeForTest(dataDir: string, work: (storage: KeyValueStorage) => Promise<void>) {
  const host = await startTestHost({ dataDir });
  await work(connectPage(host).storage);
  await host.close();
}

test('a stored file that is no database any more stays, and each start finds the one in its place', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const dataDir = temporaryFolder();
  const path = join(dataDir, 'storage.db');
  const damaged = 'x'.repeat(8192);
  writeFileSync(path, damaged);
  // The first start finds nothing and stores "one"; the second must find "one", which shows that
  // both used the same substitute file.
  for (const [before, after] of [
    [null, 'one'],
    ['one', 'two'],
  ] as const) {
    await storeForTest(dataDir, async (storage) => {
      expect(await storage.getItem('person')).toBe(before);
      await storage.setItem('person', after);
    });
  }
  // Unlike damaged secrets, this file keeps its name and its bytes.
  expect(readFileSync(path, 'utf8')).toBe(damaged);
});

test('a stored file with a bad page is not replaced, since the rest of it can still be read', async () => {
  const dataDir = temporaryFolder();
  const path = join(dataDir, 'storage.db');
  await storeForTest(dataDir, (storage) => storage.setItem('person', 'one'));
  // All of the first page but the file's own header.
  writeFileSync(path, readFileSync(path).fill('x', 100, 4096));
  // The untouched first 100 bytes still mark the file as a database, so the error reaches the page
  // instead of an empty storage that would hide the remaining data.
  await storeForTest(dataDir, (storage) => expect(storage.getItem('person')).rejects.toThrow('malformed'));
});

test('a page whose channel broke carries on; one whose host is gone is told so', async () => {
  const host = await startTestHost();
  const page = connectPage(host);
  const database = await page.sqlite.open('a.db');
  page.goAway();
  // Calls may fail until the channel is back, hence the retries. The database object from before
  // the break must work again without a new `open`.
  await vi.waitFor(() => database.execute('SELECT 1'));

  await host.close();
  await expect(page.storage.getItem('a')).rejects.toThrow('The device host is not running.');
});

test('the newest page takes the device over, and an older one can neither go on nor come back', async () => {
  const host = await startTestHost();
  const [asleep, older, newest] = [connectPage(host, 'a'), connectPage(host, 'b'), connectPage(host, 'c')];
  await asleep.storage.setItem('person', 'first');
  // Leaves before the others arrive, so it learns that it was replaced only when it tries to
  // return.
  asleep.goAway();
  await older.storage.setItem('person', 'second');
  await newest.storage.setItem('person', 'third');

  for (const page of [asleep, older]) {
    // The result is not awaited, because what counts is the notice. The stored "third" below shows
    // that neither removal got through.
    void page.storage.removeItem('person');
    await vi.waitFor(() => expect(page.onReplaced).toHaveBeenCalledOnce());
  }
  expect(await newest.storage.getItem('person')).toBe('third');
  expect(newest.onReplaced).not.toHaveBeenCalled();
});

test('storage keeps any key and large values exactly, in the order of the calls', async () => {
  const { storage } = connectPage(await startTestHost());
  // Chosen to collide or break if a key were cut at a NUL, used as a path, pasted into SQL or used
  // as a property name. The two lone surrogates would become the same replacement character in
  // plain UTF-8.
  const keys = ['', '../a/b', 'nul\0a', 'nul\0b', '\ud800', '\ud801', '__proto__', "'; DROP TABLE entries"];
  for (const key of keys) await storage.setItem(key, `${key}é`);
  for (const key of keys) expect(await storage.getItem(key)).toBe(`${key}é`);
  expect((await storage.getAllKeys()).sort()).toEqual(keys.toSorted());

  // The receipt sign takes two UTF-16 units, so this is four million units, with quotes and line
  // breaks that JSON has to escape.
  const large = '🧾"\n'.repeat(1_000_000);
  // Started together, these leave the large text only if they run in the order of the calls: a
  // late removal would delete it, and a late first write would leave "old".
  await Promise.all([
    storage.setItem('large', 'old'),
    storage.removeMany([...keys, 'large']),
    storage.setItem('large', large),
  ]);
  expect(await storage.getAllKeys()).toEqual(['large']);
  expect((await storage.getItem('large')) === large).toBe(true);
  await storage.removeItem('large');
  expect(await storage.getItem('large')).toBeNull();
});

test('secrets rest encrypted and private, and a PIN can only be checked', async () => {
  const dataDir = temporaryFolder();
  const { secrets } = connectPage(await startTestHost({ dataDir }));
  await secrets.setItem('token', 'bearer-of-news');
  await secrets.saveOfflinePin('ana', '482916');

  expect(await secrets.getItem('token')).toBe('bearer-of-news');
  expect(await secrets.verifyOfflinePin('ana', '482916')).toBe(true);
  expect(await secrets.verifyOfflinePin('ana', '482917')).toBe(false);
  expect(await secrets.verifyOfflinePin('ben', '482916')).toBe(false);
  // A PIN can't be read back as a secret, neither under the person's name nor under a prefixed
  // one.
  expect([await secrets.getItem('ana'), await secrets.getItem('pin.ana')]).toEqual([null, null]);

  const files = readdirSync(dataDir).filter((name) => name.startsWith('secrets'));
  // The host is still running, so fresh writes may be in this side file; a search of the main file
  // alone could miss them.
  expect(files).toContain('secrets.db-wal');
  for (const name of files) {
    // Latin-1 gives one character per byte, so plain text can be searched for in a binary file.
    expect(readFileSync(join(dataDir, name), 'latin1')).not.toMatch(/bearer-of-news|482916/);
  }
  // Lists the names that grant any right to group or others, so a failure shows which they are.
  expect(readdirSync(dataDir).filter((name) => statSync(join(dataDir, name)).mode & 0o077)).toEqual([]);

  // The removal must not overtake the slow hash.
  await Promise.all([secrets.saveOfflinePin('ana', '111111'), secrets.removeItem('ana')]);
  // Had the removal run first, the PIN saved after it would still be accepted.
  expect(await secrets.verifyOfflinePin('ana', '111111')).toBe(false);
});
