// A device that changes hands in the middle of its work: nothing of one business or store may reach the other, and the
// first finds its own again. Only the hardware is shared by the stores of one business.
import { brivelApi, onboardingRepository } from '@brivel/api';
import { heldReply, settle } from '@brivel/api/testing';
import {
  authStore,
  currentRegisterScope,
  setActiveCashierSession,
  businessEntryKey,
  unlockNativeRegister,
  workspaceStore,
} from '@brivel/core';
import { ownerOfEntry, resetCoreState } from '@brivel/core/testing';
import { createOrder } from '@brivel/demo';
import { device } from '@brivel/device';
import { createFakeCardReader, testDevice } from '@brivel/device/testing';
import {
  acceptOfflineCash,
  nativeCashRows,
  prepareOfflineCatalog,
  prepareOfflineOperator,
  synchronizeNativeCash,
} from '@brivel/offline';
import {
  answeringDialogs,
  CASH_RECEIVED,
  cashRequest,
  ENABLE_OFFLINE,
  resetOfflineState,
  snapshotForTest,
} from '@brivel/offline/testing';
import { createCardReaderFlow, createTerminalBoot, saveStripeTerminalAttempt } from '@brivel/payments';
import { cartLine, ticketWith } from '@brivel/payments/testing';
import {
  loadRoledPrinters,
  loadStoredPrinters,
  mobilePrintQueue,
  type PrinterEntry,
  type PrintQueueRequest,
  saveRoledPrinters,
  saveStoredPrinters,
} from '@brivel/printing';
import {
  loadPosTestMode,
  loadRestaurantPosDraft,
  personalDeviceRepository,
  savePosTestMode,
  saveRestaurantPosDraft,
} from '@brivel/register';
import { expect, onTestFinished, test, vi } from 'vitest';
import { OWNER_PIN, startTestService, testAccount, type TestService } from '../../../tools/test-service';
import { openAccount, requestToken } from './app/auth/login/staff-sign-in';
import { createStoreSelectionFlow } from './app/boot/store-selection/store-selection-flow';
import { loadPairingCheckpoint, savePairingCheckpoint } from './app/payments/terminal-setup/pairing-checkpoint';
import { createRootFlow } from './app/root/root-flow';
import { clearMirroredWebSession, clearMobileSession, mirrorWebSession } from './app/session';
import { resolveTerminalLocationId } from './app/web-shell/commands/terminal-location';
import { failing } from './testing/failing-calls';

// The room of the screens can't be loaded without a DOM.
vi.mock('@brivel/ui', () => ({ showToast: vi.fn() }));

const PLACES = {
  'Main Street': { account: testAccount('two-stores'), storeId: 1 },
  Riverside: { account: testAccount('two-stores'), storeId: 2 },
  'the other business': { account: testAccount('ready'), storeId: 1 },
};
type Place = keyof typeof PLACES;
const HERE: Place = 'Main Street';
const OTHER: Place = 'the other business';
const tenantOf = (place: Place) => PLACES[place].account.tenant;
const TENANTS = [...new Set(Object.values(PLACES).map(({ account }) => account.tenant))];

const NO_ANSWER = { code: 'REQUEST_TIMED_OUT', message: 'The request timed out.' };
const LINE = { productId: 1, productName: 'Test platter', basePrice: 15, quantity: 1 };
const PAPER: Omit<PrintQueueRequest, 'idempotencyKey'> = {
  printerId: 'tcp:10.0.0.9:9100',
  payloadKind: 'escpos',
  payload: { kind: 'escpos', base64: '' },
};

/** A person who reads that it didn't work does it again. */
async function insist(act: () => Promise<void>): Promise<void> {
  await act().catch(act).catch(act);
}

