import type { AppPage } from '../../tests/browser/support';
import { OWNER_PIN } from '../../tests/browser/support/workday';
import { medianOf } from './measure';

const STARTS = 5;

/** Runs in the page, whose clock began with the reload. */
async function timeStart(pin: string) {
  const { find, press, type, painted } = window.hands;
  const field = await find(/^6-digit employee PIN$/);
  await painted();
  const pinCard = performance.now();

  type(field, pin);
  const entered = performance.now();
  await press(/^Continue$/);
  await press(/^Open POS$/);
  await press(/^STStreet Tacos/);
  await find(/^Add to cart$/);
  await painted();
  return { pinCard, register: performance.now() - entered };
}

/** Runs in the page. The work of one tap on "+": scripts, layout and paint, without the wait for the next frame. */
export async function timeTaps({ line, count }: { line: string; count: number }): Promise<number[]> {
  const { find } = window.hands;
  const plus = await find(new RegExp(`^Increase quantity of ${line}$`));
  const total = () => document.querySelector('[aria-label^="Total: "]')?.textContent;
  const times: number[] = [];
  while (times.length < count) {
    await new Promise((resolve) => setTimeout(resolve, 150));
    const before = total();
    // At a frame's start, so that this same frame shows it.
    await new Promise(requestAnimationFrame);
    const start = performance.now();
    plus.click();
    await new Promise((resolve) => setTimeout(resolve));
    if (total() === before)
      await window.hands.until('the new total', () => total() !== before).then(window.hands.painted);
    times.push(performance.now() - start);
  }
  return times;
}

/** In seconds, of several reloads. The last leaves a product's sheet open. */
export async function medianStart(page: AppPage) {
  const starts = [];
  while (starts.length < STARTS) {
    await page.reload({ waitUntil: 'commit' });
    await page.waitForFunction(() => 'hands' in window);
    starts.push(await page.evaluate(timeStart, OWNER_PIN));
  }
  return {
    pinCard: medianOf(starts.map(({ pinCard }) => pinCard)) / 1000,
    register: medianOf(starts.map(({ register }) => register)) / 1000,
  };
}
