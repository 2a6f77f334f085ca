import { failure, heldReply, scriptAppService, settle } from '@brivel/api/testing';
import { authStore, getActiveCashierSession, setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, test } from 'vitest';
import { type AdminPinGate, type AdminPinOptions, createAdminPinGate } from '.';

const SIGN_IN = 'POST authenticate';

function ask(gate: AdminPinGate = createAdminPinGate(), options?: AdminPinOptions) {
  const consent = gate.ensureAdminPin(options);
  const { prompt } = gate.getState();
  if (!prompt) throw new Error('No PIN was asked for.');
  return { gate, consent, prompt };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test.each<[string, object, boolean]>([
  ["a manager's", { userRole: 'Store Manager', token: 'theirs' }, true],
  ["an admin's, named in the list of roles", { userRole: ' ', roles: ['', 'ADMIN'] }, true],
  ["a cashier's", { userRole: 'CASHIER', roles: ['ADMIN'] }, false],
  ["nobody's", failure(401), false],
])('a PIN that is %s', async (_, reply, accepted) => {
  scriptAppService({ [SIGN_IN]: reply });
  const before = [authStore.getState(), getActiveCashierSession()];
  const { gate, consent, prompt } = ask();

  expect(await prompt.submit('1234')).toBe(accepted);
  expect(gate.getState().prompt).toBe(accepted ? null : prompt);
  gate.cancel();
  expect(await consent).toBe(accepted);
  expect([authStore.getState(), getActiveCashierSession()]).toEqual(before);
});

test.each<[string, (gate: AdminPinGate) => unknown]>([
  ['a cancel', (gate) => gate.cancel()],
  ['a change of cashier', () => setActiveCashierSession({ cashierId: 7 })],
  ['a newer request', (gate) => ask(gate)],
])("an admin's PIN that is confirmed after %s consents to nothing", async (_, interrupt) => {
  const signIn = heldReply();
  scriptAppService({ [SIGN_IN]: signIn.reply });
  const { gate, consent, prompt } = ask();
  const accepted = prompt.submit('1234');
  await settle();
  interrupt(gate);
  await signIn.release({ userRole: 'OWNER' });
  prompt.close();
  expect([await accepted, await consent]).toEqual([false, false]);
});

test('closing an answered prompt leaves the next request waiting', async () => {
  const first = ask();
  const second = ask(first.gate);
  first.prompt.close();
  expect([await first.consent, first.gate.getState().prompt]).toEqual([false, second.prompt]);
});

test("the operator's business is asked only on demand, and nobody is while signed out", async () => {
  testDevice.buildConfig.OPERATOR_TENANT_SLUG = 'acme';
  expect(await createAdminPinGate().ensureAdminPin()).toBe(true);
  ask(createAdminPinGate(), { forceFresh: true });

  resetCoreState();
  expect(await createAdminPinGate().ensureAdminPin()).toBe(false);
});
