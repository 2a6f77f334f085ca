import { sharedRequestCoordinator, sessionRepository } from '@brivel/api';
import { authStore, nativeThemeStore, setLanguage } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { menuBoardNavigationRef } from '@brivel/ui';
import { NavigationContainer } from '@react-navigation/native';
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { serveBusiness, settle } from '../boot/testing/boot-service';
import { HOSTED_CATALOG_SCREENS } from '../settings/hosted-catalog-routes';
import { HOSTED_SETTINGS_SCREENS } from '../settings/hosted-settings-routes';
import { AndroidUpdateNotice } from '../updates/android-update-notice';
import { MainNavigator } from './main-navigator';

async function showTabs(): Promise<void> {
  render(
    <NavigationContainer ref={menuBoardNavigationRef}>
      <MainNavigator />
      <AndroidUpdateNotice />
    </NavigationContainer>,
  );
  await act(settle);
}

const press = (role: string, name: string | RegExp) => userEvent.click(screen.getByRole(role, { name }));

async function answerDialog(button: string): Promise<void> {
  testDevice.dialogs[0]?.press(button);
  await act(settle);
}

beforeEach(async () => {
  resetCoreState();
  sharedRequestCoordinator.invalidateAll();
  serveBusiness();
  await signInForTest();
});

test('appearance and language take effect at once and are kept', async () => {
  onTestFinished(() => setLanguage('en'));
  await showTabs();
  await press('radio', 'Dark');
  await press('radio', 'Español');
  await act(settle);
  expect(nativeThemeStore.getState().preference).toBe('new');
  expect(testDevice.stored.get('brivel_locale')).toBe('es');
  expect(screen.getAllByRole('tab').map((tab) => tab.textContent)).toEqual(['Dispositivo']);
});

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

  testDevice.buildConfig.ACCOUNT_DELETION_URL = 'https://brivel.test/delete';
  await press('link', /Account deletion information/);
  expect(testDevice.openedLinks).toEqual(['https://brivel.test/delete']);
});

test('an update that cannot be opened says so', async () => {
  const release = { version: '4.0.0', versionCode: 9, mandatory: true, apkUrl: 'https://brivel.test/4.apk' };
  serveBusiness({ 'POST android-updates/check': { release } });
  testDevice.deviceInfo = { appVersionCode: 8 };
  await sessionRepository.saveTenantSlug('acme');
  await sessionRepository.saveBearerToken('test-token');
  vi.spyOn(device.links, 'open').mockRejectedValue(new Error('No app opens this.'));
  await showTabs();
  await press('button', /Required app update/);
  expect((await screen.findByRole('alert')).textContent).toContain('could not be opened');
});

test('a page of the web register explains where it is, and leads back', async () => {
  await showTabs();
  act(() => menuBoardNavigationRef.navigate('Settings', { screen: 'KitchenPrintColor' }));
  screen.getByRole('heading', { name: 'Kitchen print colors' });
  screen.getByText('In the main app, open Settings → Kitchen colors.');
  screen.getByText(/address is not configured/);
  expect(screen.queryByText(/on-device demo/)).toBeNull();
  await press('button', 'Back');
  screen.getByRole('heading', { name: 'Device settings' });
});

const { MenuBoard } = HOSTED_SETTINGS_SCREENS;
const { CatalogEditor, CategoryEditor, ProductEditor } = HOSTED_CATALOG_SCREENS;

test.each([
  ['/pair/menuboard?code=a%20b%26', MenuBoard, { code: 'a b&' }],
  ['/settings/menuboard', MenuBoard, undefined],
  ['/outlet/menu/2/products', CatalogEditor, { menuId: '2' }],
  ['/outlet/menus', CategoryEditor, { menuId: '../2' }],
  ['/outlet/menu/2/category/3/product/4/edit', ProductEditor, { menuId: 2, categoryId: 3, productId: 4 }],
  ['/outlet/menu/2/category/3/product/new', ProductEditor, { menuId: 2, categoryId: 3, productId: 0 }],
  ['/outlet/menus', ProductEditor, { menuId: 2, categoryId: 0 }],
])('parameters lead to %s', (address, page, params) => expect(page.hashRoute(params)).toBe(address));
