import { render } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import type { PermissionName } from '../../device.types';
import { consoleLog } from '../../log';
import { createTerminalCardReader } from './card-reader';
import { terminalLink } from './terminal-link';
import { TerminalMount } from './terminal-mount';

// The library's own provider and hook run; only its native half is stood in for.
const { native, raise, Emitter } = vi.hoisted(() => {
  class Emitter {
    entries = new Set<{ name: string; listener: (...facts: unknown[]) => void }>();
    addListener(name: string, listener: (...facts: unknown[]) => void) {
      const entry = { name, listener };
      this.entries.add(entry);
      return { remove: () => this.entries.delete(entry) };
    }
    emit(name: string, ...facts: unknown[]) {
      for (const entry of Array.from(this.entries)) if (entry.name === name) entry.listener(...facts);
    }
  }
  const events = new Emitter();
  const native: Record<string, unknown> = { events, getConstants: () => new Proxy({}, { get: (_, name) => name }) };
  return { native, raise: events.emit.bind(events), Emitter };
});
// Its sources, as Metro takes them: its built files require the real React Native.
vi.mock('@stripe/stripe-terminal-react-native', () => import('@stripe/stripe-terminal-react-native/src/index'));
vi.mock('react-native', () => ({
  NativeModules: { StripeTerminalReactNative: native },
  NativeEventEmitter: function () {
    return native.events;
  },
  Platform: { OS: 'android', select: (choices: Record<string, unknown>) => choices.android },
}));
vi.mock('react-native/Libraries/vendor/emitter/EventEmitter', () => ({ default: Emitter }));

// The library reports its calls to its maker, on a timer of its own.
vi.stubGlobal('fetch', async () => new Response('{}'));
afterEach(() => void vi.useRealTimers());

const M2 = { deviceType: 'stripeM2', serialNumber: 'M2-1', locationStatus: 'set' };
const SEARCH = { discoveryMethod: 'bluetoothScan', simulated: false } as const;
const stub = (name: string, answer: unknown) => (native[name] = vi.fn(async (..._: unknown[]) => answer));

async function start(tokenProvider = async () => 'token') {
  const asked: PermissionName[] = [];
  const reader = createTerminalCardReader({
    link: terminalLink,
    permissions: { check: async () => false, request: async (name) => (asked.push(name), 'granted') },
    log: consoleLog,
    readerHostTokenProvider: async () => null,
  });
  const initialize = stub('initialize', {});
  render(<TerminalMount />);
  // As the app does it: neither call waits for a view.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', false);
  reader.configure({ tokenProvider, logLevel: 'error' });
  expect(reader.isInitialized()).toBe(false);
  expect(await reader.initialize()).toEqual({});
  expect(reader.isInitialized()).toBe(true);
  return { reader, asked, initialize };
}

test('a Bluetooth search, which never ends by itself, answers with its first reader, and that one pays', async () => {
  const { reader, asked } = await start();
  const found = vi.fn();
  const stop = reader.subscribe(found);
  stub('discoverReaders', new Promise(() => {}));
  const searching = reader.discoverReaders(SEARCH);
  await vi.waitFor(() => expect(native.discoverReaders).toHaveBeenCalled());
  raise('UPDATE_DISCOVERED_READERS', { readers: [M2] });
  expect([await searching, asked]).toEqual([{}, ['location', 'bluetoothScan', 'bluetoothConnect']]);
  stop();

  const connect = stub('connectReader', { reader: M2 });
  const endSearch = stub('cancelDiscovering', {});
  const params = { discoveryMethod: 'bluetoothScan', reader: found.mock.lastCall?.[0].readers[0] } as const;
  expect((await reader.connectReader(params)).error?.message).toMatch(/no Stripe Terminal location/);
  expect(await reader.connectReader({ ...params, locationId: 'tml_1' })).toEqual({ reader: M2 });
  // By the connection that failed, and not by the one that was made.
  expect(endSearch).toHaveBeenCalledOnce();
  expect(connect.mock.lastCall?.[0]).toMatchObject({ reader: M2, locationId: 'tml_1' });

  const intent = { id: 'pi_1', sdkUuid: 'u', status: 'requiresConfirmation' };
  const apiError = { code: 'card_declined', declineCode: 'lost_card', message: 'Declined.' };
  const confirm = stub('confirmPaymentIntent', { error: { code: 'DECLINED_BY_STRIPE_API', message: 'No.', apiError } });
  const answer = await reader.confirmPaymentIntent(intent);
  expect(confirm.mock.lastCall?.[0]).toEqual({ paymentIntent: intent });
  expect(JSON.parse(JSON.stringify(answer))).toMatchObject({
    error: { code: 'DECLINED_BY_STRIPE_API', message: 'No.', apiError },
  });
});

test('a search that finds nothing answers in time, and one that fails says why', async () => {
  const { reader } = await start();
  stub('discoverReaders', { error: { code: 'BLUETOOTH_ERROR', message: 'Bluetooth is off.' } });
  expect((await reader.discoverReaders(SEARCH)).error?.message).toBe('Bluetooth is off.');

  vi.useFakeTimers();
  stub('discoverReaders', new Promise(() => {}));
  const searching = reader.discoverReaders(SEARCH);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await searching).toEqual({});
});

test("a smart reader's own token provider arrives as the marker that it is", async () => {
  const { AppsOnDevicesConnectionTokenProvider } = await import('@stripe/stripe-terminal-react-native');
  const { initialize } = await start(AppsOnDevicesConnectionTokenProvider);
  expect(initialize.mock.lastCall?.[0]).toMatchObject({ useAppsOnDevicesConnectionTokenProvider: true });
});

test('a payment that was stored offline is announced once when it has been forwarded', async () => {
  const { reader } = await start();
  const heard = vi.fn();
  const stop = reader.subscribe(heard);
  const paymentIntent = { id: 'pi_2', metadata: { brivel_offline_correlation_id: 'c' } };
  raise('FORWARD_PAYMENT_INTENT', { result: paymentIntent });
  stop();
  expect(heard.mock.calls).toEqual([[{ type: 'paymentForwarded', paymentIntent }]]);
});

test.each([
  ['none is connected', 'notConnected', {}, true],
  ['one is just connecting', 'connecting', {}, true],
  ['one can’t be disconnected', 'connected', { error: { code: 'BUSY', message: 'Busy.' } }, false],
])('one store’s credentials are gone only with its reader: %s', async (_, status, disconnected, areCleared) => {
  const { reader } = await start();
  stub('getConnectionStatus', status);
  const disconnect = stub('disconnectReader', disconnected);
  const clear = stub('clearCachedCredentials', {});
  const { error } = await reader.clearCredentials();
  expect([error === undefined, clear.mock.calls.length === 1]).toEqual([areCleared, areCleared]);
  expect(disconnect).toHaveBeenCalledTimes(status === 'notConnected' ? 0 : 1);
});
