/*
 * Runs the cashier screen against a scripted service and checks both the requests it sends and
 * what the user then sees. Two helpers open the screen, as the quick form or as the full roster,
 * and the others press, type and answer the PIN prompt as a user would. Replies are keyed by
 * request, and a test's own script overrides the defaults. Replies given in turn separate the
 * roster read before a change from the one after it.
 */
import { failure, heldReply, inTurn, type Script, settle } from '@brivel/api/testing';
import { authStore, connectivityStore } from '@brivel/core';
import { ToastHost } from '@brivel/ui';
import { NavigationContainer } from '@react-navigation/native';
import { act, render, screen, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { answerDialog, serveTimeClock } from '../testing/time-clock-service';
import { ManageCashiersScreen } from './manage-cashiers-screen';

/**
 * The same strings key the scripted replies and appear in service.sent(), so they must match the
 * request exactly, query included.
 */
const CASHIERS = 'GET user/cashier?storeId=3';
const CREATE = 'POST user/create/cashier';
const ADMIN_PIN = { 'POST authenticate': { token: 'other', userRole: 'OWNER' } };
const NIA = { id: 30, firstName: 'Nia', userRole: 'CASHIER' };
/**
 * Max is the only one marked as having no PIN, Jo's role comes nested in an object, and the two
 * Cams differ only in case and a trailing space, which makes them namesakes for the merge.
 */
const STAFF = [
  { id: 5, firstName: 'Max', userRole: 'MANAGER', hasPin: false },
  { id: 12, firstName: 'Jo', userRole: { userRole: 'OWNER' } },
  { id: 7, firstName: 'Cam', lastName: 'Ruiz', userRole: 'CASHIER', isLocked: true },
  { id: 8, firstName: 'cam ', lastName: 'ruiz', userRole: 'CASHIER' },
];

/**
 * Settling after the click lets the scripted replies arrive and be drawn before the test goes on.
 * The area narrows the search to one card where several have a button of the same name.
 */
async function press(name: string, area: Pick<typeof screen, 'findByRole'> = screen): Promise<void> {
  await userEvent.click(await area.findByRole('button', { name }));
  await act(settle);
}

async function type(label: string, text: string): Promise<void> {
  const input = await screen.findByLabelText(label);
  // The typing tool must see the field take the focus, and an opening sheet keeps that from the document.
  act(() => input.blur());
  await userEvent.type(input, text);
}

const cardOf = (name: string) => within(screen.getByRole('group', { name }));

/**
 * Answers the admin PIN prompt. Its place differs by action: a merge asks for the PIN before the
 * confirmation dialog, a delete after it.
 */
async function consent(): Promise<void> {
  await type('Enter PIN', '999999');
  await press('Confirm');
}

async function fillInQuickForm(script: Script, businessType: string | null = 'restaurant') {
  // The roster is empty at first and holds Nia on the next read, as after a creation that worked.
  // The script is spread last so that a test can replace this.
  const service = await serveTimeClock({ ...ADMIN_PIN, [CASHIERS]: inTurn([], [NIA]), ...script });
  authStore.setState({ businessType });
  const onCreated = vi.fn();
  render(<ManageCashiersScreen quickCreate onClose={vi.fn()} onCreated={onCreated} />);
  await act(settle);
  await type('First Name', 'Nia');
  // The x is dropped and the seven digits are cut to six, so the PIN sent is '112233'.
  await type('PIN (6-digit)', '11x22334');
  return { service, onCreated };
}

async function showRoster(script: Script = {}, profileRole = 'OWNER') {
  const service = await serveTimeClock({ ...ADMIN_PIN, [CASHIERS]: STAFF, ...script });
  authStore.setState({ profileRole });
  render(
    <NavigationContainer>
      <ManageCashiersScreen />
      <ToastHost />
    </NavigationContainer>,
  );
  await act(settle);
  return service;
}

test('a dispensary that the account doesn’t name yet gets an employee, after an admin’s PIN', async () => {
  // With no business type in the account, the screen has to read it from the settings, and only
  // then use the employee requests in place of the cashier ones.
  const script = {
    'GET account-settings': { businessType: 'CANNABIS' },
    'GET user/employee?storeId=3': inTurn([], [{ id: 30, employeeName: 'Nia', userRole: 'EMPLOYEE' }]),
  };
  const { service, onCreated } = await fillInQuickForm(script, null);
  await press('Create employee');
  // Pressing the button alone must send nothing. The creation goes out only after the admin's PIN.
  expect(service.sent()).not.toContain('POST user/create/employee');
  await consent();
  // The password is random, so only its form is checked: sixteen characters, the default length of
  // generatePassword.
  expect(service.bodyOf('POST user/create/employee')).toEqual({
    storeId: 3,
    firstName: 'Nia',
    userRole: 'Employee',
    pin: '112233',
    password: expect.stringMatching(/^\w{16}$/),
  });
  expect(onCreated).toHaveBeenCalledOnce();
});

test('a refused creation leaves the form open', async () => {
  const { onCreated } = await fillInQuickForm({ [CREATE]: failure(400, 'This PIN is already in use.') });
  await press('Create employee');
  await consent();
  expect(screen.getByRole('alert').textContent).toBe('This PIN is already in use.');
  expect(onCreated).not.toHaveBeenCalled();
});

test('an employee who was accepted, and is slow to come back in the roster, is created once', async () => {
  // The roster stays empty here, so the created user can't be found in it after the save.
  const { service, onCreated } = await fillInQuickForm({ [CASHIERS]: [] });
  await press('Create employee');
  await consent();
  expect(screen.getByRole('alert').textContent).toBe(
    'The server accepted the save, but this user did not come back in the roster.',
  );
  expect(onCreated).not.toHaveBeenCalled();

  // Now the roster shows Nia. The second press must find her and finish without another creation,
  // which the count of one at the end proves.
  service.script[CASHIERS] = [NIA];
  await press('Create employee');
  await consent();
  expect(onCreated).toHaveBeenCalledOnce();
  expect(service.sent().filter((call) => call === CREATE)).toHaveLength(1);
});

test('an employee is created though the roster can’t be read afterwards', async () => {
  // Unlike a roster that is read and lacks the user, one that can't be read doesn't hold back
  // onCreated.
  const { onCreated } = await fillInQuickForm({ [CASHIERS]: inTurn([], failure(403)) });
  await press('Create employee');
  await consent();
  expect(onCreated).toHaveBeenCalledOnce();
});

test('a quick form sends nothing to another store, and reports nothing once the connection is gone', async () => {
  // Holds back the answer to the creation, so that the connection can be cut while the request is
  // still under way.
  const held = heldReply();
  const { service, onCreated } = await fillInQuickForm({ [CASHIERS]: [NIA], [CREATE]: held.reply });
  // The form was opened for store 3, so with store 4 selected it must refuse before it sends
  // anything.
  act(() => authStore.setState({ storeId: 4 }));
  await press('Create employee');
  screen.getByText('Reconnect to the same workspace and store before creating an employee.');
  expect(service.sent()).not.toContain(CREATE);

  act(() => authStore.setState({ storeId: 3 }));
  await press('Create employee');
  await consent();
  act(() => authStore.setState({ profileRole: 'CASHIER' }));
  act(() => connectivityStore.setNetworkConnected(false));
  // The creation is answered only now, after the role and the connection have changed, and must
  // not be reported any more.
  await act(() => held.release());
  expect(onCreated).not.toHaveBeenCalled();
});

test('a service that answers nothing for a store without cashiers leaves the list empty', async () => {
  // The reply is null and not an empty array, and must be drawn as an empty roster without an
  // error.
  await showRoster({ [CASHIERS]: null });
  expect([screen.queryByText('No cashiers yet') !== null, screen.queryByRole('alert')]).toEqual([true, null]);
});

test('the roster counts its users, and an edit keeps the PIN', async () => {
  const service = await showRoster();
  // The number and its label are read as one text, hence '4Total'. Max as manager and Jo as owner
  // make the two admins. The three users without a hasPin entry aren't counted under 'No PIN'.
  expect(['Total', 'Admins', 'No PIN'].map((name) => screen.getByRole('group', { name }).textContent)).toEqual([
    '4Total',
    '2Admins',
    '1No PIN',
  ]);
  cardOf('Cam Ruiz').getByText('Locked');
  await press('Edit', cardOf('Cam Ruiz'));
  // Typing adds to the name already in the field, so 'Ruiz' becomes 'Ruiz-Soto'.
  await type('Last name', '-Soto');
  await press('Save');
  await consent();
  // The whole body is compared, so a pin sent along would fail the test.
  expect(service.bodyOf('PUT user/update/cashier')).toEqual({
    id: 7,
    storeId: 3,
    firstName: 'Cam',
    lastName: 'Ruiz-Soto',
    userRole: 'Cashier',
  });
  screen.getByText('Cashier updated.');
});

test('a merge proposes the namesake and the signed-in admin', async () => {
  const service = await showRoster();
  await press('Merge', cardOf('Cam Ruiz'));
  // Leaves '123', one digit short of the four that a merge needs.
  await type('Admin PIN', '12x3');
  await press('Merge sales');
  screen.getByText('Enter the approving admin PIN.');

  // Adds to the '123' still in the field. The nine digits are cut to eight, which gives the
  // '12345678' expected below.
  await type('Admin PIN', '456789');
  await press('Merge sales');
  await consent();
  await act(() => answerDialog());
  // Max stands first in the roster, so 8 and 12 show that the namesake and the signed-in account
  // were preferred to the first entry.
  expect(service.bodyOf('POST user/cashier/merge')).toMatchObject({
    sourceUserId: 7,
    targetUserId: 8,
    adminUserId: 12,
    adminPin: '12345678',
  });
  expect(screen.queryByRole('dialog')).toBeNull();
});

test('a delete whose reload fails says so', async () => {
  // The first read gives the roster and the one after the delete fails. Max must be gone all the
  // same, with the reason for the failed read on screen.
  const service = await showRoster({ [CASHIERS]: inTurn(STAFF, failure(403, 'Not now.')) });
  await press('Delete', cardOf('Max'));
  await act(() => answerDialog());
  await consent();
  expect(service.sent()).toContain('DELETE user/cashier/5');
  screen.getByText('Not now.');
  expect(screen.queryByRole('group', { name: 'Max' })).toBeNull();
});

test('a delete whose answer is lost counts once the roster shows it', async () => {
  // The delete itself fails with 408, but the next roster lacks Max, and that is what counts as
  // success.
  await showRoster({ [CASHIERS]: inTurn(STAFF, STAFF.slice(1)), 'DELETE user/cashier/5': failure(408) });
  await press('Delete', cardOf('Max'));
  await act(() => answerDialog());
  await consent();
  screen.getByText('Cashier deleted.');
});

test('a cashier sees the roster and changes nothing', async () => {
  const service = await showRoster({}, 'CASHIER');
  screen.getByText('Admin role required for roster changes.');
  await press('Delete', cardOf('Max'));
  await act(() => answerDialog());
  screen.getByText('Admin role required to manage staff.');
  // The first read of the roster is the only request: the refusal comes after the dialog and
  // before any PIN prompt or delete.
  expect(service.sent()).toEqual([CASHIERS]);
});
