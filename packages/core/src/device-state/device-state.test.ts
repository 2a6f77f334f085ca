/*
 * Checks when lost requests take the register offline, how the install id is made and kept, and
 * how versions compare. Connectivity, known ids and versions are held in memory by their modules,
 * so a reset runs before each test.
 */
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import {
  connectivityStore,
  formatAppVersion,
  getInstallDeviceId,
  isOutdatedAppVersion,
  mobileFailureVersion,
  peekInstallDeviceId,
  primeDeviceIdentity,
  setMobileAppVersionMetadata,
} from '.';
import { clearLocalDemoSession, startLocalDemoSession } from '../local-demo';
import { getActiveCashierSession } from '../register';
import { resetCoreState } from '../testing';

beforeEach(resetCoreState);

test('two lost requests in a row go offline, and only an answer comes back from it', () => {
  connectivityStore.recordFailure();
  connectivityStore.recordSuccess();
  // The success set the count back to 0, so this failure is the first of a new row and stays below
  // the threshold of 2.
  connectivityStore.recordFailure();
  expect([connectivityStore.isConnected(), connectivityStore.getState().status]).toEqual([true, 'online']);
  connectivityStore.recordFailure();
  // A network that is back doesn't prove that the service answers: serverReachable stays false,
  // and with it the status stays offline.
  connectivityStore.setNetworkConnected(true);
  expect([connectivityStore.isConnected(), connectivityStore.getState().status]).toEqual([false, 'offline']);
  connectivityStore.setNetworkConnected(false);
  connectivityStore.setServerReachable(true);
  expect(connectivityStore.getState().status).toBe('offline');
  connectivityStore.recordSuccess();
  expect(connectivityStore.isConnected()).toBe(true);
});

test('a failed send is no lost connection if the service answers others meanwhile', () => {
  const send = connectivityStore.beginSend;
  // Both leave while the answer count is 0. The 'store' answer raises it to 1 before they fail, so
  // neither failure is counted.
  const slow = [send('report'), send('report')];
  send('store').answered();
  for (const { failed } of slow) failed();
  expect(connectivityStore.isConnected()).toBe(true);

  // The entry for 'report' keeps its first mark of 0 while the answers go on from 1, so its
  // repeated failures never count.
  for (let times = 0; times < 3; times++) {
    send('report').failed();
    send('report').failed();
    expect(connectivityStore.isConnected()).toBe(true);
    send('store').answered();
  }
  // Its own answer removes the entry. The next two failures take their mark from the current count
  // and therefore reach the threshold.
  send('report').answered();
  send('report').failed();
  send('report').failed();
  expect(connectivityStore.isConnected()).toBe(false);
});

test('an address that was last asked while the line was down tells of the next loss as well', () => {
  const now = vi.spyOn(device.clock, 'monotonic').mockReturnValue(0);
  const loseTwo = () => ['pin', 'pin'].forEach((address) => connectivityStore.beginSend(address).failed());
  loseTwo();
  connectivityStore.beginSend('store').answered();
  expect(connectivityStore.isConnected()).toBe(true);

  // The gap of 600,000 ms exceeds the 120,000 for which an address goes on failing, so the mark is
  // taken anew. With the old mark of 0 against one answer, this loss would go unnoticed.
  now.mockReturnValue(600_000);
  loseTwo();
  expect(connectivityStore.isConnected()).toBe(false);
});

test('the first launch makes one install id, however many ask, and it lasts', async () => {
  const [first, second] = await Promise.all([getInstallDeviceId(), primeDeviceIdentity()]);
  expect(first).toMatch(/^android-[0-9a-z]+-[0-9a-z]{2,16}$/);
  expect([second, getActiveCashierSession().deviceId]).toEqual([first, first]);
  // Drops the id from memory as a restart would, so the next call has to find it in storage.
  resetCoreState();
  expect(await getInstallDeviceId()).toBe(first);
});

test('an id that could not be stored is not used', async () => {
  // An id becomes known only after its write succeeds, and a failed load is forgotten, so the
  // later call tries again.
  vi.spyOn(device.storage, 'setItem').mockRejectedValueOnce(new Error('disk full'));
  await expect(getInstallDeviceId()).rejects.toThrow('disk full');
  expect(peekInstallDeviceId()).toBeNull();
  expect(await getInstallDeviceId()).toBe(testDevice.stored.get('brivel_device_install_id'));
});

test('an app that started in a demo has its real id again afterwards', async () => {
  testDevice.stored.set('brivel_device_install_id', ' android-real ');
  startLocalDemoSession('cannabis');
  expect(await getInstallDeviceId()).not.toBe('android-real');
  clearLocalDemoSession();
  expect(await getInstallDeviceId()).toBe('android-real');
});

// Missing parts count as 0 and a suffix such as '-beta' is ignored. A part without a leading
// digit, as in '2..0', makes the text no version.
test.each([
  ['3.1.8', '3.1.10', true],
  ['3.1.8', 'V3.1.8.1', true],
  ['3.1', '3.1.0', false],
  ['v3.2', '3.1.9', false],
  ['3.1.8-beta', '3.1.8', false],
  ['1.0', 'Unknown', false],
  ['1.0', '2..0', false],
  ['', '2.0', false],
])('%j against %j is outdated: %s', (installed, latest, outdated) => {
  expect(isOutdatedAppVersion(installed, latest)).toBe(outdated);
});

test('reports carry the latest version that was ever learnt', () => {
  setMobileAppVersionMetadata({ appVersion: 'v1.0', latestAppVersion: '1.2' });
  // An empty or absent field keeps the earlier value.
  setMobileAppVersionMetadata({ latestAppVersion: '' });
  expect(mobileFailureVersion()).toEqual({ appVersion: '1.0', latestAppVersion: '1.2', appVersionOutdated: true });
  expect([' v1.2 ', 'UNKNOWN', null].map(formatAppVersion)).toEqual(['v1.2', 'Unknown', 'Unknown']);
});
