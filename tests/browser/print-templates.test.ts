import { expect, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { openAppAtCounter } from './support/counter';
import { declineProductImports, openRegister } from './support/register';
import { button, field, signInWithPassword } from './support/sign-in';
import { confirmDialog, unlockRegister } from './support/workday';

test('a manager captures the label setup and approves a template, which then prints without the service', async () => {
  const { service, counter, page } = await openAppAtCounter();
  const openSetting = (name: RegExp) => page.getByRole('button', { name }).click();
  await declineProductImports(page);
  await signInWithPassword(page, testAccount('ready', 'dispensary').email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);
  await page.getByRole('tab', { name: 'Device', exact: true }).click();

  await openSetting(/^Label designer/);
  await button(page, 'Cannabis').click();
  await button(page, '2.5 x 4').click();
  await button(page, 'Save device label size').click();
  await page.getByText('Cannabis label size saved on this device.').waitFor();
  await button(page, 'Back').click();

  await openSetting(/^Print templates/);
  await page.getByRole('radio', { name: 'Try receipt and label templates' }).click();
  await button(page, 'Read current setup for review').click();
  await field(page, 'width in dots').fill('508');
  await field(page, 'height in dots').fill('812');
  await field(page, 'Printer DPI (203 or 300)').fill('203');
  await button(page, 'Test and capture original').click();
  await confirmDialog(page, 'Physical output accepted');

  await button(page, 'Create new template').click();
  await button(page, 'Add block').click();
  await field(page, 'Block 1 text').fill('Grown here');
  await button(page, 'Back to settings').click();
  await confirmDialog(page, 'Keep editing');
  await button(page, 'Save revision').click();
  const template = page.getByRole('group', { name: 'New label template' });
  expect(await button(page, 'Activate approved revision').isDisabled()).toBe(true);
  await template.getByRole('button', { name: 'Print exact revision test' }).click();
  await confirmDialog(page, 'Physical output accepted');
  await button(page, 'Activate approved revision').click();
  await template.getByText('Active', { exact: true }).waitFor();
  await button(page, 'Back').click();

  await openSetting(/^Label designer/);
  await button(page, 'Cannabis').click();
  await button(page, '2.5 x 4').waitFor();
  service.disturb({ kind: 'unreachable' });
  await button(page, 'Print test label').click();
  await expect
    .poll(() => JSON.stringify(counter.labelPrinter.labels.at(-1)), { timeout: 45_000 })
    .toMatch(/Blue Dream 3\.5g.*222-1222.*Grown here/);
});
