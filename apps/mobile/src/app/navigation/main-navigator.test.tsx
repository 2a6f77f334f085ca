/*
 * Drives the tab navigator as a signed-in person would, against a scripted business service and a
 * test device. Each test mounts through `showTabs`, which ends on the Device tab, and then works
 * the controls with `press` or opens a route by name through the `tabs` ref. Outcomes are read
 * from the screen, the core stores or `testDevice`. The stores and the request coordinator outlive
 * a test, so the hooks reset them first; the service is scripted before the sign-in, and both come
 * before the mount.
 */
import { sharedRequestCoordinator } from '@brivel/api';
import { settle } from '@brivel/api/testing';
import { authStore, nativeThemeStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { resetOfflineState } from '@brivel/offline/testing';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { serveBusiness } from '../../testing/business-service';
import { AndroidUpdateNotice } from '../updates';
import type { MainRoutes } from '../common';
import { HOSTED_ADMIN_ROUTES, HOSTED_CATALOG_SCREENS, HOSTED_SETTINGS_SCREENS } from '../settings';
import { HOSTED_MAIN_SCREENS } from './hosted-main-routes';
import { MainNavigator } from './main-navigator';

/**
 * One ref for the whole file. `showTabs` attaches it to the container that it mounts, so a test
 * can navigate with it only after that.
 */
const tabs = createNavigationContainerRef<MainRoutes>();

/**
 * A fresh `QueryClient` for each mount keeps one test's cached replies out of the next.
 */
async function showTabs(): Promise<void> {
  render(
    <QueryClientProvider client={new QueryClient()}>
      <NavigationContainer ref={tabs}>
        <MainNavigator />
        <AndroidUpdateNotice />
      </NavigationContainer>
    </QueryClientProvider>,
  );
  await act(settle);
  await press('tab', 'Device');
}

/**
 * `getByRole` throws at once unless exactly one control matches, so a press is also an assertion.
 * A string must equal the whole accessible name, while a pattern may match a part of it, as
 * `/Device session/` does.
 */
const press = (role: string, name: string | RegExp) => userEvent.click(screen.getByRole(role, { name }));

async function answerDialog(button: string): Promise<void> {
  testDevice.dialogs[0]?.press(button);
  await act(settle);
}

beforeEach(resetOfflineState);
beforeEach(async () => {
  resetCoreState();
  sharedRequestCoordinator.invalidateAll();
  serveBusiness();
  await signInForTest();
});

test('the appearance takes effect at once', async () => {
  await showTabs();
  await press('radio', 'Dark');
  await act(settle);
  expect(nativeThemeStore.getState().preference).toBe('new');
});

// The page and its dialog both have a 'Sign out' button. `press` finds the one on the page, and
// `answerDialog` goes through `testDevice`, so the two are never confused.
test('the device is signed out only on the confirmation', async () => {
  await showTabs();
  await press('button', /Device session/);
  screen.getByText('Jo Owner · acme');
  await press('button', 'Sign out');
  await answerDialog('Stay signed in');
  expect(authStore.getState().isAuthenticated).toBe(true);
  await press('button', 'Sign out');
  await answerDialog('Sign out');
  expect(authStore.getState().isAuthenticated).toBe(false);
});

// The dialog is opened under one token and answered under another. The answer counts only for the
// sign-in that was asked, so the newer token has to survive it.
test('a confirmation that was asked of another sign-in signs nobody out', async () => {
  await showTabs();
  await press('button', /Device session/);
  await press('button', 'Sign out');
  await act(() => authStore.setAuth('other-token', 'other'));
  await answerDialog('Sign out');
  expect(authStore.getState().token).toBe('other-token');
});

test('without an address for account deletion, the person is told whom to ask', async () => {
  await showTabs();
  await press('button', /Device session/);
  await press('link', /Account deletion information/);
  expect(testDevice.dialogs).toMatchObject([{ title: 'Account deletion' }]);

  // The page stays mounted between the two presses, so the address can't be a value read once at
  // the mount.
  testDevice.buildConfig.ACCOUNT_DELETION_URL = 'https://brivel.test/delete';
  await press('link', /Account deletion information/);
  expect(testDevice.openedLinks).toEqual(['https://brivel.test/delete']);
});

test('an update that cannot be opened says so', async () => {
  const release = { version: '4.0.0', versionCode: 9, mandatory: true, apkUrl: 'https://brivel.test/4.apk' };
  serveBusiness({ 'POST android-updates/check': { release } });
  // The installed code 8 is below the release's 9, so there is an update to offer.
  testDevice.deviceInfo = { appVersionCode: 8 };
  vi.spyOn(device.links, 'open').mockRejectedValue(new Error('No app opens this.'));
  await showTabs();
  await press('button', /Required app update/);
  // The alert follows only once the rejected `open` has been handled, hence the waiting query.
  expect((await screen.findByRole('alert')).textContent).toContain('could not be opened');
});

test('a page of the web register explains where it is, and leads back', async () => {
  await showTabs();
  act(() => tabs.navigate('Settings', { screen: 'KitchenPrintColor' }));
  screen.getByRole('heading', { name: 'Kitchen print colors' });
  screen.getByText('In the main app, open Settings → Kitchen colors.');
  screen.getByText(/address is not configured/);
  expect(screen.queryByText(/on-device demo/)).toBeNull();
  await press('button', 'Back');
  screen.getByRole('heading', { name: 'Device settings' });
});

test('a page without a tab leads back to the tab from which it was opened', async () => {
  await showTabs();
  // `showTabs` ended on Device, which is not the first route, so a Back that merely led to the
  // first route would fail here.
  act(() => tabs.navigate('CannabisOperations'));
  await press('button', 'Back');
  screen.getByRole('heading', { name: 'Device settings' });
});

test('every route to which no control leads opens by its name', async () => {
  await showTabs();
  // Pages inside a stack become pairs such as `['Settings', name]`. Main routes are arrays of one,
  // so their `page` is undefined in the loop and the route itself is expected to be current.
  const inStack = (stack: string, routes: object) => Object.keys(routes).map((name) => [stack, name] as const);
  const hostedPages = [
    ...Object.keys(HOSTED_MAIN_SCREENS).map((name) => [name] as const),
    ...inStack('Settings', HOSTED_SETTINGS_SCREENS),
    ...inStack('Menu', HOSTED_CATALOG_SCREENS),
    ...inStack('Admin', HOSTED_ADMIN_ROUTES),
  ];
  for (const [route, page] of hostedPages) {
    const params = page ? { screen: page } : undefined;
    // A reset opens each route from a clean state, and not on top of the one before.
    act(() => tabs.resetRoot({ routes: [{ name: route, params }] }));
    expect(tabs.getCurrentRoute()?.name).toBe(page ?? route);
    screen.getByText(/^Available in the main app when connected/);
  }

  act(() => tabs.resetRoot({ routes: [{ name: 'Service' }] }));
  await screen.findByRole('heading', { name: 'Recovery review' });
}, 60_000);
