import { sharedRequestCoordinator } from '@brivel/api';
import { failure, heldReply, inTurn, settle, type Script } from '@brivel/api/testing';
import { authStore, connectivityStore, workspaceStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { asRecord } from '@brivel/core/values';
import { testDevice } from '@brivel/device/testing';
import { toastMessage } from '@brivel/ui/messages';
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { TextInput } from 'react-native';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { serveBusiness } from '../../../testing/business-service';
import { press } from '../../../testing/controls';
import { OpeningTillGate } from './opening-till-gate';

const POLICY = 'GET pos/policy?deviceId=&storeId=3';
const DRAWER = 'GET cash-drawer/7';
const COUNT = 'POST cash-drawer/7/open';
const NO_COUNT = { security: {} };
const closed = { id: 7, name: 'Front', status: 'CLOSED' };
const open = { ...closed, status: 'OPEN' };

async function showGate(script: Script) {
  const service = serveBusiness({ [POLICY]: { security: { requireOpeningTillCount: true } }, ...script });
  render(
    <OpeningTillGate>
      <TextInput aria-label="Ticket" />
    </OpeningTillGate>,
  );
  await act(settle);
  return service;
}

const ticket = () => screen.queryByRole<HTMLInputElement>('textbox', { name: 'Ticket' });
const alertText = () => screen.getByRole('alert').textContent;

async function count(amount: string): Promise<void> {
  await userEvent.clear(screen.getByLabelText('Opening cash amount'));
  await userEvent.type(screen.getByLabelText('Opening cash amount'), amount);
  await press('Save count and open till');
}

async function returnToApp(): Promise<void> {
  act(() => testDevice.changeAppState('active'));
  await act(settle);
}

beforeEach(async () => {
  resetCoreState();
  sharedRequestCoordinator.invalidateAll();
  await signInForTest();
  await workspaceStore.selectDrawer(7);
});

test('a shop has no gate and asks nothing', async () => {
  authStore.setBusinessType('retail');
  const service = await showGate({});
  expect(ticket()).not.toBeNull();
  expect(service.sent()).toEqual([]);
});

test('a business whose type could not be read is not taken for a shop', async () => {
  authStore.setBusinessType(null);
  await showGate({ [DRAWER]: closed });
  expect(ticket()).toBeNull();
  screen.getByLabelText('Opening cash amount');
});

test('a service that never answers leaves no cover over the register', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { script } = await showGate({ [POLICY]: heldReply().reply });
  await act(() => vi.advanceTimersByTimeAsync(20_000));
  vi.useRealTimers();
  expect(alertText()).toBe('The request timed out. Please retry.');
  script[POLICY] = NO_COUNT;
  await press('Refresh');
  expect(ticket()).not.toBeNull();
});

test('a closed till opens only on a valid count that the service confirms', async () => {
  const service = await showGate({ [DRAWER]: inTurn(closed, closed, closed, closed, open) });
  await count('10.999');
  expect(alertText()).toContain('up to two decimal places');
  expect(service.bodiesOf(COUNT)).toEqual([]);

  await count('25.5');
  expect(alertText()).toBe('The opening count was not confirmed. Refresh and try again.');
  expect(screen.queryByLabelText('Ticket')).toBeNull();

  await userEvent.type(screen.getByLabelText('Note (optional)'), ' Recounted ');
  await count('0');
  expect(service.bodiesOf(COUNT)).toEqual([
    { amount: 25.5, totalAmount: 25.5, notes: 'Opening till count' },
    { amount: 0, totalAmount: 0, notes: 'Recounted' },
  ]);
  expect(ticket()).not.toBeNull();
});

test.each([
  ['whose confirmation was lost is not sent twice', [closed, closed, failure(400, 'Not now.'), open], 2, 1],
  ['of a till that another station has opened since is not sent', [closed, open], 1, 0],
])('a count %s', async (_, drawers, needed, sent) => {
  const service = await showGate({ [DRAWER]: inTurn(...drawers) });
  await count('100');
  for (let presses = 1; presses < needed; presses++) await press('Save count and open till');
  expect(service.bodiesOf(COUNT)).toHaveLength(sent);
  expect(ticket()).not.toBeNull();
});

