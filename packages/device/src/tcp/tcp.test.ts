import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { connect, createServer, type Socket } from 'node:net';
import { setTimeout as delay } from 'node:timers/promises';
import { describe, expect, onTestFinished, test } from 'vitest';
import { createAndroidTcp } from '../android/hardware/tcp';
import type { TcpSocket } from '../device.types';
import { device } from '../platform';
import { connectPage, startTestHost } from '../testing/host-page';
import { createNativeTcp } from '../testing/native-tcp';
import { createLatch, listenForTest } from '../testing/peers';
import { createTcp } from './tcp';

const at = (port: number, timeoutMs = 5000) => ({ host: '127.0.0.1', port, timeoutMs });

/** All events of a socket, once it has closed. */
function eventsOf(socket: TcpSocket): Promise<string[]> {
  const events: string[] = [];
  socket.on('connect', () => events.push('connect'));
  socket.on('data', (bytes) => events.push(`data ${Buffer.from(bytes).toString('hex')}`));
  socket.on('error', (error) => events.push(`error ${error.message}`));
  return new Promise((resolve) => socket.on('close', () => resolve(events)));
}

const write = (socket: TcpSocket, data: Uint8Array | string) =>
  new Promise<Error | undefined>((resolve) => socket.write(data, resolve));

/** A port that leaves a connection unanswered: its process accepts nothing and its backlog is full. */
async function silentPort(): Promise<number> {
  const script = `const server = require('net').createServer().listen({ port: 0, host: '127.0.0.1', backlog: 1 }, () => {
    require('fs').writeSync(1, String(server.address().port));
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 60000);
    process.exit();
  })`;
  const peer = spawn(process.execPath, ['-e', script]);
  const port = Number((await once(peer.stdout, 'data'))[0]);
  const backlog = Array.from({ length: 8 }, () => connect(port, '127.0.0.1'));
  onTestFinished(() => {
    for (const socket of backlog) socket.destroy();
    peer.kill('SIGKILL');
  });
  await Promise.race(backlog.map((socket) => once(socket, 'connect')));
  return port;
}

describe.each([
  ['in the process', async () => device.tcp],
  ['through the host', async () => connectPage(await startTestHost()).tcp],
  ['on Android', async () => createAndroidTcp(createNativeTcp())],
])('%s', (_, getTcp) => {
  test('sends bytes and text in order, and hears the answer after a half-close', async () => {
    const echo = createServer({ allowHalfOpen: true }, (peer) => {
      const chunks: Buffer[] = [];
      peer.on('data', (chunk) => chunks.push(chunk)).on('end', () => peer.end(Buffer.concat(chunks)));
    });
    const socket = (await getTcp()).connect(at(await listenForTest(echo)));
    socket.write(Uint8Array.of(0x1b, 0x00, 0xff));
    socket.write('é');
    socket.end();
    expect(await eventsOf(socket)).toEqual(['connect', 'data 1b00ffc3a9']);
  });

  test('a finished write reaches a slow, talking printer after destroy', async () => {
    const accepted = createLatch<Socket>();
    const port = await listenForTest(createServer({ pauseOnConnect: true, allowHalfOpen: true }, accepted.open));
    const socket = (await getTcp()).connect(at(port));
    const events = eventsOf(socket);
    expect(await write(socket, new Uint8Array(300_000))).toBeUndefined();
    socket.destroy();
    expect(await events).toEqual(['connect']);
    expect(await write(socket, 'late')).toBeInstanceOf(Error);

    const printer = await accepted.opened;
    await delay(50);
    printer.write('status');
    await delay(50);
    let received = 0;
    for await (const chunk of printer) received += chunk.length;
    expect(received).toBe(300_000);
  });

  test('a peer that never answers fails at the time-out, and so does the write that waited', async () => {
    const socket = (await getTcp()).connect(at(await silentPort(), 200));
    const [events, failure] = await Promise.all([eventsOf(socket), write(socket, 'receipt')]);
    expect(events).toEqual([expect.stringMatching(/^error .* timed out/)]);
    expect(failure?.message).toMatch('timed out');
  });

  test.each([
    ['a closed port', 1, 'ECONNREFUSED'],
    ['an impossible port', 70_000, 'Port should be'],
  ])('%s is an error event', async (_, port, message) => {
    expect(await eventsOf((await getTcp()).connect(at(port)))).toEqual([expect.stringContaining(message)]);
  });
});

test("an address with the zeros of a printer's own printout means the same printer", () => {
  const dialled: string[] = [];
  const { connect: dial } = createTcp(({ host }) => {
    dialled.push(host);
    return { write() {}, end() {}, destroy() {} };
  });
  for (const host of ['192.168.000.012', '10.0.0.100', 'bar-010.local']) dial({ ...at(9100), host }).destroy();
  expect(dialled).toEqual(['192.168.0.12', '10.0.0.100', 'bar-010.local']);
});

test("a page's sockets end with it", async () => {
  const accepted = createLatch<Socket>();
  const page = connectPage(await startTestHost());
  const events = eventsOf(page.tcp.connect(at(await listenForTest(createServer(accepted.open)))));
  const peer = await accepted.opened;
  page.goAway();
  await once(peer.resume(), 'end');
  expect(await events).toContainEqual(expect.stringContaining('The device host is not running.'));
});
