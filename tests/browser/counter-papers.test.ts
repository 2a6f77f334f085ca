import { expect, test } from 'vitest';
import { codesOnLabel } from '../../tools/test-counter';
import { testAccount } from '../../tools/test-service';
import { openAppAtCounter } from './support/counter';
import { declineProductImports, openRegister } from './support/register';
import { cashierAt } from './support/sale';
import { signInWithPassword } from './support/sign-in';
import { unlockRegister } from './support/workday';

const PRINTING = { timeout: 30_000 };

test('a dispensary’s cash sale opens the drawer, and prints its licence, both taxes and a label that scans', async () => {
  const { counter, page } = await openAppAtCounter();
  const { receiptPrinter, labelPrinter } = counter;
  const cashier = cashierAt(page);
  await declineProductImports(page);
  await signInWithPassword(page, testAccount('ready', 'dispensary').email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);

  // The store has a card reader among its methods, which a dispensary may not offer: it must not be the chosen one.
  await cashier.add('Mesa Sunrise 1g');
  await cashier.attachGuest('Elena Montoya');
  await cashier.tenderCash('1000');
  await expect
    .poll(receiptPrinter.texts, PRINTING)
    .toEqual([
      expect.stringMatching(/License:\sDEMO-RETAIL.*Sales Tax.*\$0\.58.*Excise Tax.*\$0\.84.*Total: \$9\.68/s),
    ]);
  await expect.poll(() => receiptPrinter.getState().drawerPulses, PRINTING).toBe(1);

  await cashier.pressButton('Print labels for 1 order item');
  await cashier.pressButton('Print 1 label');
  await expect.poll(() => labelPrinter.labels, PRINTING).toHaveLength(1);
  expect(await Promise.all(labelPrinter.labels.map(codesOnLabel))).toEqual([['DEMO-RLD-1']]);
});