/** The device with its app running, before the test service. */
async function startDevice() {
  resetCoreState();
  const service = await startTestService();
  onTestFinished(service.close);
  testDevice.buildConfig.SERVICE_URL = service.url;
  let reader = (testDevice.cardReader = createFakeCardReader());
  let stop = () => {};
  let orders = 5000;

  /** A start after the app was closed finds only what is stored. */
  async function restart(): Promise<void> {
    stop();
    resetCoreState();
    await resetOfflineState();
    const root = createRootFlow();
    const boot = createTerminalBoot();
    const stops = [root.start(), boot.start()];
    stop = () => stops.forEach((end) => end());
    await vi.waitFor(() => expect(root.getState().bootReady).toBe(true), 10_000);
    boot.setDatabase(true, null);
    await settle();
  }
  await restart();
  onTestFinished(() => stop());

  const ordersOf = (tenant: string) => service.business(tenant).demo().orders;

  return {
    service,
    restart,

    /** Every business has an order of this number. */
    newOrder(): number {
      const id = ++orders;
      for (const tenant of TENANTS) {
        const order = createOrder(service.business(tenant).demo(), { totalAmount: 15, orderDetails: [LINE] });
        Object.assign(order, { id });
      }
      return id;
    },

    /** The businesses that count it as paid, once for each payment. */
    paidAt: (orderId: number) =>
      TENANTS.flatMap((tenant) =>
        ordersOf(tenant)
          .filter(({ id }) => id === orderId)
          .flatMap(({ orderPayments }) => orderPayments.map(() => tenant)),
      ),

    /** The sheet stays open: whoever leaves now has not pressed "Done". */
    async payByCard(
      place: Place,
      orderId: number,
      answer: 'approved' | 'lost' | 'stored' | Promise<void> = 'approved',
    ) {
      const { storeId } = PLACES[place];
      const id = `pi_${orderId}`;
      const charge = { mode: 'card_present', totalCents: 1500, orderId, storeId } as const;
      // What is stored offline has no intent of the service's.
      const clientSecret = answer === 'stored' ? null : `${id}_secret_x`;
      if (clientSecret) {
        reader.intents.set(id, { id, status: 'requiresPaymentMethod', amount: 1500, currency: 'usd' });
        await saveStripeTerminalAttempt({ ...charge, clientSecret });
      }
      reader.card = answer === 'stored' ? 'storesOffline' : 'approves';
      reader.before = (name) => {
        if (name !== 'confirmPaymentIntent') return undefined;
        return answer === 'lost' ? NO_ANSWER : Promise.resolve(answer).then(() => undefined);
      };
      const inputs = { ...charge, clientSecret, onSuccess: () => false, onClose: () => undefined };
      const sheet = createCardReaderFlow(() => inputs);
      const close = sheet.start();
      const payment = sheet.pay();
      await (answer instanceof Promise ? settle() : payment);
      reader.before = () => undefined;
      if (answer === 'lost') reader.intents.set(id, { id, status: 'succeeded', amount: 1500, currency: 'usd' });
      return { sheet, close, payment };
    },

    upload: () => reader.forwardStored(),

    /** Its library forgets all but what it has stored. */
    async restartReader(): Promise<void> {
      const { stored } = reader;
      reader = testDevice.cardReader = createFakeCardReader();
      reader.stored.push(...stored);
      await restart();
    },
  };
}

function standAtRegister(place: Place): void {
  const { storeId } = PLACES[place];
  setActiveCashierSession({ cashierId: 1, cashierRole: 'OWNER', stationId: storeId, drawerId: storeId });
}

async function requestTokenAt({ account }: (typeof PLACES)[Place]) {
  const place = { mode: 'password', workspace: account.tenant } as const;
  return { place, token: await requestToken({ ...place, identifier: account.email, secret: account.password }) };
}

async function signIn(place: Place): Promise<void> {
  const { place: entrance, token } = await requestTokenAt(PLACES[place]);
  await openAccount(token, entrance);
  await authStore.setStoreId(PLACES[place].storeId);
}

