import { setTimeout as pause } from 'node:timers/promises';
import type { BuiltRegister } from './built-register';

const MOST_WAITS = 600;

/** Runs in the page. */
async function sellForCash(count: number): Promise<void> {
  const { press, until } = window.hands;
  const sheetsClosed = () => until('the sheet to close', () => !document.querySelector('[role="dialog"]'));
  for (let sold = 0; sold < count; sold++) {
    await press(/^STStreet Tacos/);
    await press(/^Add to cart$/);
    await sheetsClosed();
    for (const name of [/^Charge$/, /^Cash/, /^Pay with cash$/, /^Submit cash payment$/, /^Done$/]) await press(name);
    await sheetsClosed();
  }
}

/** Gives the milliseconds of one sale, and ends when its receipts have printed: no cashier is that much faster. */
export async function sell({ page, business, counter }: BuiltRegister, count: number): Promise<number> {
  const paid = () => business.demo().orders.filter((order) => order.paid).length;
  const printed = () => counter.receiptPrinter.texts().length;
  const [paidBefore, printedBefore] = [paid(), printed()];
  const start = performance.now();
  await page.evaluate(sellForCash, count);
  const each = (performance.now() - start) / count;
  if (paid() - paidBefore !== count) throw new Error(`${paid() - paidBefore} of ${count} sales reached the service.`);
  for (let waits = 0; printed() - printedBefore < count; waits++) {
    if (waits === MOST_WAITS) throw new Error(`${printed() - printedBefore} of ${count} receipts were printed.`);
    await pause(1000);
  }
  return each;
}
