/*
 * Pays one order in three parts and follows the cents through each of them. An order of three
 * tacos is put straight into the service's data, one taco is moved to a check of its own, printed
 * and paid in cash, and the rest is halved between card and cash. The amounts on the buttons
 * depend on what has been paid before, so the steps can't change places. In between, the focus is
 * checked after the page has changed under the keyboard.
 */
import { createOrder } from '@brivel/demo';
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { openAppAtCounter } from './support/counter';
import { openRegister } from './support/register';
import { button, signInWithPassword } from './support/sign-in';
import { confirmDialog, unlockRegister } from './support/workday';

const expectFocusOn = (control: Locator) =>
  expect.poll(() => control.evaluate((element) => element === document.activeElement)).toBe(true);

test('one guest pays a printed check of their own, the rest is paid by amount, and the order is closed', async () => {
  const { email, tenant } = testAccount('ready');
  const { service, counter, page } = await openAppAtCounter();
  const orderDetails = [{ productId: 1, productName: 'Street Tacos', basePrice: 9.5, quantity: 3 }];
  // Three at 9.50 make 28.50, and 2.35 tax brings that to 30.85.
  const order = createOrder(service.business(tenant).demo(), { orderDetails, tax: 2.35, totalAmount: 30.85 });
  const inCheck = (label: string, name: string) =>
    page.getByRole('group', { name: label }).getByRole('button', { name, exact: true });
  await signInWithPassword(page, email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);
  await page.getByRole('tab', { name: 'Orders', exact: true }).click();
  await page.getByRole('button', { name: `#${order.id}` }).click();

  await button(page, 'Split by Item').click();
  await button(page, 'Move part of Street Tacos').click();
  await button(page, '1').click();
  await inCheck('Check 2', 'Print').click();
  // One of three tacos bears a third of the tax: 2.35 / 3 is 0.78 rounded, and 9.50 + 0.78 =
  // 10.28. The `s` flag lets the pattern run across the receipt's lines.
  await expect
    .poll(counter.receiptPrinter.texts, { timeout: 30_000 })
    .toEqual([expect.stringMatching(/Street Tacos.*Subtotal: \$9\.50.*\$0\.78.*Total: \$10\.28/s)]);
  await inCheck('Check 2', 'Charge').click();
  await confirmDialog(page, 'Cash');
  await page.getByText(/^Check \d charged successfully\.$/).waitFor();
  await button(page, 'Back').click();
  // The order is read again without leaving its page, or the keyboard would start from the top.
  await expectFocusOn(button(page, 'Split by Item'));

  await button(page, 'Split by Amount').click();
  // 30.85 - 10.28 leaves 20.57. Half of that is 10.285, offered as 10.29, so the last part is
  // 10.28.
  await button(page, 'Half ($10.29)').click();
  await button(page, 'Card $10.29').click();
  await expectFocusOn(page.getByRole('textbox', { name: 'Amount' }));
  await button(page, 'Full ($10.28)').click();
  await button(page, 'Cash $10.28').click();
  await button(page, 'Done').click();
  await button(page, 'Refund').waitFor();
  // The three payments add up to 30.85 again, so no cent is lost or charged twice by the rounding.
  expect(order).toMatchObject({ paid: true, orderPayments: [{ amount: 10.28 }, { amount: 10.29 }, { amount: 10.28 }] });
});
