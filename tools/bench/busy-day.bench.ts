import type { AppPage } from '../../tests/browser/support';
import { cashierAt } from '../../tests/browser/support/sale';
import { atBuiltRegister } from './built-register';
import { medianOf, type BenchRow } from './measure';
import { lendHands } from './page-hands';
import { sell } from './sell';
import { medianStart, timeTaps } from './start-and-tap';

const SALES = 400;
const TAPS = 41;
/** Of two measurements of the same thing. */
const NOISE = 1.25;

async function measure(page: AppPage) {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await lendHands(page);
  const start = await medianStart(page);
  await cashierAt(page).pressButton('Add to cart');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  const tap = medianOf(await page.evaluate(timeTaps, { line: 'Street Tacos', count: TAPS }));
  return { ...start, tap };
}

/** What a day's orders, ledgers and receipts on the device cost the next start, and the next ticket. */
export const rows = (): Promise<BenchRow[]> =>
  atBuiltRegister(async (register) => {
    const { app, page } = register;
    const before = await measure(page);
    await cashierAt(page).chooseTable('1');
    await sell(register, SALES);
    // The next start is a new process on a tablet too. A browser's that has sold all day starts any page more slowly.
    await page.close();
    const after = await measure(await app.openPage({ size: 'tablet' }));

    const row = (name: string, of: keyof typeof after, unit: string) => ({
      name: `After a day of ${SALES} sales: ${name}`,
      value: after[of],
      unit,
      aim: before[of] * NOISE,
      beside: { name: 'before', value: before[of] },
    });
    return [
      row('reload to the PIN card', 'pinCard', 's'),
      row('PIN to a register that has answered a tap', 'register', 's'),
      row('a tap to the changed ticket on screen', 'tap', 'ms'),
    ];
  });
