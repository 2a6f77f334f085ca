import { expect, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { openAppAtCounter } from './support/counter';
import { openRegister } from './support/register';
import { cashierAt } from './support/sale';
import { button, field, signInWithPassword } from './support/sign-in';
import { confirmDialog, unlockRegister } from './support/workday';

const PRINTING = { timeout: 30_000 };

test('a newcomer sets up the counter’s printer, prints a test receipt, and the next sale prints by itself', async () => {
  const { counter, page } = await openAppAtCounter(undefined, { hasPrinters: false });
  const { receiptPrinter } = counter;
  const status = page.getByRole('status', { name: 'Receipt status' });
  async function pressAndRead(name: string): Promise<string> {
    await button(page, name).click();
    const answer = await page.getByRole('alertdialog').innerText();
    await confirmDialog(page, 'OK');
    return answer;
  }
  await signInWithPassword(page, testAccount('ready').email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);

  await page.getByRole('tab', { name: 'Device', exact: true }).click();
  await page.getByRole('button', { name: /^Printers/ }).click();
  await button(page, 'Check receipt connection').click();
  await status.getByText('No compatible printer transport is configured.').waitFor();

  // The address is all that there is to type. A printer that is off must not pass for one that printed.
  await field(page, 'Receipt printer IP address').fill(receiptPrinter.host);
  await receiptPrinter.switchOff();
  expect(await pressAndRead('Print test receipt')).toMatch(/^Failed/);
  await receiptPrinter.switchOn();
  expect(await pressAndRead('Print test receipt')).toMatch(/^Sent/);
  await expect.poll(receiptPrinter.texts, PRINTING).toEqual([expect.stringMatching(/Receipt test.*Brivel POS/s)]);

  await page.getByRole('switch', { name: 'Auto-print receipt after cash sale' }).click();
  expect(await pressAndRead('Save receipt settings')).toMatch(/^Saved/);
  expect(await pressAndRead('Test Open Cash Drawer')).toMatch(/^Sent/);
  await expect.poll(() => receiptPrinter.getState().drawerPulses, PRINTING).toBe(1);

  await page.getByRole('tab', { name: 'Register', exact: true }).click();
  const cashier = cashierAt(page);
  await cashier.add('Street Tacos');
  await cashier.chooseTable('2');
  await cashier.tenderCash('2000');
  await expect.poll(receiptPrinter.texts, PRINTING).toContainEqual(expect.stringMatching(/Street Tacos.*Total/s));
});
