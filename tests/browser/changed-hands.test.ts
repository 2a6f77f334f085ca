import { expect, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { openAppAtCounter } from './support/counter';
import { card, openRegister, waitForTabs } from './support/register';
import { cashierAt } from './support/sale';
import { openAppWithService, signInWithPassword, waitForLogin } from './support/sign-in';
import { unlockRegister } from './support/workday';

const PATIENTLY = { timeout: 30_000 };

test('a tablet that changes hands pays and prints for whoever is signed in, and the first finds its printer again', async () => {
  const [first, second] = [testAccount('ready'), testAccount('two-stores')];
  const { service, counter, page } = await openAppAtCounter();
  const cashier = cashierAt(page);
  const cardsOf = () => [first, second].map(({ tenant }) => service.business(tenant).cards.intents.length);
  const papers = () => counter.receiptPrinter.texts().length;

  async function sellByCard(): Promise<void> {
    await openRegister(page, 'Olivia Owner', 'Register 1');
    await unlockRegister(page);
    await cashier.add('Street Tacos');
    await cashier.chooseTable('2');
    await cashier.tenderCard();
    await cashier.finishCard();
  }
  /** No sign-out has looked at what is pending, and none has let go of the reader. */
  async function expireSession(): Promise<void> {
    service.expireSessions();
    await page.reload();
    await waitForLogin(page);
  }

  await signInWithPassword(page, first.email);
  await sellByCard();
  await expect.poll(papers, PATIENTLY).toBe(1);

  await expireSession();
  const asked = service.requests.length;
  await signInWithPassword(page, second.email);
  await page.getByRole('radio', { name: /^Main Street/ }).click();
  await sellByCard();
  expect(cardsOf()).toEqual([1, 1]);
  const tenants = service.requests.slice(asked).map(({ headers }) => headers['tenant-name']);
  expect(new Set(tenants.filter(Boolean))).toEqual(new Set([second.tenant]));

  await expireSession();
  await signInWithPassword(page, first.email);
  await sellByCard();
  await expect.poll(papers, PATIENTLY).toBe(2);
  expect(cardsOf()).toEqual([2, 1]);
});

test('a tablet whose store has closed asks for another, and for its register', async () => {
  const { email, tenant } = testAccount('two-stores');
  const { service, page } = await openAppWithService();
  await signInWithPassword(page, email);
  await page.getByRole('radio', { name: /^Riverside/ }).click();
  await openRegister(page, 'Olivia Owner', 'Register 2');
  await unlockRegister(page);
  await waitForTabs(page);

  const { stores } = service.business(tenant);
  stores.splice(
    stores.findIndex(({ storeName }) => storeName === 'Riverside'),
    1,
  );
  await page.reload();
  await page.getByRole('radio', { name: /^Main Street/ }).click();
  await card(page, 'station', 'Register 1').waitFor();
});
