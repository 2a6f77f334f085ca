import { asRecord, textOf } from '@brivel/core/values';
import { expect, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { openRegister } from './support/register';
import { cashierAt } from './support/sale';
import { button, field, openAppWithService, signInWithPassword } from './support/sign-in';
import { unlockRegister } from './support/workday';

test('a second window shows the open order, and a tip from a paired display reaches the ticket', async () => {
  const { email, tenant } = testAccount('ready');
  const { service, page } = await openAppWithService();
  async function asDisplay(path: string, body?: object) {
    const reply = await fetch(
      `${service.url}customer-display/${path}`,
      body && { method: 'POST', body: JSON.stringify(body) },
    );
    expect(reply.status).toBe(200);
    return asRecord(await reply.json());
  }
  await signInWithPassword(page, email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);

  await page.getByRole('tab', { name: 'Device', exact: true }).click();
  await page.getByRole('button', { name: /^Customer Display/ }).click();
  const code = textOf((await asDisplay('pairing/start', { tenant })).code);
  await field(page, 'Pairing code').fill(code.toLowerCase());
  await button(page, 'Approve display').click();
  await page.getByText('1 paired').waitFor();
  const deviceToken = textOf((await asDisplay(`pairing/${code}/status`)).deviceToken);
  const [display] = await Promise.all([page.waitForEvent('popup'), button(page, 'Launch active session').click()]);
  await display.getByText('Waiting for POS order updates.').waitFor();

  await page.getByRole('tab', { name: 'Register', exact: true }).click();
  const cashier = cashierAt(page);
  await display.setViewportSize({ width: 800, height: 320 });
  await cashier.add('Street Tacos');
  await cashier.add('Quesadilla');
  // Nobody scrolls this screen.
  const bottomOf = async (text: string) => {
    const box = await display.getByText(text).boundingBox();
    return box && box.y > 0 ? box.y + box.height : Infinity;
  };
  await expect.poll(() => bottomOf('1x Quesadilla')).toBeLessThan(320);
  expect(await bottomOf('Test Restaurant')).toBeLessThan(320);
  // The app keeps a read for 30 s. Every publish forgets it, so the tip is left just as one has been answered.
  service.disturb({ kind: 'slow', delayMs: 3000, only: /^GET customer-display\/sessions/ });
  await cashier.chooseTable('2');
  await display.getByText('Ready for payment').waitFor();
  // The second window has the ticket before the service, where a tip of before would be lost.
  const status = async () => (await asDisplay(`device/session?deviceToken=${deviceToken}`)).status;
  await expect.poll(status, { timeout: 20_000 }).toBe('READY_FOR_PAYMENT');
  await asDisplay('device/tip', { deviceToken, mode: 'custom', amount: 3 });
  service.recover();

  // 17.50, 1.44 tax and the tip.
  await display.getByText('$21.94').waitFor({ timeout: 40_000 });
  await cashier.tenderCash('3000');
  await display.getByRole('heading', { name: 'Thank you' }).waitFor();
  expect(await cashier.finish()).toMatchObject({ due: '$21.94' });
});
