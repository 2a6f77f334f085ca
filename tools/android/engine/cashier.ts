import { setTimeout as pause } from 'node:timers/promises';
import { OWNER_PIN } from '../../test-service';
import type { Device } from './device';
import { type Build, startEngine } from './engine';

/** Far more than the app needs, for a machine that is busy with other things. */
const PATIENCE_MS = 240_000;
const LOOK_MS = 20;
/** Sooner, the next touch would count as the second of a double tap. */
const TOUCH_MS = 300;

export type Cashier = ReturnType<typeof createCashier>;

/** Starts the app, and works it by the names on its screen. One that ends in "…" is only the beginning. */
export function createCashier(build: Build, device: Device) {
  const { ask, faults, log, kill } = startEngine(build, device);

  async function until(hand: string, ...args: readonly string[]): Promise<void> {
    const end = Date.now() + PATIENCE_MS;
    // An engine that is stuck doesn't answer.
    const tooLate = pause(PATIENCE_MS, false, { ref: false });
    let isDone = false;
    while (!isDone && faults.length === 0 && Date.now() < end) {
      isDone = Boolean(await Promise.race([ask(hand, ...args), tooLate]));
      if (!isDone) await pause(LOOK_MS);
    }
    if (faults.length > 0) throw new Error(faults.join('\n'));
    if (isDone) return;
    const screen = await Promise.race([ask('read'), pause(1000, 'nothing', { ref: false })]);
    const wish = `${hand} ${args.map((arg) => `"${arg}"`).join(' ')}`;
    throw new Error([`There was nothing to ${wish}. The screen shows: ${String(screen)}`, ...log.slice(-5)].join('\n'));
  }

  async function press(...names: readonly string[]): Promise<void> {
    for (const name of names) {
      await until('press', name);
      await pause(TOUCH_MS);
    }
  }

  void ask('start');
  return {
    faults,
    kill,
    press,
    type: (field: string, text: string) => until('type', field, text),
    see: (text: string) => until('see', text),
    load: (address: string) => until('load', address),

    unlock: () => press(...Array.from(OWNER_PIN, (digit) => `Enter ${digit}`), 'Continue', 'Open POS'),
    add: (product: string) => press(`${product}…`, 'Add to cart'),
    chooseTable: (table: string) => press('Order setup', `${table}…`, 'Close order setup'),
    /** On a phone the cart has a pane of its own. */
    charge: (way: string) => press('Cart (1)', 'Charge', `${way}…`),

    async payTwentyInCash(change: string): Promise<void> {
      await press('Pay with cash', 'C', '2', '0', '0', '0', 'Submit cash payment');
      await until('see', 'Cash payment completed');
      await until('see', change);
      await press('Done');
    },
  };
}
