/*
 * Runs the connectivity watch on fake timers against a scripted device and reads the outcome from
 * the shared connectivity store. `watching` starts a watch, lets its first probe finish and hands
 * back its controls; the tests then change the network, the app state or the replies, and move the
 * clock. Polls come 15 s apart and a silent probe gives up after 5 s, so the expected moments
 * follow from those two numbers.
 */
import { connectivityStore, startLocalDemoSession } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import type { Fetch } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createConnectivityWatch } from './connectivity-watch';

const status = () => connectivityStore.getState().status;

async function watching() {
  const probe = vi.fn<Fetch>(async () => new Response(null, { status: 500 }));
  testDevice.fetch = probe;
  const watch = createConnectivityWatch();
  const stop = watch.start();
  // The set of running watches and the poll timer are module-wide, so a watch left running would
  // still be the first one in the next test.
  onTestFinished(stop);
  // Moves the clock by nothing and only lets the first probe's promises settle, so the next poll
  // is still a full 15 s away.
  await vi.advanceTimersByTimeAsync(0);
  return { ...watch, probe, stop };
}

beforeEach(() => {
  resetCoreState();
  vi.useFakeTimers();
});

test('it takes two silent probes to go offline, and one answer to come back', async () => {
  const { probe, checkNow } = await watching();
  expect(status()).toBe('online');

  probe.mockImplementation(() => new Promise(() => undefined));
  await vi.advanceTimersByTimeAsync(15_000);
  expect(status()).toBe('checking');
  // The probe from 15 s still hangs, so this call returns at once. The two counted are that one
  // and the one at the start.
  await checkNow();
  expect(probe).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(5000);
  expect(status()).toBe('online');
  // This ends at 35 s: the second silent probe began at 30 s and has just given up.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(status()).toBe('offline');

  probe.mockResolvedValue(new Response(null));
  testDevice.changeNetwork({ isConnected: true, isInternetReachable: null });
  await vi.advanceTimersByTimeAsync(0);
  expect(connectivityStore.isConnected()).toBe(true);
});

test('nothing is probed for a lost network, in the background or after the stop', async () => {
  const { probe, stop } = await watching();
  testDevice.changeNetwork({ isConnected: true, isInternetReachable: false });
  expect(status()).toBe('offline');
  testDevice.changeAppState('background');
  await vi.advanceTimersByTimeAsync(90_000);
  expect(probe).toHaveBeenCalledTimes(1);

  testDevice.changeAppState('active');
  // One probe on the return and one 15 s later, added to the one from the start, make three.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(probe).toHaveBeenCalledTimes(3);

  stop();
  testDevice.changeAppState('active');
  await vi.advanceTimersByTimeAsync(90_000);
  expect(probe).toHaveBeenCalledTimes(3);
});

test('a second watch does not take a service that answers offline again', async () => {
  testDevice.network = { isConnected: true, isInternetReachable: false };
  await watching();
  const seen = new Set<boolean>();
  onTestFinished(connectivityStore.subscribe(() => seen.add(connectivityStore.isConnected())));
  await watching();
  expect([...seen]).toEqual([true]);
});

/**
 * The stall ends at one fixed moment for all requests: those made before it wait for the rest of
 * the time, and later ones are answered at once.
 */
function hang(milliseconds: number): void {
  const goesOnAt = Date.now() + milliseconds;
  testDevice.fetch = () => new Promise((resolve) => setTimeout(resolve, goesOnAt - Date.now(), new Response(null)));
}

test.each<[string, (endFirst: () => void) => void]>([
  ['side by side', () => undefined],
  ['as the app returns', () => (['background', 'active'] as const).forEach(testDevice.changeAppState)],
  ['after the first has ended', (endFirst) => endFirst()],
])('two watches %s lose no connection that hangs for 15 s, and miss none that is lost', async (_, happens) => {
  const first = await watching();
  await vi.advanceTimersByTimeAsync(7000);
  await watching();
  const seen = new Set<boolean>();
  onTestFinished(connectivityStore.subscribe(() => seen.add(connectivityStore.isConnected())));

  hang(15_000);
  happens(first.stop);
  await vi.advanceTimersByTimeAsync(30_000);
  expect([...seen]).toEqual([true]);
  hang(1_000_000);
  // The polls fall 15 s and 30 s into this span and give up at 20 s and 35 s, which makes the two
  // failures.
  await vi.advanceTimersByTimeAsync(40_000);
  expect(status()).toBe('offline');
});

test('a local demo goes on without a network', async () => {
  startLocalDemoSession('restaurant');
  await watching();
  testDevice.changeNetwork({ isConnected: false, isInternetReachable: false });
  expect(connectivityStore.isConnected()).toBe(true);
});
