import { testDevice } from '@brivel/device/testing';
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { OverlayPermissionPrompt } from './overlay-permission-prompt';
import {
  isOverlayPostPinPromptPending,
  markOverlayPostPinPromptPending,
  readOverlayPermissionPreference,
} from './overlay-permission-storage';

function installModule(openOverlaySettings = async () => true) {
  const permission = { granted: false };
  testDevice.overlayPermission = {
    isSupported: async () => true,
    canDrawOverlays: async () => permission.granted,
    openOverlaySettings,
  };
  return permission;
}

const showBothModes = () =>
  act(async () =>
    render(
      <>
        <OverlayPermissionPrompt mode="setup" />
        <OverlayPermissionPrompt mode="postPin" />
      </>,
    ),
  );
const press = (name: string) => userEvent.click(screen.getByRole('button', { name }));

test('without the module nothing is asked, and nothing stays due', async () => {
  await markOverlayPostPinPromptPending();
  const { container } = await showBothModes();
  expect(container.textContent).toBe('');
  expect(await isOverlayPostPinPromptPending()).toBe(false);
});

test('a build without the prompt shows and stores nothing', async () => {
  testDevice.buildConfig.OVERLAY_PERMISSION_ENABLED = 'false';
  installModule();
  const { container } = await showBothModes();
  expect([container.textContent, testDevice.stored.size]).toEqual(['', 0]);
});

test('each moment asks once, the one after a PIN first', async () => {
  installModule();
  await markOverlayPostPinPromptPending();
  for (const mode of ['postPin', 'setup'] as const) {
    expect(await readOverlayPermissionPreference(mode)).toEqual({});
    const { unmount } = await showBothModes();
    await press('Not now');
    expect(await readOverlayPermissionPreference(mode)).toHaveProperty('dismissedAt');
    unmount();
  }
  expect((await showBothModes()).container.textContent).toBe('');
});

test.each([
  [true, 'POS prompts are enabled', 'grantedAt'],
  [false, 'You can enable this later', 'deniedAt'],
])('coming back from the settings with the permission %s', async (granted, title, field) => {
  const permission = installModule();
  await showBothModes();
  await press('Continue to settings');
  permission.granted = granted;
  await act(async () => testDevice.changeAppState('active'));
  expect(screen.getByRole('heading').textContent).toBe(title);
  expect(await readOverlayPermissionPreference('setup')).toEqual({
    promptedAt: expect.any(String),
    [field]: expect.any(String),
    lastKnownGranted: granted,
  });
});

test('a settings page that fails to open leaves the question standing', async () => {
  installModule(() => Promise.reject(new Error('No such page')));
  await showBothModes();
  await press('Continue to settings');
  await act(async () => testDevice.changeAppState('active'));
  expect(screen.queryByRole('button', { name: 'Not now' })).not.toBeNull();
});