/** What the device shows of the place. */
async function belongings(place: Place) {
  const { account, storeId } = PLACES[place];
  const jobs = (await mobilePrintQueue.getQueue()).filter(({ status }) => status !== 'succeeded');
  return {
    printers: (await loadRoledPrinters()).map(({ label }) => label),
    cloudKeys: (await loadStoredPrinters()).map(({ apiKey }) => apiKey),
    handheldOf: (await personalDeviceRepository.getState()).storeId,
    terminalCode: (await loadPairingCheckpoint(storeId))?.deviceCode,
    readerLocation: await resolveTerminalLocationId(storeId),
    ticket: (await loadRestaurantPosDraft(account.tenant, storeId))?.searchQuery,
    papers: jobs.map(({ idempotencyKey, requiresReview }) => [idempotencyKey, requiresReview]),
  };
}

function ownBelongings(place: Place) {
  // Its stores share the hardware, which was last set up here.
  const home = tenantOf(place) === tenantOf(HERE) ? HERE : place;
  return {
    printers: [`Printer of ${home}`],
    cloudKeys: [`key of ${home}`],
    handheldOf: place === home ? PLACES[place].storeId : undefined,
    terminalCode: `code of ${place}`,
    readerLocation: `location of ${place}`,
    ticket: `Ticket of ${place}`,
    papers: [[`Paper of ${place}`, true]],
  };
}

const printerOf = (place: Place): PrinterEntry => ({
  id: 'a',
  label: `Printer of ${place}`,
  role: 'both',
  transport: { kind: 'tcp', host: '10.0.0.9', port: 9100 },
  openDrawer: false,
  rawProtocol: 'escpos',
});

async function setUp(place: Place): Promise<void> {
  const { account, storeId } = PLACES[place];
  await saveRoledPrinters([printerOf(place)]);
  await saveStoredPrinters([{ id: 1, apiKey: `key of ${place}` }]);
  const registration = JSON.stringify({ registered: true, storeId });
  await device.storage.setItem(await businessEntryKey('brivel_personal_device'), registration);
  const pairing = { deviceCodeId: 'a', deviceCode: `code of ${place}`, pairBy: null, pairedDeviceId: null };
  await savePairingCheckpoint(storeId, { ...pairing, pairingStatus: 'UNPAIRED' });
  await resolveTerminalLocationId(storeId, `location of ${place}`);
  const ticket = ticketWith({ cart: [cartLine()], searchQuery: `Ticket of ${place}` });
  await saveRestaurantPosDraft(account.tenant, storeId, ticket);
  await mobilePrintQueue.enqueueAndRun({ ...PAPER, idempotencyKey: `Paper of ${place}` }, async () => ({
    success: false,
    message: 'No paper.',
  }));
}

/** Of whoever is signed in, in the middle of their work. */
async function leaveTraces(): Promise<void> {
  await onboardingRepository.completeOnboardingProfile();
  await onboardingRepository.completeSetupWizard();
  await savePosTestMode(true);
  await workspaceStore.selectStation(1);
}

/** Confirmed, and to be uploaded as an order of its own. */
async function sellOffline(key: number): Promise<void> {
  unlockNativeRegister(currentRegisterScope(), 1);
  const isFirst = (await nativeCashRows()).length === 0;
  const answers = isFirst ? [ENABLE_OFFLINE, CASH_RECEIVED] : [CASH_RECEIVED];
  await answeringDialogs(acceptOfflineCash(cashRequest(`pos:${key}`)), ...answers);
}

/** What a sign-in leaves for the next start. */
async function personLeft() {
  const { selectedStationId } = workspaceStore.getState();
  return { ...(await onboardingRepository.getCompletionFlags()), selectedStationId, testMode: await loadPosTestMode() };
}
const NOBODY = { profileComplete: false, setupComplete: false, selectedStationId: null, testMode: false };

