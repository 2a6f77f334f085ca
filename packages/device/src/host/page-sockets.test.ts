import { createServer } from 'node:net';
import { setTimeout as delay } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { listenForTest } from '../testing/peers';
import { createPageSockets } from './page-sockets';

test("a peer waits while the page doesn't read, and loses nothing", async () => {
  const total = 20_000_000;
  const port = await listenForTest(createServer((peer) => peer.end(Buffer.alloc(total))));
  const unsent: (() => void)[] = [];
  let isReading = false;
  let taken = 0;
  const { handlers } = createPageSockets(([, , , chunk], onSent = () => {}) => {
    if (chunk instanceof Uint8Array) taken += chunk.length;
    if (isReading) onSent();
    else unsent.push(onSent);
  });

  await handlers['tcp.connect'](1, { host: '127.0.0.1', port, timeoutMs: 5000 });
  await expect.poll(() => taken, { timeout: 10_000 }).toBeGreaterThanOrEqual(1_000_000);
  await delay(200);
  expect(taken).toBeLessThan(1_200_000);

  isReading = true;
  for (const onSent of unsent) onSent();
  await expect.poll(() => taken, { timeout: 10_000 }).toBe(total);
});
