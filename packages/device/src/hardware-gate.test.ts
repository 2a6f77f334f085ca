/*
 * The gate is tried on fakes and on one real local server, which would notice a connection. `shop`
 * returns both sides: calls go through `gated`, and what got through is read from `real`.
 */
import { createServer } from 'node:net';
import { expect, test, vi } from 'vitest';
import { gateHardware } from './hardware-gate';
import { nodeTcp } from './host/tcp';
import { createFakeCardReader, createFakeKeyedCard, createFakePrinters, createFakeStarPrinters } from './testing';
import { createLatch, listenForTest } from './testing/peers';

function shop() {
  const real = {
    tcp: nodeTcp,
    printers: createFakePrinters(),
    starPrinters: createFakeStarPrinters(),
    cardReader: createFakeCardReader(),
    keyedCard: createFakeKeyedCard(),
  };
  return { real, gated: gateHardware(real) };
}

test('while the gate is shut nothing reaches a socket, a printer or a reader, but each can be let go', async () => {
  const { real, gated } = shop();
  const onConnection = vi.fn();
  const port = await listenForTest(createServer(onConnection));
  // Opened and initialized before the gate shuts, so that there is something to let go afterwards.
  const star = gated.starPrinters?.createPrinter('10.0.0.9');
  await star?.open();
  await gated.cardReader.initialize();
  gated.hardwareGate.shutWhile(() => true);

  const socket = gated.tcp.connect({ host: '127.0.0.1', port, timeoutMs: 1000 });
  // A shut gate still hands out a socket; the failure arrives in the write's callback.
  expect(await new Promise((done) => socket.write('receipt', done))).toBeInstanceOf(Error);
  await expect(gated.printers?.printBase64(1, 2, 'AA==')).rejects.toThrow('The demo does not use');
  await expect(star?.printRawData([7])).rejects.toThrow('The demo does not use');
  // Card calls resolve with an `error` where printer calls reject.
  expect((await gated.cardReader.confirmPaymentIntent({ status: 'requiresConfirmation' })).error).toBeDefined();
  expect((await gated.keyedCard.confirm()).error).toBeDefined();
  await star?.dispose();
  await gated.cardReader.cancelCollectPaymentMethod();

  expect(onConnection).not.toHaveBeenCalled();
  expect([real.printers.jobs, real.keyedCard.confirmed]).toEqual([[], 0]);
  expect(real.starPrinters.calls).toEqual(['open 10.0.0.9', 'dispose 10.0.0.9']);
  expect(real.cardReader.calls.map(({ name }) => name)).toEqual(['initialize', 'cancelCollectPaymentMethod']);
});

test("one printer's jobs go one at a time, past a failed one, and don't hold up another printer", async () => {
  const { real, gated } = shop();
  const jam = createLatch();
  real.printers.accept = vi
    .fn(() => Promise.resolve(true))
    .mockImplementationOnce(async () => {
      await jam.opened;
      throw new Error('Paper jam');
    });

  const receipt = gated.printers?.printBase64(1, 2, 'AQ==');
  const pulse = gated.printers?.printBase64(1, 2, 'Ag==');
  // This finishes while the first job is still stuck behind the latch, so the other printer has
  // its own queue.
  await gated.printers?.printBase64(1, 3, 'Aw==');
  jam.open();
  await expect(receipt).rejects.toThrow('Paper jam');
  await pulse;
  // Job 1 failed and left no entry. Job 3 went to the free printer, and job 2 had to wait for the
  // jam to end.
  expect(real.printers.jobs.map(({ bytes }) => bytes[0])).toEqual([3, 2]);
});
