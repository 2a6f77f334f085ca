/*
 * Runs the scanner session, the configuration writes and the reconnecting against a fake Star
 * printer and the real settings code. Most cases open a session, move the device's scope and the
 * page's session in some order, and then look at whether a printer is open and what the page was
 * told. The last three call the lower parts directly, to check the order of configurations, the
 * waiting times and a stop during connecting.
 */
import { heldReply, settle } from '@brivel/api/testing';
import { resetCoreState } from '@brivel/core/testing';
import { createFakeStarPrinters, testDevice } from '@brivel/device/testing';
import { loadPrinterHostedScannerEnabled, loadTcpConfig } from '@brivel/printing';
import type { ScannerPush } from '@brivel/records';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { applyNativeStarScannerConfig, createNativeStarScannerSession, startScannerReconnectSupervisor } from '.';

const SESSION = { tenantSlug: 'acme', token: 't', loginIdentity: 'web-1', profileId: 12, selectedStoreId: 3 };
/**
 * The spaces around the host must be trimmed, and the absent port must become 9100.
 */
const CONFIG = { enabled: true, host: ' 10.0.0.9 ', model: 'mC-Print3' };
/**
 * Tenant, profile, store and station, in the order in which the device's scope is compared with
 * the session.
 */
const scopeOf = (storeId: number | null) => JSON.stringify(['acme', 12, storeId, null]);

/**
 * Starts a session on a fresh fake and stops it when the test ends. The helpers wait for pending
 * work to settle, so a check sees the outcome of the step before it.
 */
function openSession() {
  const star = (testDevice.starPrinters = createFakeStarPrinters());
  const pushes: ScannerPush[] = [];
  const session = createNativeStarScannerSession({ emitToWeb: (push) => pushes.push(push) });
  const stop = session.start();
  onTestFinished(async () => {
    stop();
    await settle();
  });
  const show = async (sessionScope: string, foreground = true) => {
    session.setConditions({ foreground, focused: true, sessionScope });
    await settle();
  };
  return {
    session,
    show,
    isConnected: () => star.printers.some((printer) => printer.isOpen),
    // The newest printer, because a reconnect may have created another.
    scanner: () => star.printers.at(-1)?.inputDeviceDelegate,
    // Takes the pushes out as it reads them, so each call gives what came since the last. A status
    // is shortened to its state, and a scan stays whole.
    told: () =>
      pushes.splice(0).map(({ type, payload }) => (type === 'NATIVE_SCANNER_STATUS' ? payload.state : payload)),
  };
}

beforeEach(resetCoreState);
afterEach(() => void vi.useRealTimers());

test('a configuration waits for the first session, and scans reach the page only while it is in front', async () => {
  const { session, show, isConnected, scanner, told } = openSession();
  await show(scopeOf(3));
  // No session is known yet, so the configuration is held and answered as not applied. The update
  // below then applies it.
  expect(await session.configure(CONFIG)).toEqual({ applied: false, changed: false });
  session.updateSession(SESSION);
  await settle();
  expect(await loadTcpConfig()).toEqual({ host: '10.0.0.9', port: 9100 });
  // The first state is the waiting status, read while scanning was still switched off. The other
  // two come from the run that the held configuration started.
  expect(told()).toEqual(['not_configured', 'connecting', 'printer_connected']);

  scanner()?.onConnected?.();
  scanner()?.onDataReceived?.([...new TextEncoder().encode('4006381333931\r\n')]);
  // Names no sign-in and no store, so the merge keeps both, the key stays the same and the
  // connection must survive.
  session.updateSession({ tenantSlug: 'acme', token: 'renewed' });
  await vi.waitFor(() =>
    expect(told()).toContainEqual(expect.objectContaining({ barcode: '4006381333931', format: null })),
  );
  expect(isConnected()).toBe(true);

  await show(scopeOf(3), false);
  expect(isConnected()).toBe(false);
  await show(scopeOf(3));
  expect(isConnected()).toBe(true);
});