async function arrive(place: Place): Promise<void> {
  const { tenantSlug, storeId } = authStore.getState();
  if (tenantSlug !== tenantOf(place) || storeId !== PLACES[place].storeId) await signIn(place);
  standAtRegister(place);
  await settle();
}

/** While work is pending, the sign-out button refuses. At the end the next person is signed in, or finds the login. */
type Leave = (service: TestService) => Promise<void>;

const TO_ANOTHER_BUSINESS: Record<string, Leave> = {
  async 'after the session has expired'(service) {
    service.expireSessions();
    await brivelApi.workspace.fetchStores().catch(() => undefined);
  },
  'after a sign-out on the hosted page': () => clearMirroredWebSession(),
  async 'by another sign-in on the hosted page'() {
    const { place, token } = await requestTokenAt(PLACES[OTHER]);
    const { storeId: selectedStoreId } = PLACES[OTHER];
    await mirrorWebSession({ tenantSlug: place.workspace, token, loginIdentity: token, profileId: 1, selectedStoreId });
  },
};
async function chooseRiverside(): Promise<void> {
  const selection = createStoreSelectionFlow();
  await selection.choose(PLACES.Riverside.storeId, () => undefined);
  const { error } = selection.getState();
  if (error) throw new Error(error);
}
const WAYS: [string, Place, Leave][] = [
  ...Object.entries(TO_ANOTHER_BUSINESS).map(([way, leave]): [string, Place, Leave] => [way, OTHER, leave]),
  ['by a change of store', 'Riverside', chooseRiverside],
];

test.each(WAYS)(
  'a device that changes hands %s keeps each place apart, whatever fails once',
  async (_, there, leave) => {
    const app = await startDevice();
    const { service } = app;
    for (const place of [there, HERE]) {
      if (place === HERE) await clearMobileSession();
      await arrive(place);
      await setUp(place);
    }
    const productIds = service
      .business(tenantOf(HERE))
      .demo()
      .products.map(({ id }) => id);
    await prepareOfflineOperator(OWNER_PIN, { id: 1 });
    await prepareOfflineCatalog(snapshotForTest({ storeId: 1, productIds }));

    /** Answers the calls of the hand-over, of which `call` fails. */
    async function handOver(call: string | null): Promise<string[]> {
      const step = `when this fails: ${call}`;
      await arrive(HERE);
      await leaveTraces();
      const orders = [app.newOrder(), app.newOrder(), app.newOrder()] as const;
      const sheets = [await app.payByCard(HERE, orders[0]), await app.payByCard(HERE, orders[1], 'lost')];
      await sellOffline(orders[0]);
      const slowPrinter = heldReply();
      const paper = mobilePrintQueue.enqueueAndRun({ ...PAPER, idempotencyKey: step }, async () => {
        await slowPrinter.reply();
        return { success: true, message: '' };
      });
      await settle();

      const { calls, mend } = failing(call);
      await insist(() => leave(service));
      for (const { close } of sheets) close();
      await insist(() => arrive(there));
      mend();
      await app.restart();
      expect([null, tenantOf(there)], step).toContain(authStore.getState().tenantSlug);
      if (there === OTHER) expect(await personLeft(), step).toEqual(NOBODY);

      await arrive(there);
      const before = service.requests.length;
      await slowPrinter.release();
      await paper;
      expect(await belongings(there), step).toEqual(ownBelongings(there));
      expect(await synchronizeNativeCash(), step).toEqual({ processed: 0, failed: 0 });
      const own = await app.payByCard(there, orders[2]);
      await own.sheet.finish(false);
      own.close();
      await settle();
      const tenants = service.requests.slice(before).map(({ headers }) => headers['tenant-name']);
      expect(new Set(tenants), step).toEqual(new Set([tenantOf(there)]));
      expect(orders.map(app.paidAt), step).toEqual([[], [], [tenantOf(there)]]);

      await clearMobileSession();
      await arrive(HERE);
      expect(await belongings(HERE), step).toEqual(ownBelongings(HERE));
      expect(await synchronizeNativeCash(), step).toEqual({ processed: 1, failed: 0 });
      expect(orders.map(app.paidAt), step).toEqual([[tenantOf(HERE)], [tenantOf(HERE)], [tenantOf(there)]]);
      return calls;
    }

    for (const call of new Set(await handOver(null))) await handOver(call);
    const names = [...testDevice.stored.keys(), ...testDevice.secrets.keys()];
    expect(names.filter((name) => !ownerOfEntry(name))).toEqual([]);
  },
  120_000,
);

