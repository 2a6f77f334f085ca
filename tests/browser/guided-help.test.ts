/*
 * Takes a cashier twice through the guide for a receipt printer, against a counter that records
 * what is printed. The first round starts from the device page with a connection and ends in a
 * resolved guide. The second starts after a cash payment, in Spanish, and loses the connection
 * midway. The register stays the same throughout, so pages printed in the first round still count
 * in the second.
 */
import { LOCALE_STORAGE_KEY } from '@brivel/core';
import { settingsOf } from '@brivel/demo';
import { expect, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { openAppAtCounter } from './support/counter';
import { openRegister } from './support/register';
import { cashierAt } from './support/sale';
import { button, signInWithPassword } from './support/sign-in';
import { storeEntries } from './support/stored-entries';
import { confirmDialog, enterPin, OWNER_PIN, unlockRegister } from './support/workday';

test('a silent printer is led to a test page: by the guide itself, and in Spanish without a connection', async () => {
  const { app, service, counter, page } = await openAppAtCounter();
  const { email, tenant } = testAccount('ready');
  const { host, port } = counter.receiptPrinter;
  // Entered before the sign-in, with the address at which the test's own printer listens.
  settingsOf(service.business(tenant).demo()).printers.push({
    id: 1,
    stationId: 1,
    displayName: 'Counter',
    ipAddress: host,
    port,
  });
  await signInWithPassword(page, email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);
  await page.getByRole('tab', { name: 'Device', exact: true }).click();
  await page.getByRole('button', { name: /^Help/ }).click();

  await page.getByRole('button', { name: /Set up a receipt printer/ }).click();
  await page.getByRole('radio', { name: 'Network cable or Wi-Fi' }).click();
  await button(page, 'Continue').click();
  await page.getByText('Saved printer: on record.').waitFor();
  await button(page, 'Continue').click();
  await button(page, 'Print a test receipt').click();
  // Exactly one page may have been printed, since the array has to match as a whole.
  await expect.poll(() => counter.receiptPrinter.texts()).toEqual([expect.stringContaining('BRIVEL GUIDED TEST')]);
  await button(page, 'Yes, I observed it working').click();
  await button(page, 'Continue').click();
  await button(page, 'Verified: mark resolved').click();
  await button(page, 'Guide completed').waitFor();

  // The stored language is changed behind the running page, so the reload is needed for it to be
  // picked up.
  storeEntries(app, { [LOCALE_STORAGE_KEY]: 'es' });
  await page.reload();
  await unlockRegister(page);
  const cashier = cashierAt(page);
  await page
    .getByRole('button', { name: /^Street Tacos/ })
    .first()
    .click();
  await button(page, 'Agregar al carrito').click();
  await cashier.chooseTable('2');
  await cashier.tenderCash('2000');
  await page.getByText('Guided troubleshooting').click();
  await button(page, 'Continuar').click();
  await page.getByText('Progreso 2 / 3').waitFor();

  service.disturb({ kind: 'unreachable' });
  await page.setConnected(false);
  await enterPin(page, OWNER_PIN);
  await confirmDialog(page, 'I understand — enable offline');
  await page.getByText(/^Guardado en este dispositivo/).waitFor();
  await button(page, 'Abrir configuración de impresoras').click();
  await button(page, 'Print test receipt').click();
  // Receipts of the sale are left out by their product, and the search ignores case. The page from
  // the first round is still among the texts, so two means that one more was printed offline.
  const testPages = () =>
    counter.receiptPrinter.texts().filter((text) => /test/i.test(text) && !text.includes('Street Tacos'));
  await expect.poll(testPages, { timeout: 30_000 }).toHaveLength(2);
});
