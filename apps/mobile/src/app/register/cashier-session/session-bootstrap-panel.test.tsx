import type { WorkspaceLoginFlow, WorkspaceSessionView } from '@brivel/register';
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { button, press, shows } from '../testing/show-sale';
import { sessionView } from '../testing/views';
import { SessionBootstrapPanel } from './session-bootstrap-panel';

function show(fields: Partial<WorkspaceSessionView>) {
  const handlers = {
    onClearSession: vi.fn(),
    onWorkspaceLoginEmailChange: vi.fn(),
    onWorkspaceResolveTenant: vi.fn(),
    onWorkspaceBackToEmailStep: vi.fn(),
    onWorkspaceSignInMethodChange: vi.fn(),
    onWorkspaceCredentialFieldChange: vi.fn(),
    onWorkspaceSignInSubmit: vi.fn(),
    onWorkspaceGenerateOtp: vi.fn(),
    onWorkspaceBiometricSignIn: vi.fn(),
    onCashierSelect: vi.fn(),
    onStationSelect: vi.fn(),
    onDrawerSelect: vi.fn(),
    onEnableBiometricSignIn: vi.fn(),
    onRegisterPersonalDevice: vi.fn(),
    onSelectPersonalDeviceReader: vi.fn(),
  };
  render(<SessionBootstrapPanel workspaceSession={sessionView(fields)} {...handlers} />);
  return handlers;
}

const FORM: WorkspaceLoginFlow = {
  phase: 'credentials',
  email: ' ',
  countryName: 'USA',
  method: 'pin',
  password: '',
  pin: '',
  otp: '',
  busy: false,
  biometricAvailable: false,
};

test.each([false, true])('a PIN is six digits, and Enter signs in unless busy (%s)', (busy) => {
  const handlers = show({ tokenConfigured: false, workspaceLoginFlow: { ...FORM, busy } });
  const pin = screen.getByPlaceholderText('6-digit cashier PIN');
  fireEvent.change(pin, { target: { value: '1a2 34567' } });
  fireEvent.keyDown(pin, { key: 'Enter' });
  expect(handlers.onWorkspaceCredentialFieldChange.mock.calls).toEqual([['pin', '123456']]);
  expect(handlers.onWorkspaceSignInSubmit).toHaveBeenCalledTimes(busy ? 0 : 1);
  expect([shows(/^Account:/), shows('Acting Cashier')]).toEqual([false, false]);
});

test('signed in, each picker calls its own handler, and a handheld may do without a reader', async () => {
  const handlers = show({
    stations: [{ id: 4, label: 'Patio', meta: '' }],
    drawers: [{ id: 6, label: 'Till A', meta: '' }],
    biometricAvailable: true,
    personalDeviceEligible: true,
    personalDeviceReaders: [{ deviceCode: 'R1', label: 'Bar (R1)' }],
  });
  for (const name of ['Patio', 'Till A', 'Tap to Pay / none']) await press(button(name));
  const { onStationSelect, onDrawerSelect, onSelectPersonalDeviceReader } = handlers;
  expect([onStationSelect, onDrawerSelect, onSelectPersonalDeviceReader].map((spy) => spy.mock.calls)).toEqual([
    [[4]],
    [[6]],
    [[null]],
  ]);
  expect(['No cashiers loaded yet.', 'Card reader (auto-selected)', /Enable fingerprint/].map(shows)).toEqual([
    true,
    true,
    false,
  ]);
});
