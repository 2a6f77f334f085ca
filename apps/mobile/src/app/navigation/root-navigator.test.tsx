/*
 * Runs the root navigator against a scripted service and follows which routes lie in the root
 * stack. `Root` feeds the navigator from the live stores, so a test moves it on by working the
 * screens, by changing a store or by replacing a reply in `script` before the next request. The
 * order is the same throughout: script the service, sign in, render, then wait with `reach` for
 * the route that should follow.
 */
import { failure, settle } from '@brivel/api/testing';
import {
  authStore,
  productionOfflineRuntimeScope,
  useAuthStore,
  useWorkspaceStore,
  workspaceStore,
} from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { ACCEPTANCE, OWNER_STATUS, PROFILE, serveBusiness } from '../../testing/business-service';
import { followExpiry } from '../session';
import { menuBoardNavigationRef } from '../common';
import { NativeRootNavigator } from './root-navigator';

/** Like the app's root, it builds the navigator anew for every owner and store. */
function Root({ recoverySurface }: { readonly recoverySurface?: boolean }) {
  // Kept in state, so the client outlives a change of the key below, which discards only the
  // navigator.
  const [queryClient] = useState(() => new QueryClient());
  return (
    <QueryClientProvider client={queryClient}>
      <NativeRootNavigator
        key={useAuthStore(() => productionOfflineRuntimeScope().key)}
        isAuthenticated={useAuthStore((account) => account.isAuthenticated)}
        isWorkspaceReady={useWorkspaceStore((workspace) => workspace.isWorkspaceReady)}
        recoverySurface={recoverySurface}
      />
    </QueryClientProvider>
  );
}

/**
 * Names from the bottom of the root stack to the top; routes inside a nested navigator don't
 * appear.
 */
const routes = () => menuBoardNavigationRef.getRootState()?.routes.map(({ name }) => name);
/**
 * Compares the whole stack, so it passes only when nothing lies over the step.
 */
const reach = (route: string) => waitFor(() => expect(routes()).toEqual([route]));
/**
 * This and `type` wait for their control, since a step may appear only after a request has been
 * answered.
 */
const press = async (name: string, role = 'button') => userEvent.click(await screen.findByRole(role, { name }));
const type = async (label: string, text: string) => userEvent.type(await screen.findByLabelText(label), text);

beforeEach(resetCoreState);

test("a new owner is led from the owner's account through both wizards to the workspace", async () => {
  // Replies given as functions are worked out at the request. Saving the owner replaces the owner
  // status with one that is no longer required, and the store's onboarding is complete only once
  // `PUT configuration` has been sent. The test can't get ahead of what the app has really saved.
  const service = serveBusiness({
    [OWNER_STATUS]: { required: true, canComplete: true, firstName: 'Ana' },
    'PUT user/owner-setup': () => (service.script[OWNER_STATUS] = { required: false }),
    'GET store': [],
    'POST store': { id: 3 },
    'GET account-settings': {},
    'GET tenant-access/status': { onboardingComplete: false },
    'GET tenant-access/status?storeId=3': () => ({ onboardingComplete: service.sent().includes('PUT configuration') }),
  });
  await signInForTest({ storeId: null, businessType: null });
  render(<Root />);

  // Only the first field is clicked. Each Enter moves the focus, and the rest of the text lands in
  // the next field. `12x34567` has to come out as the PIN 123456: the letter is dropped and the
  // seventh digit is cut, so the repeated `123456` matches it.
  await type('Owner last name', 'Luna{Enter}12x34567{Enter}123456{Enter}');
  await press('Restaurant', 'radio');
  await press('BBQ', 'radio');
  await press('Next');
  await type('Restaurant name', 'Humo{Enter}ana@humo.test{Enter}{Enter}');
  // `nmx` is cut and capitalised to the `NM` that the saved address is expected to hold.
  await type('Street address', '1 Plaza{Enter}Taos{Enter}nmx{Enter}87571{Enter}');

  await reach('SetupWizard');
  await act(settle);
  await press('Next setup step');
  await press('I accept the current terms.', 'switch');
  await press('Next setup step');
  await type('Default tax rate (%)', '8{Enter}');
  await type('Initial drawer cash', '200{Enter}');
  await press('Next setup step');
  await press('Finish setup');

  await reach('WorkspaceSetup');
  expect(service.bodiesOf('PUT user/owner-setup')).toMatchObject([{ lastName: 'Luna', pin: '123456' }]);
  expect(service.bodiesOf('POST store')).toMatchObject([{ storeName: 'Humo', address: '1 Plaza, Taos, NM, 87571' }]);
});

