import { expect, test } from 'vitest';
import { codesOnLabel } from '../../tools/test-counter';
import { testAccount } from '../../tools/test-service';
import { openAppAtCounter } from './support/counter';
import { declineProductImports, openRegister } from './support/register';
import { cashierAt, sheet } from './support/sale';
import { button, field, signInWithPassword } from './support/sign-in';
import { unlockRegister } from './support/workday';

test('the register prints the label of a product, of a line and of the whole ticket', async () => {
  const { counter, page } = await openAppAtCounter();
  const cashier = cashierAt(page);
  const product = 'Mesa Sunrise 1g';
  await declineProductImports(page);
  await signInWithPassword(page, testAccount('ready', 'dispensary').email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);

  async function print(title: string, action: string): Promise<string[]> {
    const before = counter.labelPrinter.labels.length;
    await sheet(page, title)
      .getByLabel(/^Print preview for/)
      .first()
      .waitFor();
    await button(page, action).click();
    await sheet(page, title).waitFor({ state: 'detached' });
    await expect.poll(() => counter.labelPrinter.labels.length, { timeout: 30_000 }).toBeGreaterThan(before);
    return counter.labelPrinter.labels.slice(before);
  }

  await cashier.pressButton(`Actions for ${product}`);
  await cashier.pressButton('Print label');
  await field(page, 'Weight (g)').fill('1.25');
  await button(page, '2.5" x 4"').click();
  expect(await print('Print label', 'Print')).toEqual([
    expect.stringMatching(/\^PW508.*Net Weight: 1\.25g.*License: DEMO-RETAIL.*222-1222/s),
  ]);

  await cashier.add(product, { quantity: 2 });
  await cashier.pressButton('Label');
  const ofLine = expect.stringMatching(/\^PW508.*\^FDMesa Sunrise.*Net Weight: 1g/s);
  expect(await print('Print label', 'Print')).toEqual([ofLine, ofLine]);

  await cashier.pressButton('Print all labels');
  expect(await print('Print all labels', 'Print 1 label')).toEqual([expect.stringMatching(/\^FD2x Mesa Sunrise/)]);
  expect(await Promise.all(counter.labelPrinter.labels.map(codesOnLabel))).toEqual(Array(4).fill(['DEMO-RLD-1']));
});
