import { failure, heldReply, inTurn, scriptAppService, settle, shown, type Script } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createRldSetupForm } from './setup-form';
import { RLD_SETUP_PENDING_MESSAGE } from './setup-recovery';

const STATUS = 'GET cannabis-compliance/stores/3/transition-status';
const SETUP = 'POST cannabis-compliance/admin/stores/3/rld/production-setup';
const READINESS = 'GET cannabis-compliance/admin/stores/3/rld/production/readiness';

const NOW = Date.parse('2026-10-01T16:00:00Z');
const TOKEN = `head.${btoa('{"organizationId":5,"locationId":"6"}').replaceAll('=', '')}.sign`;
const UNCONNECTED = { storeId: 3 };
const CONNECTED = {
  storeId: 3,
  rldEnvironment: 'PRODUCTION',
  rldOrganizationId: 5,
  rldLocationId: 6,
  maskedToken: '••sign',
  connectionCheckedAt: NOW,
};
const READY = {
  storeId: 3,
  environment: 'PRODUCTION',
  connectionReady: true,
  status: 'READY',
  connectionCheckedAt: NOW,
};

async function submitted(script: Script, token = TOKEN) {
  const service = scriptAppService({ [STATUS]: inTurn(UNCONNECTED, CONNECTED), [READINESS]: READY, ...script });
  const host = { onCancel: vi.fn<() => void>(), onConnected: vi.fn<() => void>() };
  const form = await shown(createRldSetupForm({ storeId: 3, ...host }));
  form.type(token);
  void form.submit();
  await settle();
  const setups = () => service.requests.filter(({ path }) => path.endsWith('production-setup')).map(({ body }) => body);
  return { form, service, setups, ...host };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  vi.useFakeTimers({ now: NOW });
});
afterEach(() => void vi.useRealTimers());

test('a pasted header is sent bare, leaves the form, and its reply connects the store', async () => {
  const { form, setups, onConnected, service } = await submitted({ [SETUP]: CONNECTED }, ` bearer  ${TOKEN} `);
  expect(setups()).toEqual([{ accountManagerToken: TOKEN }]);
  expect(JSON.stringify(form.getState())).not.toContain(TOKEN);
  expect(onConnected.mock.calls).toEqual([[CONNECTED]]);
  expect(service.sent()).not.toContain(READINESS);
});

test('a refusal is final, and the form takes another token', async () => {
  const { form, onConnected } = await submitted({ [SETUP]: failure(422, 'Unknown token.') });
  expect(form.getState()).toMatchObject({ errorMessage: 'Unknown token.', setupBusy: false, setupAwaiting: false });
  expect(onConnected).not.toHaveBeenCalled();
});

const after = (changes: object) => ({ [STATUS]: inTurn(UNCONNECTED, { ...CONNECTED, ...changes }) });

test.each<[string, Script, boolean, string?]>([
  ['a new connection of its location', {}, true],
  ['a connection that was there before', { [STATUS]: CONNECTED }, false],
  ['an unknown earlier state', { [STATUS]: inTurn(failure(400), CONNECTED) }, false],
  ['another location', after({ rldLocationId: 7 }), false],
  ['another store', after({ storeId: 4 }), false],
  ['a connection verified before the request', after({ connectionCheckedAt: NOW - 1 }), false],
  ['a store that is not ready', { [READINESS]: { ...READY, status: 'BLOCKED' } }, false],
  ['a token that names no location', {}, false, 'opaque'],
])('a request without a reply is sent once, and only proof completes it: %s', async (_, script, isProven, token) => {
  const { form, setups, onConnected } = await submitted({ [SETUP]: failure(503), ...script }, token);
  form.type(isProven ? '' : TOKEN);
  await form.submit();
  await form.check();
  await vi.advanceTimersByTimeAsync(120_000);
  expect(setups()).toHaveLength(1);
  expect(onConnected).toHaveBeenCalledTimes(Number(isProven));
  expect(form.getState().infoMessage ?? 'none').toContain(isProven ? 'none' : 'is not confirmed');
});

test('a reply after more than a minute still counts, but not for a form that has closed', async () => {
  for (const closes of [false, true]) {
    const setup = heldReply();
    const { form, onConnected, onCancel } = await submitted({ [SETUP]: setup.reply, [STATUS]: UNCONNECTED });
    await vi.advanceTimersByTimeAsync(60_000);
    expect(form.getState()).toMatchObject({ setupBusy: false, infoMessage: RLD_SETUP_PENDING_MESSAGE });
    if (closes) await form.close();
    await setup.release(CONNECTED);
    expect([onConnected.mock.calls, onCancel.mock.calls]).toEqual(closes ? [[], [[UNCONNECTED]]] : [[[CONNECTED]], []]);
  }
});

test('a check that hangs is given up after ten seconds', async () => {
  const { form } = await submitted({ [SETUP]: failure(503), [READINESS]: heldReply().reply });
  expect(form.getState().setupBusy).toBe(true);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(form.getState()).toMatchObject({ setupBusy: false, setupAwaiting: true });
  expect(form.getState().infoMessage).toContain('could not be checked');
});

test.each([STATUS, SETUP, READINESS])('another sign-in during %s ends the run and frees the form', async (call) => {
  const held = heldReply();
  const { form, setups, onConnected } = await submitted({ [SETUP]: failure(503), [call]: held.reply });
  await signInForTest({ tenant: 'other' });
  await held.release(CONNECTED);
  expect(form.getState()).toMatchObject({ setupBusy: false, errorMessage: expect.stringContaining('session changed') });
  expect(setups()).toHaveLength(call === STATUS ? 0 : 1);
  expect(onConnected).not.toHaveBeenCalled();
});
