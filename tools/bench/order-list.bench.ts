import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises';
import { atBuiltRegister } from './built-register';
import { FRAME_MS, type BenchRow } from './measure';
import { lendHands } from './page-hands';

const ORDERS = 2000;

/** In the page: the slowest key of typing the name, with the browser's layout. */
async function slowestKey(field: Element, name: string): Promise<number> {
  let slowest = 0;
  for (let length = 1; length <= name.length; length++) {
    const start = performance.now();
    // Past React's own setter, as a key would go.
    Reflect.set(HTMLInputElement.prototype, 'value', name.slice(0, length), field);
    field.dispatchEvent(new Event('input', { bubbles: true }));
    await Promise.resolve();
    document.body.getBoundingClientRect();
    slowest = Math.max(slowest, performance.now() - start);
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  return slowest;
}

/** Runs in the page. */
async function firstOrderShown(): Promise<number> {
  await window.hands.until('the first order', () => /\bGuest 1\b/.test(document.body.innerText));
  await window.hands.painted();
  return Date.now();
}

export const rows = (): Promise<BenchRow[]> =>
  atBuiltRegister(async ({ page, service, business }) => {
    const { orders } = business.demo();
    const [model] = orders.splice(0);
    if (!model) throw new Error('The demo has no order to copy.');
    for (let id = 1; id <= ORDERS; id++) {
      const now = Date.now();
      orders.push({ ...model, id, paid: false, customerName: `Guest ${id}`, orderDate: now, createdDate: now });
    }

    await lendHands(page);
    service.disturb({ kind: 'slow', delayMs: 60_000, only: /^GET order\// });
    await page.getByRole('tab', { name: 'Orders', exact: true }).click();
    await sleep(3000);
    const shown = page.evaluate(firstOrderShown);
    const list = service.requests.find(({ path }) => path.startsWith('order/cashier/order-range/summary'));
    if (!list) throw new Error('The orders were not asked for.');
    service.recover();
    while (list.status === undefined) await nextTurn();
    const answered = Date.now();
    const opening = (await shown) - answered;
    const key = await page.getByRole('searchbox', { name: 'Search orders' }).evaluate(slowestKey, 'guest 1987');
    await page.getByText('Guest 1987').waitFor();
    return [
      { name: 'A day of 2,000 orders, from the service’s answer to the screen', value: opening, unit: 'ms', aim: 500 },
      { name: 'find an order among 2,000: the slowest key', value: key, unit: 'ms', aim: FRAME_MS },
    ];
  });
