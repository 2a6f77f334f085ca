/*
 * These tests pin down the demo banner's helpers: the countdown text, the automatic exit, sign-up
 * and the switch of business. They run against a test device, whose build settings they set and
 * whose opened links and dialogs they read back.
 */
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import { claimAutomaticDemoExit, formatMobileDemoTimeRemaining, openDemoSignup, switchDemoBusiness } from '.';
import { subscribeToDemoSessionActivations } from '../session/start-demo';

// The time left is rounded up and never negative: 4200 ms is 4.2 s and reads 0:05, and 5 s past
// the end still reads 0:00. Minutes do not roll over into hours.
test.each([
  [75_000, '1:15'],
  [4200, '0:05'],
  [7_200_000, '120:00'],
  [-5000, '0:00'],
])('%i ms left read %s', (left, text) => expect(formatMobileDemoTimeRemaining(10_000 + left, 10_000)).toBe(text));

test('an expired demo whose exit failed is left again after 30 s, not at once', () => {
  // The claims run in the listed order, because a granted claim starts the wait for the next.
  // Session "a" is granted at 1000, refused 29,999 ms later and granted again at exactly 30 s.
  const claim = (now: number, sessionId = 'a') => claimAutomaticDemoExit({ sessionId, expiresAt: 1000 }, now);
  expect([claim(999), claim(1000), claim(30_999), claim(2000, 'b'), claim(31_000)]).toEqual([
    false,
    true,
    false,
    true,
    true,
  ]);
});

test('sign-up opens the web register, or says where it is', async () => {
  testDevice.buildConfig.WEB_APP_URL = 'https://web.brivel.test/pos#/login';
  await openDemoSignup('cannabis');
  expect(testDevice.openedLinks).toEqual(['https://web.brivel.test/pos#/auth/register?businessType=CANNABIS']);

  vi.spyOn(device.links, 'open').mockRejectedValue(new Error('no browser'));
  void openDemoSignup('cannabis');
  await vi.waitFor(() => expect(testDevice.dialogs[0]?.message).toBe('Visit web.brivel.test to create your account.'));
});

test.each([
  [
    'with a service',
    'https://api.brivel.test/',
    'Leave the demo, and choose “Create workspace” on the sign-in screen.',
  ],
  ['without a service', '', 'Visit the Brivel website to create your account.'],
])('a build %s and without a web register says where an account is created', (_, serviceUrl, message) => {
  testDevice.buildConfig.SERVICE_URL = serviceUrl;
  void openDemoSignup('restaurant');
  expect(testDevice.dialogs).toMatchObject([{ message }]);
});

test.each([
  ['Cannabis', ['Brivel Cannabis']],
  ['Cancel', []],
])('choosing %s activates %j', async (button, expected) => {
  const activated: string[] = [];
  onTestFinished(subscribeToDemoSessionActivations((session) => activated.push(session.businessName)));
  // The promise is held back until a button is pressed, since the switch finishes only after the
  // dialog is answered.
  const switched = switchDemoBusiness();
  testDevice.dialogs[0]?.press(button);
  await switched;
  expect(activated).toEqual(expected);
});
