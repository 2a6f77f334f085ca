import { settle } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import type { Fetch } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { expect, onTestFinished, test, vi } from 'vitest';
import { followDemoLinks } from './demo-links';

// The room of the screens can't be loaded without a DOM.
vi.mock('@brivel/ui', () => ({ showToast: vi.fn() }));

test.each([
  [false, undefined, true],
  [true, 'Cancel', false],
  [true, 'Start demo', true],
])('with a business signed in (%s), a link to a demo is followed after %j: %s', async (isSignedIn, answer, follows) => {
  resetCoreState();
  if (isSignedIn) await signInForTest();
  testDevice.buildConfig.DEMO_SERVICE_URL = 'https://demo.brivel.test/app/v2/';
  const exchange = vi.fn<Fetch>(async () => new Response(null, { status: 410 }));
  testDevice.fetch = exchange;
  onTestFinished(followDemoLinks());
  testDevice.receiveLink('brivel://demo?token=x');
  await settle();
  expect(testDevice.dialogs).toHaveLength(answer ? 1 : 0);
  if (answer) testDevice.dialogs[0]?.press(answer);
  await settle();
  expect(exchange).toHaveBeenCalledTimes(follows ? 1 : 0);
});