test('a session that the page announced outlasts the scope that follows it, but not the next one', async () => {
  const { session, show, isConnected } = openSession();
  await show(scopeOf(3));
  session.updateSession(SESSION);
  // The page is now at store 4 while the device's scope still says 3.
  session.updateSession({ ...SESSION, selectedStoreId: 4 });
  await session.configure(CONFIG);
  // A scope without a store doesn't agree with store 4, so it is taken for a step on the way. The
  // next one agrees and binds the session.
  await show(scopeOf(null));
  await show(scopeOf(4));
  expect(isConnected()).toBe(true);

  // The session is bound by now, so this change of scope drops it together with its configuration.
  await show(scopeOf(5));
  expect(isConnected()).toBe(false);
  expect(await session.configure(CONFIG)).toMatchObject({ applied: false });
});

test('a configuration outlasts the steps in which the device takes the page’s sign-in over, but not the person', async () => {
  const { session, show, isConnected } = openSession();
  // As after a start, when the device is still signed in.
  await show(scopeOf(3));
  session.updateSession(SESSION);
  await session.configure(CONFIG);
  // The device signs out, then has a store, and then the profile too. Only the last of the three
  // scopes agrees with the session.
  await show(JSON.stringify(['acme', null, null, null]));
  await show(JSON.stringify(['acme', null, 3, null]));
  await show(scopeOf(3));
  expect(isConnected()).toBe(true);

  // The key holds no profile, so it stays the same here. The change from 12 to 13 has to be
  // noticed by itself.
  session.updateSession({ ...SESSION, profileId: 13 });
  await settle();
  expect(isConnected()).toBe(false);
});

test('a configuration for another store, another model or a page that signed out stores nothing', async () => {
  const { session, show } = openSession();
  await show(scopeOf(3));
  session.updateSession(SESSION);
  await session.configure({ ...CONFIG, session: { tenantSlug: 'acme', loginIdentity: 'web-1', storeId: 4 } });
  await session.configure({ ...CONFIG, model: 'SP742' });
  // Not awaited, so that the sign-out below overtakes it before its first write.
  const overtaken = session.configure(CONFIG);
  session.clearSession();
  // After a sign-out a configuration is refused and not held, so the session that follows finds
  // nothing to apply.
  await Promise.all([overtaken, session.configure(CONFIG)]);
  session.updateSession(SESSION);
  await settle();
  expect([await loadTcpConfig(), await loadPrinterHostedScannerEnabled()]).toEqual([null, false]);
});

test('configurations run in their order, and only a real change is one', async () => {
  const off = { enabled: false };
  // All four start at once. Scanning is off at first, so the first changes nothing, the second
  // switches it on, the third repeats it and the last switches it off.
  const answers = await Promise.all([off, CONFIG, CONFIG, off].map((config) => applyNativeStarScannerConfig(config)));
  expect(answers.map(({ changed }) => changed)).toEqual([false, true, false, true]);
});

test('a printer that stays away is tried ever more rarely', async () => {
  // The clock starts at zero, so each try is noted in seconds since the start.
  vi.useFakeTimers({ now: 0 });
  const tries: number[] = [];
  const stop = startScannerReconnectSupervisor({
    async connect() {
      tries.push(Date.now() / 1000);
      throw new Error('No route');
    },
  });
  await vi.advanceTimersByTimeAsync(90_000);
  stop();
  await vi.advanceTimersByTimeAsync(90_000);
  // The waits are 2, 4, 8 and 16 seconds, and then 30, as the doubled 32 is over the limit. The 90
  // seconds after the stop add no try.
  expect(tries).toEqual([0, 2, 6, 14, 30, 60, 90]);
});

test('a connection that opens after the stop is closed, and its errors go unheard', async () => {
  const opening = heldReply();
  const [close, onError] = [vi.fn<() => void>(), vi.fn<() => void>()];
  const stop = startScannerReconnectSupervisor({
    onError,
    // Held open until after the stop. It then reports an error and still hands over a connection,
    // which must be closed once.
    async connect(report) {
      await opening.reply();
      report('Lost');
      return close;
    },
  });
  await settle();
  stop();
  await opening.release({});
  expect([close.mock.calls.length, onError.mock.calls.length]).toEqual([1, 0]);
});
