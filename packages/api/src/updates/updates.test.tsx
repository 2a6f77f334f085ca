/*
 * Checks the release rules directly, then the whole path from a scripted service reply to the
 * notice, the opened link or the hook's value. Device facts, dialogs, opened links and app state
 * come from the test device, and the sign-in is switched through the auth store. Several cases
 * change the sign-in or session while a request or dialog is pending, since a late answer must not
 * reach the wrong tenant.
 */
import { authStore, getMobileAppVersionMetadata, setActiveCashierSession } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { act, renderHook, waitFor } from '@testing-library/react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { failure, scriptAppService, type SentRequest } from '../testing';
import {
  type AndroidReleaseManifest,
  checkAndroidReleaseStatus,
  checkForAndroidUpdate,
  dismissAndroidUpdate,
  openAndroidRecovery,
  openAndroidUpdate,
  resolveAndroidReleaseStatus,
  resolveAndroidUpdateNotice,
  startAndroidUpdateChecks,
  useAndroidUpdateNotice,
} from '.';

const CHECK = 'POST android-updates/check';
const release: AndroidReleaseManifest = { version: '4.0.0', versionCode: 40, apkUrl: 'https://files.test/40.apk' };

let service: ReturnType<typeof scriptAppService>;

// Unless a case changes it, tenant acme has code 30 installed and is offered code 40, so an update
// is available but not required.
beforeEach(() => {
  resetCoreState();
  authStore.setState({ tenantSlug: 'acme', token: 't' });
  testDevice.deviceInfo = { appVersionName: '3.0.0', appVersionCode: 30 };
  service = scriptAppService({ [CHECK]: { release } });
});

// The last column is the notice's required flag; undefined means that there is no notice at all,
// which differs from false, an optional one.
test.each([
  ['a newer release', {}, null, false],
  ['the installed release', { versionCode: 30, mandatory: true }, null, undefined],
  ['a release without a package', { apkUrl: '' }, null, undefined],
  ['a dismissed release', {}, '4.0.0', undefined],
  ['a dismissed release that is mandatory', { mandatory: true }, '4.0.0', true],
  ['an install below the minimum', { minimumVersionCode: 31 }, null, true],
  ['an install at the minimum', { minimumVersionCode: 30 }, null, false],
  ['a minimum above the release itself', { minimumVersionCode: 41 }, null, false],
])('the notice for %s', (_, change, dismissedVersion, required) => {
  const manifest = { ...release, ...change };
  expect(resolveAndroidUpdateNotice({ manifest, installedVersionCode: 30, dismissedVersion })?.required).toBe(required);
});

// No installed code is given, so 3.10 is compared with 4.0.0 by name. The release is mandatory,
// yet the update is not required, because that rule needs both codes.
test('without an installed code the version names decide', () => {
  const status = resolveAndroidReleaseStatus({ manifest: { ...release, mandatory: true }, installedVersion: '3.10' });
  expect(status).toMatchObject({ updateAvailable: true, updateRequired: false, installedVersionCode: null });
});

// Each of these ends the check before the request is made, so the empty list of sent requests
// matters as much as the null.
test.each([
  ['a test build', { appVersionCode: 30, distribution: 'preprod' }],
  ['a build without a version code', { appVersionCode: 0 }],
  ['a device that tells nothing', null],
])('%s asks for nothing', async (_, deviceInfo) => {
  testDevice.deviceInfo = deviceInfo;
  expect(await checkAndroidReleaseStatus()).toBeNull();
  expect(service.sent()).toEqual([]);
});

test('a check records the latest version, and a dismissal holds for one tenant', async () => {
  await dismissAndroidUpdate('4.0.0');
  expect(await checkForAndroidUpdate()).toBeNull();
  expect(service.requests[0]?.body).toMatchObject({ installedVersion: '3.0.0', installedVersionCode: 30 });
  // The latest version is recorded as soon as the reply is read, before the dismissal hides the
  // notice.
  expect(getMobileAppVersionMetadata()).toMatchObject({ latestAppVersion: '4.0.0', appVersionOutdated: true });

  // The dismissal is stored under a key that holds the tenant's name, so the other tenant finds
  // none. The installation is direct because the device facts name no installer.
  authStore.setState({ tenantSlug: 'other' });
  expect(await checkForAndroidUpdate()).toEqual({ manifest: release, required: false, installation: 'direct' });
});