test('a reader that holds offline payments of one store takes no card for another, and gets no token of its own', async () => {
  const app = await startDevice();
  const [first, stored, own] = [app.newOrder(), app.newOrder(), app.newOrder()];
  await arrive(OTHER);
  (await app.payByCard(OTHER, first)).close();
  await settle();
  await clearMobileSession();

  await arrive(HERE);
  const before = app.service.requests.length;
  const sheet = await app.payByCard(HERE, stored, 'stored');
  expect(sheet.sheet.getState()).toMatchObject({ phase: 'success', payment: { storedOffline: true } });
  app.service.expireSessions();
  await brivelApi.workspace.fetchStores().catch(() => undefined);
  sheet.close();

  /** Also after a restart, when the reader's library starts anew. */
  for (const begin of [async () => undefined, app.restartReader]) {
    await begin();
    await arrive(OTHER);
    const refused = await app.payByCard(OTHER, own);
    expect(refused.sheet.getState().issue?.message).toContain('still holds offline payments');
    refused.close();
  }
  expect([stored, own].map(app.paidAt)).toEqual([[], []]);
  const tokens = app.service.requests.slice(before).filter(({ path }) => path.includes('connection_token'));
  expect(new Set(tokens.map(({ headers }) => headers['tenant-name']))).toEqual(new Set([tenantOf(HERE)]));

  await clearMobileSession();
  await arrive(HERE);
  app.upload();
  await settle();
  await clearMobileSession();
  await arrive(OTHER);
  const paid = await app.payByCard(OTHER, own);
  await paid.sheet.finish(false);
  await settle();
  expect([stored, own].map(app.paidAt)).toEqual([[tenantOf(HERE)], [tenantOf(OTHER)]]);
}, 30_000);

test('a card that is at the reader while the device changes hands is its own order’s, and the next one waits', async () => {
  const app = await startDevice();
  const [late, own] = [app.newOrder(), app.newOrder()];
  await arrive(HERE);
  const tap = heldReply();
  const sheet = await app.payByCard(
    HERE,
    late,
    tap.reply().then(() => undefined),
  );
  await clearMirroredWebSession();
  sheet.close();

  await arrive(OTHER);
  const refused = await app.payByCard(OTHER, own);
  expect(refused.sheet.getState().issue?.message).toContain('still busy');
  await tap.release();
  await sheet.payment;
  await refused.sheet.pay();
  await refused.sheet.finish(false);
  await settle();
  expect([late, own].map(app.paidAt)).toEqual([[], [tenantOf(OTHER)]]);
  await clearMobileSession();
  await arrive(HERE);
  expect([late, own].map(app.paidAt)).toEqual([[tenantOf(HERE)], [tenantOf(OTHER)]]);
});

test('printers that an earlier version stored for everybody belong to the first business that signs in', async () => {
  await startDevice();
  testDevice.stored.set('brivel_printers_roled', JSON.stringify([printerOf(HERE)]));
  const seen: [Place, number][] = [];
  for (const place of [HERE, 'Riverside', OTHER, HERE] as const) {
    await arrive(place);
    // The first doesn't look.
    if (seen.length > 0 || place !== HERE) seen.push([place, (await loadRoledPrinters()).length]);
    await clearMobileSession();
  }
  expect(seen).toEqual([
    ['Riverside', 1],
    [OTHER, 0],
    [HERE, 1],
  ]);
});
