/*
 * Checks the choice of OS version, the timing of events from sign-in to sign-out, and the
 * reporter's queue by itself. The timing test runs the real lifecycle on fake timers against a
 * scripted service, while the queue test passes its own send functions to flush.
 */
import { authStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { asRecord } from '@brivel/core/values';
import { testDevice } from '@brivel/device/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createLifecycleReporter, mobileOsMetadata, type ClientLifecycleEvent } from '.';
import { scriptAppService, settle } from '../testing';
import { createClientLifecycle } from './client-lifecycle';

const CONTEXT = { deviceId: 'd', platform: 'android', appVersion: '1', buildId: 'b' } as const;

// Level 32 is entry 32 - 21 = 11 of the version table, '12L'. Level 38 is past the table's end, so
// the level stands alone, and 19 is below the first level, so only the stated release is kept.
test.each([
  ['14', 34, { androidApiLevel: 34, osVersion: '14', osVersionSource: 'native' }],
  ['34', 34, { androidApiLevel: 34, osVersion: '14', osVersionSource: 'android-api-level' }],
  ['', 32, { androidApiLevel: 32, osVersion: '12L', osVersionSource: 'android-api-level' }],
  [30, undefined, { androidApiLevel: 30, osVersion: '11', osVersionSource: 'android-api-level' }],
  ['4.4', 19, { osVersion: '4.4', osVersionSource: 'native' }],
  ['', 38, { androidApiLevel: 38 }],
])('release %j at level %j', (release, level, expected) => {
  expect(mobileOsMetadata('android', release, level)).toStrictEqual(expected);
});

test('a sign-in reports the launch, each return, and a heartbeat every five minutes', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  resetCoreState();
  const service = scriptAppService({ 'POST client-lifecycle': {} });
  const kinds = () => service.requests.splice(0).map(({ body }) => asRecord(body).eventKind);
  onTestFinished(createClientLifecycle().start());
  // Two ticks pass here, but without an identity the reporter queues nothing.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(kinds()).toEqual([]);

  await signInForTest();
  await settle();
  testDevice.changeAppState('background');
  testDevice.changeAppState('active');
  // The second heartbeat is due 300 seconds after the first and waits for a 30-second tick. 310
  // seconds leave room for that one and not for a third.
  await vi.advanceTimersByTimeAsync(310_000);
  expect(kinds()).toEqual(['APP_LAUNCHED', 'HEARTBEAT', 'FOREGROUND', 'HEARTBEAT']);

  await authStore.clearAuth();
  await vi.advanceTimersByTimeAsync(600_000);
  expect(kinds()).toEqual([]);
});

test('unsent events wait, up to thirty, and a send for the last person takes none from the next', async () => {
  const reporter = createLifecycleReporter('APP_LAUNCHED');
  const sent: string[] = [];
  const send = async ({ eventKind }: ClientLifecycleEvent) => sent.push(eventKind);
  reporter.activate('acme:1', CONTEXT);
  // The launch already holds one of the thirty places, so 29 of these 40 are kept and 11 dropped.
  for (let count = 0; count < 40; count++) reporter.observe('FOREGROUND');
  await reporter.flush(() => Promise.reject(new Error('Offline')));
  await reporter.flush(send);
  expect([sent[0], sent.splice(0).length]).toEqual(['APP_LAUNCHED', 30]);

  reporter.observe('FOREGROUND');
  // The account changes while acme:1's event is being sent. The shift that follows must take from
  // acme:1's queue, which leaves acme:2's launch for the next flush.
  await reporter.flush(async () => reporter.activate('acme:2', CONTEXT));
  await reporter.flush(send);
  expect(sent).toEqual(['APP_LAUNCHED']);
});
