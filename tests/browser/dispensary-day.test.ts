import { settingsOf } from '@brivel/demo';
import { sumOf } from '@brivel/sale-rules';
import { expect, test } from 'vitest';
import { codesOnLabel } from '../../tools/test-counter';
import { type Business, testAccount } from '../../tools/test-service';
import { booksOf, expectPrinted, newestOrderId, printed } from './support/books';
import { openAppAtCounter } from './support/counter';
import * as day from './support/day';
import { beRefused, licenseFilm, scanNewGuest, tenderDebitReader, weigh } from './support/dispensary';
import { declineProductImports } from './support/register';
import { cashierAt, limits } from './support/sale';
import * as orders from './support/saved-orders';
import { CASHIER_PIN, confirmDialog, OWNER_PIN } from './support/workday';

const account = testAccount('till-to-count', 'dispensary');
const { eventually } = day;
const FLOWER = 'Arroyo Sage by the Gram';

function setUpStore(business: Business): void {
  business.posFeatures.discountAuthorization = true;
  settingsOf(business.demo()).configurations.push({ id: 900, parameter: 'debitReaderEnabled', value: '1' });
  for (const product of business.demo().products) product.soldByWeight = product.name === FLOWER;
  const options = [1, 2].map((id) => ({ id, productId: id, quantity: 1, priceAdjustment: 0 }));
  business.deals.push({
    id: 1,
    name: 'Three grams for twenty',
    active: true,
    dealType: 'AUTOMATIC_QUANTITY',
    pricingMode: 'THRESHOLD_RATE',
    fixedPrice: 20,
    requiredQuantity: 3,
    priceTiers: [{ minQuantity: 3, unitPrice: 20 }],
    slots: [{ id: 1, name: 'Flower', minSelections: 1, maxSelections: 3, options }],
  });
}

test('a day in a dispensary ends with papers, session cash and books that agree', { timeout: 360_000 }, async () => {
  const { service, counter, page } = await openAppAtCounter({}, { camera: await licenseFilm() });
  const { receiptPrinter, labelPrinter } = counter;
  const business = service.business(account.tenant);
  const cashier = cashierAt(page);
  setUpStore(business);
  await day.startShift(page, account, '200');

  // A new guest by her licence: a deal, weighed flower, a discount and a tip, in cash, with labels.
  await scanNewGuest(page);
  await cashier.add('Mesa Sunrise 1g', { quantity: 2 });
  await cashier.add('Juniper Dusk 1g');
  await day.showCategory(page, 'Deli Style Cannabis');
  await weigh(page, counter, FLOWER, 3.52);
  await limits(page).getByText('Flower: 6.52 g').waitFor();
  await day.chooseTip(page, '15%');
  await day.discountWithApproval(page, '5');
  // 20.00 and 35.20, with 4.55 tax, 6.62 excise and 8.28 tip, less 5.00, are 69.65.
  await cashier.tenderCash('8000');
  await cashier.pressButton('Print labels for 3 order items');
  await page.getByRole('textbox', { name: /weight/i }).fill('3.52');
  await cashier.pressButton('Print 3 labels');
  await eventually(() => labelPrinter.labels).toHaveLength(3);
  const codes = await Promise.all(labelPrinter.labels.map(codesOnLabel));
  expect(codes).toEqual([['DEMO-RLD-1'], ['DEMO-RLD-2'], ['DEMO-RLD-11']]);
  expect(labelPrinter.labels[2]).toContain('Net Weight: 3.52g');
  const firstOrderId = newestOrderId(business);

  // Without a connection nothing of the regulator's can be added, but what was rung up can be paid in cash.
  await day.showCategory(page, 'Cannabis Packaged');
  await cashier.attachGuest('Ana Middleton');
  await cashier.add('Adobe Moon 1g');
  await day.loseConnection(page, service);
  await beRefused(
    page,
    'Mesa Sunrise 1g',
    'This product can’t be added without a connection. Reconnect, then try again.',
  );
  await cashier.tenderCash('1000');
  await confirmDialog(page, 'Cash received');
  expect(await cashier.finish()).toMatchObject({ due: '$9.47' });
  expect(booksOf(business)).toHaveLength(1);
  await day.regainConnection(page, service);
  await eventually(() => booksOf(business)).toHaveLength(2);

  // A patient and his carer pay half each.
  await cashier.attachGuest('Marcus Whitfield');
  await cashier.add('Monsoon Mint 1g', { quantity: 3 });
  await orders.saveTicket(page);
  await orders.inOrder(page, 'Saved', newestOrderId(business), async () => {
    await orders.payHalvesInCash(page, '$12.08', '$12.07');
    await orders.reprint(page);
  });

  // Only an owner or manager may refund what the regulator knows of.
  await declineProductImports(page);
  await day.handOver(page, OWNER_PIN);
  await orders.inOrder(page, 'Paid', firstOrderId, async () => {
    await orders.refund(page, '6.67');
    await orders.reprint(page);
  });
  await day.handOver(page, CASHIER_PIN);

  // Sixteen grams of extract are all that an adult may buy. The Debit Reader pays.
  await cashier.attachGuest('Elena Montoya');
  await day.showCategory(page, 'Concentrate (Volatile Solvent) Vaporizer Packaged');
  await cashier.add('Prickly Pear Vape 2g', { quantity: 8 });
  await beRefused(page, 'Canyon Citrus Vape 2g', /exceeds the 16 g adult-use extract/);
  await tenderDebitReader(page);

  // 69.65, 9.47 and 24.15 came in cash, and 6.67 went back.
  await eventually(() => day.sessionCash(page)).toBe('$96.60');
  await day.endShift(page);

  expect(booksOf(business)).toEqual([
    { paid: true, total: 6965, payments: ['cash 6965'], refunded: 667 },
    { paid: true, total: 947, payments: ['cash 947'], refunded: 0 },
    { paid: true, total: 2415, payments: ['cash 1208', 'cash 1207'], refunded: 0 },
    { paid: true, total: 66360, payments: ['DEBIT_READER 66360'], refunded: 0 },
  ]);
  expect(business.tillEvents).toMatchObject([{ eventType: 'OPEN', amount: 200 }]);
  expect(business.managerOverrides).toMatchObject([{ amount: 5, cashierId: 2, managerId: 1 }]);

  await eventually(receiptPrinter.texts).toHaveLength(6);
  const receipts = receiptPrinter.texts();
  const closeout = receipts.pop();
  expect(receipts.map((paper) => printed(paper, 'Total:'))).toEqual([6965, 947, 2415, 6965, 66360]);
  for (const paper of receipts) expect(paper).toContain('DEMO-RETAIL-LICENSE');
  expectPrinted(receipts[4], { 'Debit Reader Charged': 66500, Changes: 140 });
  expect(closeout).toContain('Staff member: Carlos Cashier');
  expectPrinted(closeout, {
    'Gross Sales': sumOf([0, 1, 2, 4], (at) => printed(receipts[at], 'Subtotal:')),
    Refunds: 667,
    'Excise Tax': sumOf([0, 1, 4], (at) => printed(receipts[at], 'Excise Tax')),
    'Debit Reader': 66360,
    // The reader's change came out of the drawer.
    'Cash Back': 140,
    'Cash Collected': 9660 - 140,
    'Amount Collected': 9660 + 66360,
  });
  expect(receiptPrinter.getState().drawerPulses).toBe(6);
  expect(service.failureReports).toEqual([]);
});
