import { expect, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { openAppAtCounter } from './support/counter';
import { openRegister } from './support/register';
import { cashierAt, sheet } from './support/sale';
import { signInWithPassword } from './support/sign-in';
import { unlockRegister } from './support/workday';

const PRINTING = { timeout: 30_000 };

test('a read or typed card is charged once whatever becomes of the answer, and a decline is tried again', async () => {
  const { email, tenant } = testAccount('ready');
  const { service, counter, page } = await openAppAtCounter();
  const { cardReader, receiptPrinter } = counter;
  const business = service.business(tenant);
  const lastOrder = () => business.demo().orders.find(({ id }) => id === business.cards.intents.at(-1)?.orderId);
  const paidByCard = (amount: number) => ({ paid: true, orderPayments: [{ paymentType: 'card', amount }] });
  const cashier = cashierAt(page);
  await signInWithPassword(page, email);
  await openRegister(page, 'Olivia Owner', 'Register 1');
  await unlockRegister(page);

  await cashier.add('Street Tacos');
  await cashier.chooseTable('2');
  await cashier.tenderCard();
  await cashier.finishCard();
  expect(lastOrder()).toMatchObject(paidByCard(11.99));
  await expect
    .poll(receiptPrinter.texts, PRINTING)
    .toEqual([expect.stringMatching(/Order KQ-.*Sales Tax \(8\.25%\): \$0\.78\s+Tips: \$1\.71\s+Total: \$11\.99/s)]);

  // The card is charged, and the register never hears of it. Its next try must find that out.
  cardReader.set({ fault: 'cut' });
  await cashier.add('Green Chile Burrito');
  await cashier.tenderCard();
  await sheet(page, 'Card Reader Checkout').getByText('The card reader does not answer.').waitFor();
  cardReader.set({ fault: 'none' });
  await cashier.pressButton('Connect & Charge');
  await cashier.finishCard();
  expect(lastOrder()).toMatchObject(paidByCard(14.52));

  // The same with a typed card, whose sheet finds out by itself.
  cardReader.set({ fault: 'cut' });
  await cashier.add('Street Tacos');
  await cashier.pressButton('Charge');
  await page.getByRole('radio', { name: /^Card Payment/i }).click();
  await cashier.pressButton('Manual card entry');
  await cashier.pressButton('Pay $11.99');
  await sheet(page, 'Card payment successful').getByRole('button', { name: 'Done' }).click();
  expect(lastOrder()).toMatchObject(paidByCard(11.99));

  cardReader.set({ card: 'declines', fault: 'none' });
  await cashier.add('Quesadilla');
  await cashier.tenderCard();
  await expect
    .poll(() => business.cards.declines, PRINTING)
    .toMatchObject([{ orderId: business.cards.intents.at(-1)?.orderId, declineCode: 'insufficient_funds' }]);
  await page.getByText(/^Payment was declined for order/).waitFor({ state: 'attached' });
  expect(lastOrder()).toMatchObject({ paid: false, orderPayments: [] });

  // The order's own screen has taken over, with the reader ready for another card.
  cardReader.set({ card: 'approves' });
  await page.getByText('Payment declined', { exact: true }).waitFor();
  // The reader's sheet lies over that.
  await sheet(page, 'Card Reader Checkout').getByText('The card has insufficient funds.').waitFor();
  await cashier.pressButton('Connect & Charge');
  await sheet(page, 'Payment Successful').getByRole('button', { name: 'Done', exact: true }).click();
  await page.getByText('Card reader payment recorded.').waitFor();
  const retried = lastOrder()?.totalAmount ?? 0;
  expect(lastOrder()).toMatchObject(paidByCard(retried));

  expect(cardReader.charged.map(({ amount }) => amount)).toEqual([1199, 1452, 1199, Math.round(retried * 100)]);
  await expect.poll(receiptPrinter.texts, PRINTING).toHaveLength(3);
  expect(receiptPrinter.getState().drawerPulses).toBe(0);
});
