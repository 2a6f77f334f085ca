import { sharedRequestCoordinator } from '@brivel/api';
import { failure, heldReply, inTurn, scriptAppService, settle, type Script } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { NavigationContainer } from '@react-navigation/native';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { ScaleSettingsScreen } from './scale-settings-screen';

const SAVED = { configured: true, name: 'Deli scale', host: '10.0.0.9' };
const field = (name: string) => screen.getByRole<HTMLInputElement>('textbox', { name });

async function press(name: string | RegExp, role = 'button'): Promise<void> {
  fireEvent.click(screen.getByRole(role, { name }));
  await act(settle);
}

async function openPage(script: Script) {
  const service = scriptAppService(script);
  render(
    <NavigationContainer>
      <ScaleSettingsScreen />
    </NavigationContainer>,
  );
  await act(settle);
  return service;
}

beforeEach(async () => {
  resetCoreState();
  sharedRequestCoordinator.invalidateAll();
  await signInForTest();
  setActiveCashierSession({ stationId: 1 });
});

test('a late answer for the last register doesn’t fill the form, which saves for the present one', async () => {
  const late = heldReply();
  const { requests } = await openPage({
    'GET scale/station/1': late.reply,
    'GET scale/station/2': SAVED,
    'PUT scale/station/2': ({ body }) => body,
  });
  act(() => void setActiveCashierSession({ stationId: 2 }));
  await act(() => late.release({ ...SAVED, host: '10.0.0.1' }));

  expect(screen.queryByText('Not saved yet.')).toBeNull();
  await press('A&D FX-1200iN', 'radio');
  screen.getByText('Not saved yet.');
  await press('Save');
  expect(screen.queryByText('Not saved yet.')).toBeNull();
  expect(requests.at(-1)).toMatchObject({
    path: 'scale/station/2',
    body: { configured: true, host: '10.0.0.9', port: 10001, name: 'A&D FX-1200iN' },
  });
  expect(testDevice.dialogs.at(-1)?.title).toBe('Scale saved');
});

test('a refused delete says so and keeps the form; without an address nothing is saved', async () => {
  const { sent } = await openPage({
    'GET scale/station/1': SAVED,
    'DELETE scale/station/1': inTurn(failure(409, 'The scale is in use.'), null),
  });
  await press('Delete scale');
  expect([screen.getByRole('alert').textContent, field('IP address').value]).toEqual([
    'The scale is in use.',
    '10.0.0.9',
  ]);

  await press('Delete scale');
  expect([screen.queryByRole('alert'), field('IP address').value]).toEqual([null, '']);
  fireEvent.keyDown(field('IP address'), { key: 'Enter' });
  await press('Save');
  expect(sent()).not.toContain('PUT scale/station/1');
});

test('what is typed while the scale is saved stays, and a test’s answer goes with the scale that it is about', async () => {
  const slow = heldReply();
  const unreachable = { ...SAVED, model: 'AND_FX_1200IN', host: '127.0.0.1', port: 1 };
  await openPage({ 'GET scale/station/1': unreachable, 'PUT scale/station/1': slow.reply });
  await press('Test scale');
  await screen.findByText(/^No scale was reached/);
  await press('Save');
  fireEvent.change(field('Scale name'), { target: { value: 'Bar' } });
  await act(() => slow.release(unreachable));
  expect(field('Scale name').value).toBe('Bar');
  screen.getByText('Not saved yet.');

  screen.getByText(/^No scale was reached/);
  fireEvent.change(field('IP address'), { target: { value: '127.0.0.2' } });
  expect(screen.queryByText(/^No scale was reached/)).toBeNull();
});

test('the guide ends early for a USB scale, and opens again at its start with that choice', async () => {
  await openPage({ 'GET scale/station/1': SAVED });
  await press('Guided setup');
  await press(/^USB/, 'radio');
  await press('Continue');
  screen.getByText('This connection is not supported here.');
  expect(screen.queryByRole('button', { name: 'Save scale' })).toBeNull();

  await press('Finish');
  await press('Guided setup');
  screen.getByRole('group', { name: 'Step 1 of 3' });
  screen.getByRole('radio', { name: /^USB/, checked: true });
});
