import { once } from 'node:events';
import { connect } from 'node:net';
import { asRecord } from '@brivel/core/values';
import type { CounterCallName } from '@brivel/device';
import { buildEscPosFromPlainText } from '@brivel/receipts';
import { expect, onTestFinished, test } from 'vitest';
import { codesOnLabel, startTestCounter, type TestCounter } from '.';

const LABEL = '^XA\n^PW406\n^LL203\n^FO30,40^BY2^BCN,80,N^FDLOT-42^FS\n^PQ2\n^XZ';

async function counterForTest(words: readonly string[] | null = null): Promise<TestCounter> {
  const counter = await startTestCounter({ words });
  onTestFinished(counter.close);
  return counter;
}

async function send({ host, port }: { host: string; port: number }, job: Uint8Array | string): Promise<void> {
  await once(connect(port, host).end(job).resume(), 'close');
}

async function call({ cardReader }: TestCounter, name: CounterCallName, params: object = {}) {
  const reply = await fetch(`${cardReader.url}/${name}`, { method: 'POST', body: JSON.stringify(params) });
  return asRecord(await reply.json());
}

async function readyToCollect(counter: TestCounter) {
  await call(counter, 'connectReader', { reader: { serialNumber: 'COUNTER-1' } });
  return call(counter, 'createPaymentIntent', { amount: 500, currency: 'usd', offlineBehavior: 'prefer_online' });
}

test('a printer prints a job, half of a cut one, and nothing while it is off', async () => {
  const { receiptPrinter: printer } = await counterForTest();
  const job = buildEscPosFromPlainText(`First\n${'Item\n'.repeat(40)}Last`, { openDrawer: true });

  await send(printer, '');
  await send(printer, job);
  printer.set({ fault: 'cut' });
  await expect(send(printer, job)).rejects.toThrow('ECONNRESET');
  await printer.switchOff();
  await expect(send(printer, job)).rejects.toThrow('ECONNREFUSED');

  expect(printer.papers).toMatchObject([
    { text: expect.stringMatching(/^First.*Last/s), drawerPulses: 1, problem: null },
    { text: expect.stringMatching(/^First[^L]*$/), problem: 'Cut off in the middle.' },
  ]);
});

test('labels come out by their copies and scan, and the page draws them and previews', async () => {
  const { labelPrinter, url } = await counterForTest();
  await send(labelPrinter, `^XA^MMT^XZ${LABEL}^XA^FO1,1^FDnever ended`);
  await expect.poll(() => labelPrinter.labels).toEqual([LABEL, LABEL]);
  expect(await codesOnLabel(LABEL)).toEqual(['LOT-42']);

  const widthOf = async (reply: Promise<Response>) => Buffer.from(await (await reply).arrayBuffer()).readUInt32BE(16);
  expect(await widthOf(fetch(`${url}/labels/1.png`))).toBe(406);
  expect(await widthOf(fetch(`${url}/v1/printers/8dpmm/labels/3x2/0/`, { method: 'POST', body: LABEL }))).toBe(609);
});

test('labels come out in the order of their connections, whichever closes first', async () => {
  const { labelPrinter } = await counterForTest();
  const open = connect(labelPrinter.port, labelPrinter.host);
  await once(open, 'connect');
  await send(labelPrinter, '^XA^FO1,1^FD2^FS^XZ');
  open.end('^XA^FO1,1^FD1^FS^XZ');
  await expect.poll(() => labelPrinter.labels.join()).toMatch(/FD1.*FD2/);
});

test('the page sets only what it offers, and shows what was printed as text', async () => {
  const { url, scale, kitchenPrinter } = await counterForTest();
  const set = async (path: string, body: string) => (await fetch(`${url}/${path}`, { method: 'PUT', body })).status;
  expect([await set('scale/grams', '3.5'), await set('scale/fault', '"melted"')]).toEqual([200, 400]);
  expect(scale.getState()).toMatchObject({ grams: 3.5, fault: 'none' });

  await send(kitchenPrinter, 'No <img> onions');
  await expect.poll(async () => (await fetch(`${url}/panels`)).text()).toContain('No &#60;img&#62; onions');
});

test('a card that hangs waits until it is cancelled or presented, and is never charged twice', async () => {
  const counter = await counterForTest();
  const { cardReader } = counter;
  const open = await readyToCollect(counter);
  async function collectUntil(end: () => unknown) {
    const collecting = call(counter, 'collectPaymentMethod', open);
    await expect.poll(() => cardReader.getState().isWaitingForCard).toBe(true);
    await end();
    return collecting;
  }

  cardReader.set({ card: 'hangs' });
  expect(await collectUntil(() => call(counter, 'cancelCollectPaymentMethod'))).toMatchObject({
    error: { code: 'CANCELED' },
  });
  const read = await collectUntil(() => cardReader.set({ card: 'approves' }));
  expect(await call(counter, 'confirmPaymentIntent', read)).toMatchObject({ paymentIntent: { status: 'succeeded' } });
  expect(await call(counter, 'confirmPaymentIntent', read)).toHaveProperty('error');
  expect(cardReader.charged).toHaveLength(1);
});

test('in other words, a weight and a decline mean the same', async () => {
  const forms = ['counter-scale-kilograms', 'counter-scale-cr', 'counter-scale-halves', 'counter-card-bare-decline'];
  const counter = await counterForTest(forms);
  counter.scale.set({ grams: 12.5 });
  const socket = connect(counter.scale.port, counter.scale.host).setEncoding('latin1');
  let heard = '';
  socket.on('data', (text) => (heard += text)).write('IP\r');
  await expect.poll(() => heard).toMatch(/^ +0\.01250 +kg +\r$/);
  socket.destroy();

  counter.cardReader.set({ card: 'declines' });
  const read = await call(counter, 'collectPaymentMethod', await readyToCollect(counter));
  const { error } = await call(counter, 'confirmPaymentIntent', read);
  expect(error).toMatchObject({ apiError: { declineCode: 'insufficient_funds' } });
  expect(error).not.toHaveProperty('paymentIntent');
  await expect(startTestCounter({ words: ['counter-scale-stones'] })).rejects.toThrow('No form has the name');
});

test('a payment stored offline gets its id later, and a register that was away is told', async () => {
  const counter = await counterForTest();
  counter.cardReader.set({ card: 'storesOffline' });
  const read = await call(counter, 'collectPaymentMethod', await readyToCollect(counter));
  expect(await call(counter, 'confirmPaymentIntent', read)).toMatchObject({
    paymentIntent: { id: null, offlineDetails: { requiresUpload: true } },
  });
  expect(await call(counter, 'getOfflineStatus')).toHaveProperty('status.sdk.offlinePaymentAmountsByCurrency.usd', 500);

  counter.cardReader.set({ card: 'approves' });
  const { lastNotice } = await call(counter, 'initialize', { token: 'pst_test' });
  expect((await call(counter, 'notices', { after: lastNotice })).notices).toContainEqual({
    type: 'paymentForwarded',
    paymentIntent: expect.objectContaining({ id: expect.stringMatching(/^pi_/), amount: 500 }),
  });
});
