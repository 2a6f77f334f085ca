/*
 * Follows one cash sale in the built-in dispensary demo from the scanned code to the order's own
 * screen. The guest is attached before the scan and again after the sale, because the history is
 * reached through the order setup of whichever guest is attached. The amount due links the two
 * halves: it is read when the sale finishes and looked for again on the Orders tab.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startApp } from './support';
import { showCategory } from './support/day';
import { cashierAt, limits, scan, sheet } from './support/sale';
import { button } from './support/sign-in';
import { confirmDialog, unlockRegister } from './support/workday';

test('the dispensary demo sells a scanned package, knows no other code, and finds the sale in the guest’s history', async () => {
  const app = await startApp();
  onTestFinished(app.stop);
  const page = await app.openPage();
  const cashier = cashierAt(page);
  await button(page, 'Dispensary demo').click();
  await unlockRegister(page);
  await button(page, 'Close RLD product import').click();
  await cashier.attachGuest('Elena Montoya');

  // It stands in another category.
  await showCategory(page, 'Deli Style Cannabis');
  await scan(page, 'DEMO-RLD-1');
  await sheet(page, 'Mesa Sunrise 1g').waitFor();
  await cashier.pressButton('Add to cart');
  await limits(page).getByText('Flower: 1 g').waitFor();

  await scan(page, 'DEMO-RLD-0');
  await page.getByText('Coupon not available').waitFor();
  await confirmDialog(page, 'OK');

  await cashier.tenderCash('1000');
  // The tendered digits count as cents: 1000 is $10.00, and 10.00 - 9.68 leaves 0.32.
  expect(await cashier.finish()).toMatchObject({ due: '$9.68', change: '$0.32' });

  // The sale is now the newest in her history, which leads to the order's own screen.
  await cashier.attachGuest('Elena Montoya');
  await cashier.pressButton('Order setup');
  await cashier.pressButton('View customer activity for Elena Montoya');
  await page
    .getByRole('button', { name: /^View order / })
    .first()
    .click();
  await page.getByRole('button', { name: /^Open full order / }).click();
  await page.getByRole('tab', { name: 'Orders', selected: true }).waitFor();
  await page.getByText('$9.68').filter({ visible: true }).first().waitFor();
  // The order must stand on the tab itself, with no dialog of the history left over it.
  expect(await page.getByRole('dialog').count()).toBe(0);
});