// The reader test comes after the request, so a smart reader still reports its version and records
// the latest one; only the notice is held back, even a required one.
test.each([
  ['a tablet', {}, {}, true],
  ['a smart reader that its build names', { APPS_ON_DEVICES: 'true' }, {}, undefined],
  ['a smart reader that names itself', {}, { isStripeReader: true }, undefined],
])('a required update on %s, which tells its version either way', async (_, build, facts, required) => {
  Object.assign(testDevice.buildConfig, build);
  testDevice.deviceInfo = { ...testDevice.deviceInfo, ...facts };
  service.script[CHECK] = { release: { ...release, mandatory: true } };
  expect((await checkForAndroidUpdate())?.required).toBe(required);
  expect(service.requests).toMatchObject([{ body: { installedVersion: '3.0.0', installedVersionCode: 30 } }]);
  expect(getMobileAppVersionMetadata().latestAppVersion).toBe('4.0.0');
});

test('an update opens only while the service still offers it, on the web when there is no store app', async () => {
  const notice = { manifest: release, required: false, installation: 'google-play' } as const;
  // Only the first call fails, which is the one with the store app's link. The second goes through
  // to the test device, so just the web listing is recorded.
  vi.spyOn(device.links, 'open').mockRejectedValueOnce(new Error('No store app'));
  await openAndroidUpdate(notice);
  expect(testDevice.openedLinks).toEqual(['https://play.google.com/store/apps/details?id=com.brivel.mobile']);

  // Code 41 is not the 40 that the notice was about, and a refused request gives no status; both
  // must leave the links untouched.
  for (const answer of [{ release: { ...release, versionCode: 41 } }, failure(403)]) {
    service.script[CHECK] = answer;
    await openAndroidUpdate(notice);
  }
  // The one link is still the web listing from the first call.
  expect(testDevice.openedLinks).toHaveLength(1);
});

// The token is set while the dialog is open: setting 't' again keeps the sign-in, and another
// token voids the consent even though the download was confirmed.
test.each([
  ['Download APK', 't', [release.apkUrl]],
  ['Download APK', 'another token', []],
  ['Cancel', 't', []],
])('the previous version after "%s" with the token "%s"', async (button, token, opened) => {
  service.script[CHECK] = { previousRelease: release };
  const done = openAndroidRecovery('previous');
  // The dialog appears only after the first status check is answered, so the press has to wait for
  // it.
  await vi.waitFor(() => expect(testDevice.dialogs).toHaveLength(1));
  authStore.setState({ token });
  testDevice.dialogs[0]?.press(button);
  await done;
  expect(testDevice.openedLinks).toEqual(opened);
});

test('the notice follows the tenant, also through a switch in the middle of a check', async () => {
  const { result } = renderHook(useAndroidUpdateNotice);
  // Stopping at the end of the test keeps the timer and subscriptions from running on into the
  // next one.
  onTestFinished(startAndroidUpdateChecks());
  await waitFor(() => expect(result.current?.manifest.version).toBe('4.0.0'));

  // The request for the second tenant switches to the third before it is answered. Its reply of
  // 4.0.0 must be dropped, and the check that then runs again for the third tenant brings 5.0.0.
  service.script[CHECK] = ({ headers }: SentRequest) => {
    if (headers['tenant-name'] === 'third') return { release: { ...release, version: '5.0.0' } };
    authStore.setState({ tenantSlug: 'third' });
    return { release };
  };
  act(() => authStore.setState({ tenantSlug: 'second' }));
  // The old notice goes at once, without waiting for the new tenant's answer.
  expect(result.current).toBeNull();
  await waitFor(() => expect(result.current?.manifest.version).toBe('5.0.0'));
});

// Tenant and token stay the same here, but the session changes under the first request. The check
// runs again, and that request carries drawer 7, so the session holds still and the notice is
// published.
test('a drawer that is chosen in the middle of a check does not hide the update', async () => {
  service.script[CHECK] = ({ headers }: SentRequest) => {
    if (!headers['x-active-drawer-id']) setActiveCashierSession({ drawerId: 7 });
    return { release };
  };
  const { result } = renderHook(useAndroidUpdateNotice);
  onTestFinished(startAndroidUpdateChecks());
  await waitFor(() => expect(result.current?.manifest.version).toBe('4.0.0'));
});

test('checks repeat every five minutes and in the foreground, one at a time, until they are stopped', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const stop = startAndroidUpdateChecks();
  // The first check is still under way, so this return to the foreground starts no second one.
  testDevice.changeAppState('active');
  await vi.advanceTimersByTimeAsync(299_000);
  expect(service.requests).toHaveLength(1);

  // The clock passes 300 seconds, which brings the second request, and the next return to the
  // foreground brings the third.
  await vi.advanceTimersByTimeAsync(2000);
  testDevice.changeAppState('active');
  await vi.advanceTimersByTimeAsync(1000);
  stop();
  // After the stop neither the foreground nor two more periods may add a request, so the count
  // stays at three.
  testDevice.changeAppState('active');
  await vi.advanceTimersByTimeAsync(600_000);
  expect(service.requests).toHaveLength(3);
});
