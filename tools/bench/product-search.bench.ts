import { sha256Namespace } from '@brivel/core';
import { asRecord, recordsIn } from '@brivel/core/values';
import { setTimeout as sleep } from 'node:timers/promises';
import { storedEntries, storeEntries } from '../../tests/browser/support/stored-entries';
import { confirmDialog, enterPin, lockCard, OWNER_PIN } from '../../tests/browser/support/workday';
import { atBuiltRegister, type BuiltRegister } from './built-register';
import { FRAME_MS, medianOf, type BenchRow } from './measure';
import { lendHands } from './page-hands';

const PRODUCTS = 10_000;
const WORDS = ['Blue Haze', 'Desert Kush', 'Lemon Drop', 'Night Owl', 'Piñon Dream'];

const nameOf = (number: number) => `${WORDS[number % WORDS.length]} ${number}`;

/** Runs in the page. From each key until the first product is the one that it finds, with the browser's layout. */
async function timeKeys(keys: readonly { text: string; finds: string }[]): Promise<number[]> {
  const shelves = document.querySelector('[data-testid="product-shelves"]');
  if (!shelves) throw new Error('The products are not shown.');
  const field = await window.hands.find(/^Search/);
  field.focus();
  const times: number[] = [];
  for (const { text, finds } of keys) {
    await new Promise((resolve) => setTimeout(resolve, 250));
    const shown = new Promise<void>((resolve, reject) => {
      const changes = new MutationObserver(() => {
        if (shelves.querySelector('[aria-label^="Actions for"]')?.ariaLabel !== `Actions for ${finds}`) return;
        changes.disconnect();
        resolve();
      });
      changes.observe(shelves, { subtree: true, childList: true, attributes: true });
      setTimeout(() => reject(new Error(`"${text}" did not find ${finds}.`)), 30_000);
    });
    const start = performance.now();
    window.hands.type(field, text);
    await shown;
    shelves.getBoundingClientRect();
    times.push(performance.now() - start);
  }
  return times;
}

/** Enlarges the device's own copy, and starts from it. The test service would take hours to prepare such a menu. */
async function goOfflineWithLargeMenu({ app, page, service }: BuiltRegister): Promise<void> {
  const stored = (part: string) => Object.entries(storedEntries(app, 'storage')).find(([key]) => key.includes(part));
  for (let waits = 0; waits < 60 && !stored('native_catalog_prepared'); waits++) await sleep(1000);
  await page.goto('about:blank');
  const [marker, bootstrap] = [stored('native_catalog_prepared'), stored('offline_bootstrap')];
  if (!marker || !bootstrap) throw new Error('The register did not prepare its menu.');

  const record = asRecord(JSON.parse(bootstrap[1]));
  const snapshot = asRecord(record.snapshot);
  const [model] = recordsIn(snapshot.initialProducts);
  const initialProducts = Array.from({ length: PRODUCTS }, (_, index) => ({
    ...model,
    id: index + 1,
    name: nameOf(index + 1),
  }));
  const orderTypes = recordsIn(asRecord(snapshot.storeContext).orderTypes);
  const prepared = [initialProducts, orderTypes].map((entries) => entries.map(({ id }) => id));
  const identity = sha256Namespace(JSON.stringify(prepared));
  storeEntries(app, {
    [bootstrap[0]]: JSON.stringify({ ...record, snapshot: { ...snapshot, initialProducts } }),
    [marker[0]]: JSON.stringify(identity),
  });

  service.disturb({ kind: 'unreachable' });
  await page.addInitScript(() => Object.defineProperty(navigator, 'onLine', { value: false }));
  await page.goto(app.url);
  await lockCard(page).waitFor();
  // The card empties its field as it turns to the offline PIN.
  await sleep(3000);
  await enterPin(page, OWNER_PIN);
  await confirmDialog(page, 'I understand — enable offline');
  await page.getByText(nameOf(1), { exact: true }).waitFor();
  await sleep(3000);
}

/** Each of them replaces every product on the screen. */
const keysFrom = (first: number) =>
  Array.from({ length: 21 }, (_, key) => ({ text: `${first + key}`, finds: nameOf(first + key) }));

/** The whole way of a key in the real register: field, ticket, the device's copy of the menu, shelves. */
export const rows = (): Promise<BenchRow[]> =>
  atBuiltRegister(async (register) => {
    const { page } = register;
    await lendHands(page);
    await goOfflineWithLargeMenu(register);
    const times = await page.evaluate(timeKeys, keysFrom(70));
    const session = await page.context().newCDPSession(page);
    await session.send('Emulation.setCPUThrottlingRate', { rate: 6 });
    const slowed = await page.evaluate(timeKeys, keysFrom(40));

    const inMs = (all: number[]) => ({
      value: medianOf(all),
      unit: 'ms',
      beside: { name: 'the slowest', value: Math.max(...all) },
    });
    return [
      { name: 'A key in the register’s search to its result, 10,000 products', ...inMs(times), aim: FRAME_MS },
      { name: 'the same with the processor slowed six times', ...inMs(slowed), aim: 100 },
    ];
  });
