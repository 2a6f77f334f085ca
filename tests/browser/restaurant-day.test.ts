import { sumOf } from '@brivel/sale-rules';
import { expect, test } from 'vitest';
import { testAccount } from '../../tools/test-service';
import { booksOf, expectPrinted, newestOrderId, printed } from './support/books';
import { openAppAtCounter } from './support/counter';
import * as day from './support/day';
import { openStoreDevice } from './support/kitchen';
import { cashierAt } from './support/sale';
import * as orders from './support/saved-orders';
import { confirmDialog } from './support/workday';

const account = testAccount('till-to-count');
const { eventually } = day;

test('a day in a restaurant ends with papers, session cash and books that agree', { timeout: 360_000 }, async () => {
  const { service, counter, page } = await openAppAtCounter();
  const { receiptPrinter, kitchenPrinter, cardReader } = counter;
  const business = service.business(account.tenant);
  const cashier = cashierAt(page);
  business.posFeatures.discountAuthorization = true;
  const productRules = [{ productId: 1 }, { productId: 3 }];
  business.deals.push({ id: 1, name: 'Any three', fixedPrice: 20, requiredQuantity: 3, active: true, productRules });
  const [storeDevice] = await Promise.all([
    openStoreDevice(service, counter, account),
    day.startShift(page, account, '150.25'),
  ]);

  // Options, a deal, a discount and a tip, in cash.
  await cashier.add('Green Chile Burrito', { option: 'Extra spicy', quantity: 2 });
  await day.showCategory(page, 'Pack deals');
  await page.getByRole('button', { name: /^Any three/ }).click();
  await cashier.pressButton('Change Item 2');
  await page.getByRole('radio', { name: 'Choose Quesadilla for Item 2' }).click();
  await cashier.pressButton('Add bundle');
  await cashier.chooseTable('2');
  await day.chooseTip(page, '20%');
  await day.discountWithApproval(page, '5');
  await cashier.tenderCash('6000');
  const lunch = await cashier.finish();
  // 23.00 and 20.00, with 3.55 tax and 8.60 tip, less 5.00.
  expect(lunch).toMatchObject({ due: '$50.15', change: '$9.85' });

  await cashier.pressButton('Send to kitchen');
  await confirmDialog(page, 'Send to kitchen');
  await eventually(() => business.kitchenRequests).toEqual([lunch.orderId]);
  await storeDevice.printKitchenRequests();
  // In the order in which the service lists them.
  await eventually(kitchenPrinter.texts).toEqual([
    expect.stringMatching(/^(?=.*Burrito\s+- Extra spicy)(?=.*Tacos)(?=.*Quesadilla)/is),
  ]);

  // A card.
  await day.showCategory(page, 'Mexican Favorites');
  await cashier.add('Green Chile Burrito');
  await cashier.tenderCard();
  await cashier.finishCard();

  // Cash without a connection.
  await day.loseConnection(page, service);
  await cashier.add('Quesadilla');
  await cashier.tenderCash('2000');
  await confirmDialog(page, 'Cash received');
  expect(await cashier.finish()).toMatchObject({ due: '$10.26' });
  expect(booksOf(business)).toHaveLength(2);
  await day.regainConnection(page, service);
  await eventually(() => booksOf(business)).toHaveLength(3);

  // A table that pays in two checks.
  await cashier.add('Street Tacos', { quantity: 3 });
  await orders.saveTicket(page);
  await orders.inOrder(page, 'Saved', newestOrderId(business), async () => {
    await orders.splitOffOne(page, 'Street Tacos');
    await orders.printCheck(page, 'Check 2');
    await eventually(receiptPrinter.texts).toHaveLength(4);
    await orders.chargeCheck(page, 'Check 2', 'Cash');
    await page.getByText(/^Check \d charged successfully\.$/).waitFor();
    await orders.printCheck(page, 'Check 1');
    await eventually(receiptPrinter.texts).toHaveLength(5);
    await orders.chargeCheck(page, 'Check 1', 'Cash');
    await cashier.pressButton('Done');
  });

  // The first guests are back with a complaint.
  await orders.inOrder(page, 'Paid', lunch.orderId, async () => {
    await orders.refund(page, '6.67');
    await orders.reprint(page);
  });

  // One more before closing.
  await day.showCategory(page, 'Drinks');
  await cashier.add('Horchata');
  await cashier.tenderCash('500');
  await cashier.finish();

  // 50.15, 10.26, 36.55 and 4.42 came in cash, and 6.67 went back.
  await eventually(() => day.sessionCash(page)).toBe('$94.71');
  await day.endShift(page);

  expect(booksOf(business)).toEqual([
    { paid: true, total: 5015, payments: ['cash 5015'], refunded: 667 },
    { paid: true, total: 1475, payments: ['card 1475'], refunded: 0 },
    { paid: true, total: 1026, payments: ['cash 1026'], refunded: 0 },
    { paid: true, total: 3655, payments: ['cash 1218', 'cash 2437'], refunded: 0 },
    { paid: true, total: 442, payments: ['cash 442'], refunded: 0 },
  ]);
  expect(business.tillEvents).toMatchObject([{ eventType: 'OPEN', amount: 150.25 }]);
  expect(business.managerOverrides).toMatchObject([{ amount: 5, cashierId: 2, managerId: 1 }]);
  expect(cardReader.charged).toMatchObject([{ amount: 1475 }]);

  await eventually(receiptPrinter.texts).toHaveLength(8);
  const receipts = receiptPrinter.texts();
  const closeout = receipts.pop();
  expect(receipts.map((paper) => printed(paper, 'Total:'))).toEqual([5015, 1475, 1026, 1218, 2437, 5015, 442]);
  expect(receipts[5]).toBe(receipts[0]);
  const sales = receipts.filter((_, at) => at !== 5);
  expect(closeout).toContain('Employee: Carlos Cashier');
  expectPrinted(closeout, {
    'Gross Sales': sumOf(sales, (paper) => printed(paper, 'Subtotal:')),
    Discounts: 500,
    Refunds: 667,
    Tips: sumOf(sales, (paper) => printed(paper, 'Tips:')),
    Card: 1475,
    'Cash Collected': 9471,
    'Amount Collected': 9471 + 1475,
  });
  // For the register's three cash sales, the table's two checks and the refund: neither a card nor a reprint opens it.
  expect(receiptPrinter.getState().drawerPulses).toBe(6);
  expect(kitchenPrinter.texts()).toHaveLength(1);
  expect(service.failureReports).toEqual([]);
});
