import { createServer, type Socket } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { expect, test, vi } from 'vitest';
import { nodeTcp } from '../host/tcp';
import { createLatch, listenForTest } from '../testing/peers';
import { createStarLinePrinters } from './star-line-printers';

async function listeningPrinter() {
  const connection = createLatch<Socket>();
  const star = createStarLinePrinters(nodeTcp, await listenForTest(createServer(connection.open)));
  return { star, printer: star.createPrinter('127.0.0.1'), connection: connection.opened };
}

test('a document arrives once, as Star Line commands, and its text can give none', async () => {
  const { star, printer, connection } = await listeningPrinter();
  const command = await star.buildCommand({
    operations: [
      { type: 'align', value: 'center' },
      { type: 'size', width: 2, height: 1 },
      { type: 'bold', value: true },
      { type: 'text', value: 'Piña €5 日\u001bd\u0007\n' },
      { type: 'barcode', value: '5%A', dots: 2, height: 12 },
      { type: 'qr', value: 'é', cellSize: 6 },
      { type: 'feed', lines: 2 },
      { type: 'cut' },
    ],
    openDrawer: true,
  });
  await printer.open();
  const spool = { isRetryEnabled: false, timeoutSeconds: 60, note: 'Brivel' };
  await expect(printer.print(command, spool)).rejects.toMatchObject({ name: 'StarIO10UnsupportedModelError' });
  await printer.print(command);
  await printer.close();

  expect((await buffer(await connection)).toString('latin1').split('\u001b').slice(1)).toEqual([
    '@',
    '\x1dt\x20',
    '\x1da\x01',
    'W\x01',
    'h\x00',
    'EPi\xf1a \x805 ? d \n',
    'b\x06\x02\x01\x605%0A\x1e',
    '\x1dyS0\x02',
    '\x1dyS1\x01',
    '\x1dyS2\x06',
    '\x1dyD1\x00\x02\x00\xc3\xa9',
    '\x1dyP\n\n',
    'd\x03',
    '\x07\x0b\x37\x07',
  ]);
});

test('a connection that the printer dropped is "not opened", and no status is made up', async () => {
  const { printer, connection } = await listeningPrinter();
  await printer.open();
  await expect(printer.getStatus()).rejects.toThrow('cannot read');
  (await connection).destroy();
  await vi.waitFor(() => expect(printer.getStatus()).rejects.toThrow('Not opened.'));
  await expect(printer.printRawData([7])).rejects.toMatchObject({ name: 'StarIO10InvalidOperationError' });
});
