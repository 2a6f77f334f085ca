import { failure, heldReply, scriptAppService, type Script } from '@brivel/api/testing';
import { connectivityStore, ensureMobileI18n, setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { bundledGuidanceCatalog as catalog } from '@brivel/guidance';
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, expect, test } from 'vitest';
import { menuBoardNavigationRef, screensOf, WITHOUT_HEADER, type HelpRoutes } from '../common';
import { HELP_SCREENS } from './help-routes';

const Stack = createNativeStackNavigator<HelpRoutes>();
const SCANNER = 'Set up a scanner';
const QUESTION = 'Ask about the current step';
const SESSION = {
  id: 7,
  guideId: 'scanner.setup',
  guideVersion: '2026.10.1',
  storeId: 3,
  stationId: 4,
  currentStepId: 'test',
  status: 'IN_PROGRESS',
  updatedAt: '2026-10-01T09:00:00Z',
};

async function press(words: string) {
  // The help center keeps its own "Back", unseen, under the guide.
  const control = () => screen.queryAllByText(words).at(-1) ?? screen.getByLabelText(words);
  await waitFor(() => expect(control().closest('[aria-disabled=true], [aria-busy=true]')).toBeNull());
  await userEvent.click(control());
}
const setConnected = (serverReachable: boolean) => act(async () => connectivityStore.setState({ serverReachable }));

function openHelp(script: Script = {}, guideId = SESSION.guideId) {
  const context = {
    capabilities: ['cardReader', 'stripe'],
    businessType: 'restaurant',
    guidanceEnabled: true,
    actionsEnabled: true,
    catalogVersion: catalog.version,
    allowedActionIds: ['test_scan', 'open_scanners'],
    ai: { eligible: true },
  };
  const session = { ...SESSION, guideId };
  const service = scriptAppService({
    'GET guidance/context?storeId=3&stationId=4&runtime=android&channel=mobile': context,
    'GET guidance/sessions': [],
    'POST guidance/sessions': session,
    'GET guidance/sessions/7': session,
    'PATCH guidance/sessions/7': ({ body }) => Object.assign(session, body),
    'POST guidance/diagnose': { context },
    'POST assistant/sessions': { id: 5 },
    ...script,
  });
  render(
    <NavigationContainer ref={menuBoardNavigationRef}>
      <Stack.Navigator screenOptions={WITHOUT_HEADER}>{screensOf<HelpRoutes>(Stack, HELP_SCREENS)}</Stack.Navigator>
    </NavigationContainer>,
  );
  return (request: string) =>
    service.requests.filter(({ method, path }) => `${method} ${path}` === request).map(({ body }) => body);
}

beforeEach(async () => {
  resetCoreState();
  await ensureMobileI18n();
  await signInForTest();
  setActiveCashierSession({ stationId: 4, deviceId: 'd1' });
});

test('offline, a guide is found, answered and offered for resuming', async () => {
  await setConnected(false);
  openHelp();
  await userEvent.type(screen.getByRole('searchbox'), 'scanner');
  await press(SCANNER);
  await screen.findByText('Choose an answer to continue.');
  await press('The receipt printer');
  await press('Continue');
  await screen.findByText('Progress 3 / 4');
  await press('Open scanner test');
  await screen.findByText('Return to the current setup step to edit this setting.');
  await press('Save and close');
  await screen.findByText('Resume');
});

test('a lost connection costs neither the half-typed question nor a second session', async () => {
  const sent = openHelp();
  await press(SCANNER);
  await userEvent.type(await screen.findByLabelText(QUESTION), 'Why no beep?');
  await waitFor(() => expect(sent('POST guidance/diagnose')).toHaveLength(1));
  await setConnected(false);
  await waitFor(() => expect(screen.queryByLabelText(QUESTION)).toBeNull());
  await setConnected(true);
  await screen.findByDisplayValue('Why no beep?');
  await waitFor(() => expect(sent('POST guidance/diagnose')).toHaveLength(2));
  expect(sent('POST guidance/sessions')).toHaveLength(1);

  await press('Save and close');
  await press(SCANNER);
  await userEvent.clear(await screen.findByDisplayValue('Why no beep?'));
});

test('back from the settings, the step is checked anew', async () => {
  const sent = openHelp();
  await press(SCANNER);
  await waitFor(() => expect(sent('POST guidance/diagnose')).toHaveLength(1));
  await act(async () => menuBoardNavigationRef.navigate('HelpCenter'));
  await act(async () => menuBoardNavigationRef.goBack());
  await waitFor(() => expect(sent('POST guidance/diagnose')).toHaveLength(2));
});

test('a guide that only the service could offer outlasts the connection, and can be resumed without it', async () => {
  openHelp({}, 'payments.reader-connect');
  await press("The card reader won't connect");
  await screen.findByText(/^Progress/);
  await setConnected(false);
  await screen.findByText(/^Saved on this device/);
  await screen.findByText(/^Progress/);
  await press('Save and close');
  await screen.findByText('Resume');
});

test('a question that was on its way when the connection went is back in the field', async () => {
  const sent = openHelp({ 'POST assistant/send/5': heldReply().reply });
  await press(SCANNER);
  await userEvent.type(await screen.findByLabelText(QUESTION), 'Which cable?');
  await press('Send');
  await waitFor(() => expect(sent('POST assistant/send/5')).toHaveLength(1));
  await setConnected(false);
  await waitFor(() => expect(screen.queryByLabelText(QUESTION)).toBeNull());
  await setConnected(true);
  await userEvent.clear(await screen.findByDisplayValue('Which cable?'));
});

test('the assistant gets what the operator saw, and no test that is not allowed', async () => {
  const sent = openHelp({
    'POST assistant/send/5': { kind: 'CLIENT_ACTION', pendingActionId: 1, toolName: 'test_scan' },
    'POST assistant/client-result/1': { kind: 'CLIENT_ACTION', pendingActionId: 2, toolName: 'open_cash_drawer' },
    'POST assistant/client-result/2': { kind: 'CONFIRM', pendingActionId: 3, actionSummary: 'Add a register' },
    'POST assistant/confirm/3': failure(400),
  });
  await press(SCANNER);
  await userEvent.type(await screen.findByLabelText(QUESTION), 'Help');
  await press('Send');
  // The chat goes along to another step.
  await press('Back');
  await screen.findByText('Progress 1 / 4');
  await press('Run test');
  await press('No, it did not work');
  await press('Run test');
  await screen.findByText('AI is unavailable. Continue with the standard guide.');
  await press('Decline');
  await press('Approve action');
  await screen.findByText('AI is unavailable. Continue with the standard guide.');

  screen.getByText('Add a register');
  expect(sent('POST assistant/sessions')).toEqual([
    { title: 'Guided help', surface: 'mobile', guidanceSessionId: 7, deviceId: 'd1' },
  ]);
  expect(sent('POST assistant/client-result/1')).toMatchObject([
    { result: expect.stringMatching(/^{"status":"manual","physicallyConfirmed":false,"message":"Use/) },
  ]);
  expect(sent('POST assistant/client-result/2')).toEqual([{ result: '{"status":"declined"}', deviceId: 'd1' }]);
  expect(sent('POST assistant/confirm/3')).toEqual([{ approved: true }]);
});
