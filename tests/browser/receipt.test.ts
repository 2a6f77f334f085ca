import { PRINTER_SETTING_KEYS } from '@brivel/printing';
import { printOnPaper } from '@brivel/receipts/testing/paper-printer';
import { listenForTest } from '@brivel/device/testing/peers';
import { createServer } from 'node:net';
import { expect, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { openRegister } from './support/register';
import { cashierAt } from './support/sale';
import { openAppWithService, signInWithPassword } from './support/sign-in';
import { storeEntries } from './support/stored-entries';
import { confirmDialog, enterPin, OWNER_PIN, unlockRegister } from './support/workday';

async function startNetworkPrinter() {
  const receipts: string[] = [];
  const server = createServer((socket) => {
    const chunks: Buffer[] = [];
    socket.on('data', (chunk) => chunks.push(chunk));
    socket.on('end', () => receipts.push(printOnPaper(Buffer.concat(chunks), 'escpos').join('\n')));
  });
  return { receipts, port: await listenForTest(server) };
}

test('a cash sale comes out of the network printer once, with what was charged, also without a connection', async () => {
  const { receipts, port } = await startNetworkPrinter();
  const { app, service, page } = await openAppWithService();
  storeEntries(app, {
    [PRINTER_SETTING_KEYS.TCP_HOST]: '127.0.0.1',
    [PRINTER_SETTING_KEYS.TCP_PORT]: String(port),
    [PRINTER_SETTING_KEYS.AUTO_PRINT]: '1',
  });
  const cashier = cashierAt(page);
  await signInWithPassword(page, testAccount('ready').email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);

  await cashier.add('Street Tacos');
  await cashier.chooseTable('2');
  await cashier.tenderCash('2000');
  expect(await cashier.finish()).toMatchObject({ due: '$11.99' });
  await expect
    .poll(() => receipts, { timeout: 30_000 })
    .toEqual([expect.stringMatching(/Street Tacos.*Total: +\$11\.99/s)]);

  service.disturb({ kind: 'unreachable' });
  await page.setConnected(false);
  await enterPin(page, OWNER_PIN);
  await confirmDialog(page, 'I understand — enable offline');
  await cashier.add('Green Chile Burrito');
  await cashier.tenderCash('2000');
  await confirmDialog(page, 'Cash received');
  expect(await cashier.finish()).toMatchObject({ due: '$14.52' });
  await expect
    .poll(() => receipts.slice(1), { timeout: 30_000 })
    .toEqual([expect.stringMatching(/Green Chile Burrito.*Total: +\$14\.52/s)]);
});