test("a count without an answer gives way to its correction, and is not taken for the next day's", async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const service = await showGate({ [DRAWER]: closed, [COUNT]: failure(408) });
  await count('100');
  await count('120');
  vi.setSystemTime(Date.now() + 86_400_000);
  await count('90');
  const counts = service.requests.filter(({ method }) => method === 'POST');
  expect(counts.map(({ body }) => asRecord(body).amount)).toEqual([100, 120, 90]);
  const [first, corrected, nextDay] = counts.map(({ headers }) => headers['x-idempotency-key']);
  expect([corrected === first, nextDay === first]).toEqual([true, false]);
  // The last one came late. This also settles them, for the tests that follow.
  const told = vi.spyOn(toastMessage, 'warningToastWith10Seconds');
  service.script[DRAWER] = open;
  await returnToApp();
  expect(told.mock.calls).toEqual([[expect.stringContaining('is open already')]]);
});

test.each([
  ['is accepted', [[null, open]], ['first count of $100.00, not with $120.00']],
  ['is refused because the first came late', [[failure(422), open]], ['is open already']],
  [
    'is refused though the first never came',
    [
      [failure(422), closed],
      [null, open],
    ],
    [],
  ],
])('staff hear which amount may stand when a correction %s', async (_, answers, notices) => {
  const told = vi.spyOn(toastMessage, 'warningToastWith10Seconds');
  const answersLeft = [[failure(408), closed], ...answers];
  let drawer: unknown = closed;
  function answerCount() {
    const [reply, after] = answersLeft.shift() ?? [];
    drawer = after;
    return reply;
  }
  await showGate({ [DRAWER]: () => drawer, [COUNT]: answerCount });
  await count('100');
  await count('120');
  expect(told.mock.calls).toEqual(notices.map((notice) => [expect.stringContaining(notice)]));
  expect([answersLeft.length, ticket()]).toEqual([0, expect.anything()]);
});

test('of several checks at once, only the last reads the drawer', async () => {
  const held = heldReply();
  const service = await showGate({ [POLICY]: held.reply, [DRAWER]: open });
  await returnToApp();
  await returnToApp();
  await act(() => held.release({ security: { requireOpeningTillCount: true } }));
  expect(service.sent().filter((call) => call === DRAWER)).toHaveLength(1);
  expect(ticket()).not.toBeNull();
});

test('a check that began during the save does not ask for the count again', async () => {
  const held = heldReply();
  await showGate({ [DRAWER]: inTurn(closed, closed, closed, open), [COUNT]: held.reply });
  await count('100');
  await returnToApp();
  await act(() => held.release({}));
  expect(ticket()).not.toBeNull();
});

test('a till that was locked elsewhere hides the register, which keeps its ticket', async () => {
  await showGate({ [DRAWER]: inTurn(open, { ...open, status: 'LOCKED' }, open) });
  await userEvent.type(screen.getByLabelText('Ticket'), 'two tacos');
  await returnToApp();
  expect(alertText()).toContain('This till is locked.');
  expect(ticket()).toBeNull();
  await press('Refresh');
  expect(ticket()?.value).toBe('two tacos');
});

test('without a required count the register stays in view during a check, but not for another drawer', async () => {
  const held = heldReply();
  const service = await showGate({ [POLICY]: NO_COUNT });
  expect(service.sent()).toEqual([POLICY]);
  service.script[POLICY] = held.reply;
  await returnToApp();
  expect(ticket()).not.toBeNull();

  await act(() => workspaceStore.selectDrawer(8));
  expect(ticket()).toBeNull();
  await act(settle);
  await act(() => held.release(NO_COUNT));
  expect(ticket()).not.toBeNull();
});

test('a failed check and a lost connection both block, and leave a way on', async () => {
  await showGate({ [POLICY]: failure(400, 'No policy.') });
  expect(alertText()).toBe('No policy.');
  for (const name of ['Change till', 'Sign Out']) screen.getByRole('button', { name });

  act(() => connectivityStore.setNetworkConnected(false));
  await act(settle);
  expect(alertText()).toContain('not prepared while online');
});

test('an empty reply is no policy that lets the register through', async () => {
  await showGate({ [POLICY]: null });
  expect(alertText()).toBe('The opening till requirement could not be checked. Refresh to try again.');
});

test('changing the till clears the workspace', async () => {
  await showGate({ [DRAWER]: closed });
  await press('Change till');
  expect(workspaceStore.getState().selectedDrawerId).toBeNull();
});