test('a cashier who must wait for the owner is asked for contact details only after that', async () => {
  // The profile already has an e-mail address, so later only the phone number may be asked for.
  const { script } = serveBusiness({ [OWNER_STATUS]: failure(404), [PROFILE]: { id: 12, hasEmail: true } });
  await signInForTest({ role: 'CASHIER' });
  render(<Root />);
  await reach('OwnerAccountSetup');
  expect(screen.queryByText('Get your schedule updates')).toBeNull();

  // The status is read again when the button is pressed, so the reply must be replaced before
  // that.
  script[OWNER_STATUS] = { required: false };
  await press('Check owner account status');
  await screen.findByLabelText('Phone number');
  expect(screen.queryByLabelText('Email address')).toBeNull();
});

test('Enter leads from the e-mail address to the missing phone number, and saves from there', async () => {
  const service = serveBusiness({ [PROFILE]: { id: 12 } });
  await signInForTest({ role: 'CASHIER' });
  render(<Root />);
  await type('Email address', 'ana@humo.test{Enter}5055550100{Enter}');
  await waitFor(() => expect(service.sent()).toContain('PATCH user/mobile-number/5055550100'));
});

test.each([
  [false, 1],
  [true, 0],
])('an ended session on the recovery surface (%s) clears the cookies %d times', async (recoverySurface, clearings) => {
  serveBusiness({ 'GET account-settings': { businessType: 'retail' } });
  await signInForTest();
  // Set by hand, so that the boot can reach `Main` without the workspace setup.
  workspaceStore.setState({ isWorkspaceReady: true });
  onTestFinished(followExpiry(() => true));
  render(<Root recoverySurface={recoverySurface} />);
  await reach('Main');
  await act(() => authStore.clearAuth().then(settle));
  // The web register shares them, and may still be signed in.
  expect([routes(), testDevice.cookieClearings]).toEqual([['Auth'], clearings]);
});

// Each row holds the step at which the boot stops, the read that fails and the reply that lets it
// go on. The one store in the second row needs no choice, so both rows end at the same step.
test.each([
  ['PolicyAcceptance', ACCEPTANCE, { accepted: true, currentBundleVersion: 'v2' }],
  ['StoreSelection', 'GET store', [{ id: 3 }]],
])('a failed read leaves a way on from %s', async (route, read, reply) => {
  const { script } = serveBusiness({ [read]: failure(429) });
  await signInForTest({ storeId: null });
  render(<Root />);
  await reach(route);
  screen.getByRole('button', { name: 'Sign Out' });
  script[read] = reply;
  await press('Try again');
  await reach('WorkspaceSetup');
});

test('help that is open while the step changes has the new step to go back to', async () => {
  serveBusiness();
  await signInForTest();
  render(<Root />);
  act(() => menuBoardNavigationRef.navigate('HelpCenter'));
  // The navigation comes straight after the render, while the boot is still loading, so the step
  // is certain to change beneath the open help page.
  expect(routes()).toEqual(['BootLoading', 'HelpCenter']);
  await waitFor(() => expect(routes()).toEqual(['WorkspaceSetup', 'HelpCenter']));
  // Help is registered for signed-in people only, so signing out removes it together with the
  // step.
  await act(() => authStore.clearAuth());
  await reach('Auth');
});

test('a pairing link that arrives while help is open leads back to the one register', async () => {
  serveBusiness({ 'GET account-settings': { businessType: 'retail' } });
  await signInForTest();
  workspaceStore.setState({ isWorkspaceReady: true });
  render(<Root />);
  await reach('Main');
  act(() => menuBoardNavigationRef.navigate('HelpCenter'));
  act(() => testDevice.receiveLink('brivel://menuboard/pair?code=AB12CD'));
  // A second `Main` above the help page would show up in this list.
  expect(routes()).toEqual(['Main']);
});
