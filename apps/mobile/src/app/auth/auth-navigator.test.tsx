import { failure, TEST_BASE_URL, type Script } from '@brivel/api/testing';
import { authStore } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { NavigationContainer } from '@react-navigation/native';
import { act, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { AuthNavigator } from './auth-navigator';
import { ANA, serveAuth, SIGN_IN, SIGNUP_STATUS, VERIFY_SIGNUP, watchDemoActivations } from './testing/auth-service';

async function showStack(script?: Script, serviceUrl = TEST_BASE_URL) {
  const service = serveAuth(script);
  testDevice.buildConfig.SERVICE_URL = serviceUrl;
  await act(async () => {
    render(
      <NavigationContainer>
        <AuthNavigator />
      </NavigationContainer>,
    );
  });
  return service;
}

const REFUSED = 'Sign in failed. Please try again.';
const press = async (name: string) => userEvent.click(await screen.findByRole('button', { name }));
const type = async (name: string, text: string) => userEvent.type(await screen.findByRole('textbox', { name }), text);
const focusIsOn = (label: string) =>
  waitFor(() => expect(document.activeElement?.getAttribute('aria-label')).toBe(label));

test('a forgotten password leads back to the open login screen, where the code signs in', async () => {
  const service = await showStack();
  await type('Account', `${ANA}{Enter}`);
  await focusIsOn('Password');
  await press('Retrieve here');
  await press('Send Reset Code');
  await press('Back to Login');
  await focusIsOn('One-time code');
  await userEvent.keyboard('4821{Enter}');
  await waitFor(() => expect(authStore.getState().profileId).toBe(7));
  expect(service.requestsTo(SIGN_IN)).toMatchObject([{ body: { userName: ANA, password: '4821', asOTP: true } }]);
});

test('a refused PIN gives way to the next digit', async () => {
  await showStack({ [SIGN_IN]: failure(401) });
  await type('Account', `${ANA}{Enter}`);
  await press('Use cashier PIN instead');
  await focusIsOn('6-digit PIN');
  await userEvent.keyboard('111111{Enter}');
  const pin = await screen.findByLabelText<HTMLInputElement>('6-digit PIN');
  await waitFor(() => expect([screen.queryByRole('alert')?.textContent, pin.selectionEnd]).toEqual([REFUSED, 6]));
  await userEvent.keyboard('9');
  expect(pin.value).toBe('9');
});

test('an approved business arrives at its workspace’s password', async () => {
  await showStack({
    [VERIFY_SIGNUP]: { status: 'PENDING_APPROVAL', statusToken: 's1' },
    [SIGNUP_STATUS]: { status: 'READY', domainName: 'sol-cafe' },
  });
  await press('Create workspace');
  await type('Business email', `${ANA}{Enter}`);
  await type('Email code', '4821{Enter}');
  await userEvent.keyboard('long secret{Enter}');
  await press('Sign in to your workspace');
  await focusIsOn('Password');
  expect(screen.queryByText('sol-cafe')).not.toBeNull();
});

test('the device’s back button steps back, and is left to the system on the first stage', async () => {
  await showStack();
  await type('Account', `${ANA}{Enter}`);
  await press('Retrieve here');
  for (const heading of ['Enter Password', 'Welcome User']) {
    act(() => expect(testDevice.pressBack()).toBe(true));
    await screen.findByRole('heading', { name: heading });
  }
  expect(testDevice.pressBack()).toBe(false);
});

test.each([
  ['cannabis', 'Dispensary demo'],
  ['restaurant', 'Restaurant demo'],
])('without a service the %s demo opens by "%s", and the live one isn’t offered', async (kind, name) => {
  const service = await showStack({}, '');
  const started = watchDemoActivations();
  expect([screen.queryByRole('button', { name: 'Try the live demo' }), screen.queryByRole('tab')]).toEqual([
    null,
    null,
  ]);
  await press(name);
  await waitFor(() => expect(started).toEqual([kind]));
  expect(service.sent()).toEqual([]);
});

test.each([
  ['a service has no', TEST_BASE_URL, '', 0],
  ['a demo service alone has a', '', TEST_BASE_URL, 2],
])('a build with %s short cut into a sample business, and offers the live demo', async (_, url, demoUrl, samples) => {
  testDevice.buildConfig.DEMO_SERVICE_URL = demoUrl;
  await showStack({}, url);
  expect(screen.queryAllByRole('button', { name: /(Restaurant|Dispensary) demo/ })).toHaveLength(samples);
  await press('Try the live demo');
  await screen.findByText('Start your demo');
});

test('the sign-up screen, to which no control leads, opens and has a way to the login', async () => {
  serveAuth();
  render(
    <NavigationContainer initialState={{ routes: [{ name: 'Signup' }] }}>
      <AuthNavigator />
    </NavigationContainer>,
  );
  await screen.findByRole('textbox', { name: 'Email' });
  await press('Sign in');
  await screen.findByRole('heading', { name: 'Welcome User' });
});
