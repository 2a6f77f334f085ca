import { deepEqual, equal, ok } from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { errorMessage } from '@brivel/core/values';
import { startTestCounter } from '../../test-counter';
import { startTestService, TEST_PASSWORD, testAccount } from '../../test-service';
import { type Cashier, createCashier } from './cashier';
import { createDevice, type Device, type DeviceOptions } from './device';
import type { Build } from './engine';

const DEVICE_MS = 30_000;

type NewDevice = (options?: Omit<DeviceOptions, 'folder'>) => {
  device: Device;
  /** Starts the app, and kills the one before. */
  start(this: void): Cashier;
};

async function sellInRestaurantDemo(newDevice: NewDevice): Promise<void> {
  const cashier = newDevice().start();
  await cashier.press('Restaurant demo');
  await cashier.unlock();
  await cashier.add('Street Tacos');
  await cashier.chooseTable('1');
  await cashier.charge('Cash');
  await cashier.payTwentyInCash('$8.01');
}

async function sellInDispensaryDemo(newDevice: NewDevice): Promise<void> {
  const cashier = newDevice().start();
  await cashier.press('Dispensary demo');
  await cashier.unlock();
  await cashier.press('Close RLD product import');
  await cashier.add('Mesa Sunrise 1g');
  await cashier.press('Order setup', 'Edit order details');
  await cashier.type('Search guest by name or phone', 'Elena Montoya');
  await cashier.press('Search', 'Elena Montoya…', 'Close order setup');
  await cashier.charge('Cash');
  await cashier.payTwentyInCash('$10.32');
}

async function waitFor(hasCome: () => boolean): Promise<void> {
  const end = Date.now() + DEVICE_MS;
  while (!hasCome() && Date.now() < end) await pause(50);
}

/** Once, and by the USB printer's own interface. */
async function hasPrinted({ printed }: Device, receipt: RegExp): Promise<void> {
  await waitFor(() => printed.some((bytes) => receipt.test(bytes)));
  const matching = printed.filter((bytes) => receipt.test(bytes));
  equal(matching.length, 1, `The USB printer got ${JSON.stringify(printed)}.`);
}

/**
 * In cash with a receipt, and after a restart by card: read, and typed once the card provider is in reach. The second
 * receipt shows that the printer was remembered.
 */
async function sellAtTestService(newDevice: NewDevice): Promise<void> {
  const { email, tenant } = testAccount('ready');
  const service = await startTestService();
  const counter = await startTestCounter({ service });
  const business = service.business(tenant);
  const earlier = new Set(business.demo().orders.map(({ id }) => id));
  try {
    const { device, start } = newDevice({ settings: { SERVICE_URL: service.url }, cardReader: counter.cardReader.url });
    const first = start();
    await first.type('Account', email);
    await first.press('Next');
    await first.type('Password', TEST_PASSWORD);
    await first.press('Login', 'Select cashier Olivia Owner', 'Select station Register 1', 'Open register');
    await first.unlock();
    await first.press('Device', 'Printers…', 'Select USB or Bluetooth receipt printer', 'Receipt printer…');
    await first.press('Auto-print receipt after cash sale', 'Save receipt settings', 'OK', 'Back', 'Register');
    await first.add('Street Tacos');
    await first.chooseTable('2');
    await first.charge('Cash');
    await first.payTwentyInCash('$8.01');
    await hasPrinted(device, /Street Tacos.*Total: \$11\.99/s);

    const second = start();
    await second.unlock();
    await second.add('Green Chile Burrito');
    await second.chooseTable('2');
    await second.charge('Card Reader');
    await second.press('Card present', 'Connect & Charge');
    await second.see('Payment Successful');
    await second.press('Done');
    await second.see('Card payment successful');
    await second.press('Done');
    await hasPrinted(device, /Green Chile Burrito.*Total: \$14\.52/s);

    await second.press('Quesadilla…');
    const isScaleAsked = () => counter.scale.commands.includes('IP');
    await waitFor(isScaleAsked);
    ok(isScaleAsked(), 'The scale was never asked for a weight.');
    await second.press('Add to cart');
    await second.chooseTable('2');
    await counter.cardReader.switchOff();
    await second.charge('Card Payment');
    await second.press('Manual card entry');
    await second.see('The card provider does not answer.');
    await counter.cardReader.switchOn();
    await second.press('Cancel', 'Charge');
    await second.press('Card Payment…', 'Manual card entry', 'Pay $10.10');
    await second.see('Card payment successful');
    await second.press('Done');

    const sold = business.demo().orders.filter(({ id }) => !earlier.has(id));
    deepEqual(
      sold
        .map(({ paid, totalAmount }) => ({ paid, totalAmount }))
        .sort((one, other) => one.totalAmount - other.totalAmount),
      [
        { paid: true, totalAmount: 10.1 },
        { paid: true, totalAmount: 11.99 },
        { paid: true, totalAmount: 14.52 },
      ],
    );
    deepEqual(
      counter.cardReader.charged.map(({ amount }) => amount),
      [1452, 1010],
    );
  } finally {
    await Promise.all([service.close(), counter.close()]);
  }
}

/** Its page must not start before the script that prepares it. */
async function openHostedRegister(newDevice: NewDevice): Promise<void> {
  const { device, start } = newDevice({ settings: { WEB_APP_URL: 'https://pos.test/' } });
  await start().load('https://pos.test/');
  deepEqual([...device.preparedOrigins], ['https://pos.test']);
}

const STORIES = [sellInRestaurantDemo, sellInDispensaryDemo, sellAtTestService, openHostedRegister];

/** Each on a device of its own, side by side. */
export async function playStories(build: Build): Promise<string> {
  const folder = mkdtempSync(join(tmpdir(), 'brivel-android-'));

  async function play(story: (typeof STORIES)[number]): Promise<void> {
    const apps: Cashier[] = [];
    const newDevice: NewDevice = (options) => {
      const device = createDevice({ ...options, folder: join(folder, story.name) });
      function start(): Cashier {
        apps.at(-1)?.kill();
        const app = createCashier(build, device);
        apps.push(app);
        return app;
      }
      return { device, start };
    };
    try {
      await story(newDevice);
      equal(apps.flatMap(({ faults }) => faults).join('\n'), '');
    } catch (error) {
      throw new Error(`${story.name}: ${errorMessage(error, 'failed')}`);
    } finally {
      apps.at(-1)?.kill();
    }
  }

  const ends = await Promise.allSettled(STORIES.map(play));
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  const failures = ends.flatMap((end) => (end.status === 'rejected' ? [errorMessage(end.reason, '')] : []));
  if (failures.length > 0) throw new Error(failures.join('\n\n'));
  return 'both demos sold, and so did the register at the test service, by cash, read and typed card, with receipts and a restart. The hosted register opened.';
}
