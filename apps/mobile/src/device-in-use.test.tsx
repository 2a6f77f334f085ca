// A device in full use takes the app's next version, or its session ends in the middle of the work.
import { textOf } from '@brivel/core/values';
import { testDevice, testWebView } from '@brivel/device/testing';
import { CASH_RECEIVED } from '@brivel/offline/testing';
import { expect, test } from 'vitest';
import { CASHIER_PIN, testAccount } from '../../../tools/test-service';
import { leaveEarlierEntries } from './testing/earlier-entries';
import { startWholeApp } from './testing/whole-app';

type Kind = 'restaurant' | 'dispensary';

/** Cashier, station and drawer. */
const SELLER_HEADERS = ['x-acting-cashier-id', 'x-active-station-id', 'x-active-drawer-id'];
const CARLOS = new Set(['2,3,5']);

const WEB_APP = 'https://pos.test/';
const lost = () => Promise.reject(new TypeError('Network request failed'));

type App = Awaited<ReturnType<typeof startWholeApp>>;

async function clockIn({ press }: App): Promise<void> {
  await press('Open POS');
  testDevice.dialogs[0]?.press('Clock in & open POS');
}

async function payCash({ press }: App): Promise<void> {
  await press('Charge', /^\s*cash\s*cash/i, 'Pay with cash', 'C', '3', '0', '0', '0', 'Submit cash payment');
}

/** The orders that came from a register, each with its number of payments, and in whose name all of it was sent. */
function arrived({ service, printers }: App, kind: Kind) {
  const { orders } = service.business(testAccount('ready', kind).tenant).demo();
  const fromRegister = orders.flatMap(({ clientOrderKey, orderPayments }) => {
    const key = textOf(clientOrderKey);
    return key.startsWith('pos:') ? [`${key} ${orderPayments.length}`] : [];
  });
  const sent = service.requests.filter(({ method, path }) => method === 'POST' && /^(order|native-offline)/.test(path));
  return {
    orders: fromRegister.sort(),
    sellers: new Set(sent.map(({ headers }) => SELLER_HEADERS.map((name) => headers[name]).join())),
    printedAt: printers.jobs.map(({ printer }) => printer),
  };
}
const ALL_ORDERS = ['pos:card 1', 'pos:cash 1', 'pos:open 1', 'pos:saved 0'];

test.each([
  ['restaurant', true, ALL_ORDERS],
  ['restaurant', false, ALL_ORDERS],
  ['dispensary', true, ALL_ORDERS.slice(1)],
  ['dispensary', false, ALL_ORDERS.slice(1)],
] as const)(
  'a %s takes the update (connected: %j), goes on with its open ticket, and sends once what waits',
  async (kind, isConnected, orders) => {
    const line = isConnected ? undefined : lost;
    const app = await startWholeApp({ prepare: (service) => leaveEarlierEntries(service, kind), line });
    await app.type('6-digit employee PIN', CASHIER_PIN);
    await app.press('Continue');
    if (isConnected) await clockIn(app);
    await payCash(app);
    if (!isConnected) testDevice.dialogs[0]?.press(CASH_RECEIVED);
    await app.pass(1000);
    app.setLine(async () => undefined);
    await app.pass(60_000);
    expect(arrived(app, kind)).toEqual({ orders, sellers: CARLOS, printedAt: ['usb:7:8'] });
  },
);

test('a session that expires in the middle of a sale costs neither the ticket nor the station, the drawer and the printer', async () => {
  const app = await startWholeApp({ prepare: (service) => leaveEarlierEntries(service, 'restaurant') });
  await app.type('6-digit employee PIN', CASHIER_PIN);
  await app.press('Continue');
  await clockIn(app);
  await app.press('Charge');
  app.service.expireSessions();

  const { email, password } = testAccount('ready');
  await app.type('Account', `cashier.${email}`);
  await app.press('Next');
  await app.type('Password', password);
  await app.press('Login');
  await app.type('6-digit employee PIN', CASHIER_PIN);
  await app.press('Continue', 'Open POS');
  app.service.requests.length = 0;
  await payCash(app);
  await app.pass(60_000);
  expect(arrived(app, 'restaurant')).toEqual({ orders: ALL_ORDERS, sellers: CARLOS, printedAt: ['usb:7:8'] });
});

async function startBehindPage() {
  const app = await startWholeApp({
    prepare: async (service) => {
      testDevice.buildConfig.WEB_APP_URL = WEB_APP;
      await leaveEarlierEntries(service, 'restaurant');
    },
  });
  await app.pass(2000);
  app.service.expireSessions();
  // The page is idle, so nobody renews the token.
  await app.pass(60_000);
  return app;
}

async function openFromPage({ pass }: App): Promise<void> {
  testWebView.props?.onMessage({ data: JSON.stringify({ type: 'OPEN_NATIVE_OFFLINE_REGISTER' }), url: WEB_APP });
  await pass(1000);
}

test('a session that expires behind an idle page costs no sale in the next outage, nor does a line that returns for seconds', async () => {
  const app = await startBehindPage();
  app.setLine(lost);
  await openFromPage(app);
  await app.type('6-digit employee PIN', CASHIER_PIN);
  await app.press('Continue');
  app.setLine(async () => undefined);
  await app.pass(20_000);
  await payCash(app);
  await app.pass(1000);
  expect(testDevice.dialogs).toEqual([]);

  app.setLine(lost);
  await app.pass(30_000);
  await app.type('6-digit employee PIN', CASHIER_PIN);
  await app.press('Continue');
  await payCash(app);
  testDevice.dialogs[0]?.press(CASH_RECEIVED);
  await app.press('Print receipt', 'Done');
});

test('a register that the page opens online after its session has expired shows the login', async () => {
  const app = await startBehindPage();
  await openFromPage(app);
  await app.type('Account', 'somebody');
});
