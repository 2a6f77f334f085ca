import { asRecord, recordsIn } from '@brivel/core/values';
import { setTimeout as sleep } from 'node:timers/promises';
import { cashierAt } from '../../tests/browser/support/sale';
import { storedEntries, storeEntries } from '../../tests/browser/support/stored-entries';
import { unlockRegister } from '../../tests/browser/support/workday';
import { atBuiltRegister, type BuiltRegister } from './built-register';
import { FRAME_MS, medianOf, type BenchRow } from './measure';
import { lendHands } from './page-hands';
import { medianStart, timeTaps } from './start-and-tap';

const LINES = 200;
const TAPS = 41;

/** Runs in the page. React keeps an element's props on it, and replaces them whenever it draws the element again. */
async function drawnAgainByTap() {
  const plus = await window.hands.find(/^Increase quantity of Line 2$/);
  const propsKey = Object.keys(plus).find((key) => key.startsWith('__reactProps'));
  if (!propsKey) throw new Error('React no longer keeps the props on an element.');
  const elements = [...document.querySelectorAll('#root *')];
  const before = elements.map((element): unknown => Reflect.get(element, propsKey));
  plus.click();
  await new Promise((resolve) => setTimeout(resolve, 1000));

  const drawn = elements.filter((element, index) => Reflect.get(element, propsKey) !== before[index]);
  const lines = [...document.querySelectorAll('[role="group"][aria-label^="Line "]')];
  const products = document.querySelector('[aria-label="Menu Items"]');
  if (!products) throw new Error('The products are not shown.');
  return {
    lines: lines.filter((line) => drawn.some((element) => line.contains(element))).length,
    linesShown: lines.length,
    ofProducts: drawn.filter((element) => products.contains(element)).length,
    views: drawn.length,
    viewsShown: elements.length,
  };
}

async function startRows({ page }: BuiltRegister): Promise<BenchRow[]> {
  const { pinCard, register } = await medianStart(page);
  await cashierAt(page).pressButton('Close product details');
  const inSeconds = (value: number) => ({ value, unit: 's', aim: 1.5 });
  return [
    { name: 'Reload to the PIN card', ...inSeconds(pinCard) },
    { name: 'PIN to a register that has answered a tap', ...inSeconds(register) },
  ];
}

/** Makes many lines of the stored ticket's one, and lets a reload bring them back. */
async function openLongTicket({ app, page }: BuiltRegister): Promise<void> {
  await cashierAt(page).add('Street Tacos');
  await sleep(2000);
  await page.goto('about:blank');
  const stored = Object.entries(storedEntries(app, 'storage')).find(([key]) => key.includes('_pos_draft:'));
  if (!stored) throw new Error('The register wrote no draft.');
  const draft = asRecord(JSON.parse(stored[1]));
  const [line] = recordsIn(draft.cart);
  const cart = Array.from({ length: LINES }, (_, index) => ({ ...line, lineId: `${index}`, name: `Line ${index}` }));
  storeEntries(app, { [stored[0]]: JSON.stringify({ ...draft, cart }) });
  await page.goto(app.url);
  await unlockRegister(page);
  await page.getByText(`${LINES} items in cart`).waitFor();
  await page
    .getByRole('group', { name: /^Line / })
    .first()
    .hover();
  await page.mouse.wheel(0, -100_000);
  await sleep(2000);
}

async function tapRows(register: BuiltRegister): Promise<BenchRow[]> {
  const { page } = register;
  await openLongTicket(register);
  const times = await page.evaluate(timeTaps, { line: 'Line 2', count: TAPS });
  const drawn = await page.evaluate(drawnAgainByTap);
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 6 });
  const slowed = await page.evaluate(timeTaps, { line: 'Line 2', count: TAPS });

  const inMs = (all: number[]) => ({
    value: medianOf(all),
    unit: 'ms',
    beside: { name: 'the slowest', value: Math.max(...all) },
  });
  const among = (value: number) => ({ name: 'of', value });
  return [
    { name: `Tap to the changed ticket on screen, ${LINES} lines`, ...inMs(times), aim: FRAME_MS },
    { name: 'the same with the processor slowed six times', ...inMs(slowed), aim: 100 },
    { name: 'lines that it draws again', value: drawn.lines, unit: 'lines', aim: 1, beside: among(drawn.linesShown) },
    { name: 'views of the products that it draws again', value: drawn.ofProducts, unit: 'views', aim: 0 },
    { name: 'all views that it draws again', value: drawn.views, unit: 'views', beside: among(drawn.viewsShown) },
  ];
}

export const rows = (): Promise<BenchRow[]> =>
  atBuiltRegister(async (register) => {
    await lendHands(register.page);
    return [...(await startRows(register)), ...(await tapRows(register))];
  });
