import { heldReply, settle, shown } from '@brivel/api/testing';
import { authStore, workspaceStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { beforeEach, expect, test } from 'vitest';
import { PROFILE, serveBusiness } from '../../../testing/business-service';
import { createEmployeeContactFlow } from './employee-contact-flow';

const WITHOUT_PHONE = { id: 12, hasEmail: true };

/** The prompt stands before anyone signs in, as it does in the app. */
async function promptFor(role = 'ROLE_MANAGER', selectedCashierId: number | null = null) {
  const flow = await shown(createEmployeeContactFlow());
  await signInForTest({ role });
  workspaceStore.setState({ selectedCashierId });
  await settle();
  return { ...flow, isAsking: () => flow.getState().profile !== null };
}

beforeEach(resetCoreState);

test.each([
  ['a manager without a phone', 'ROLE_MANAGER', WITHOUT_PHONE, null, true],
  ['a cashier at their own register', 'cashier', WITHOUT_PHONE, 12, true],
  ['an account whose register another cashier works', 'cashier', WITHOUT_PHONE, 13, false],
  ['an owner', 'OWNER', WITHOUT_PHONE, null, false],
  ['someone with both', 'employee', { ...WITHOUT_PHONE, mobileNumber: '5055550100' }, null, false],
  ["someone for whom another's record came back", 'employee', { id: 13 }, null, false],
])('asks %s?', async (_, role, profile, selectedCashierId, isAsked) => {
  serveBusiness({ [PROFILE]: profile });
  expect((await promptFor(role, selectedCashierId)).isAsking()).toBe(isAsked);
});

test('only what is missing is sent, as typed, and the dialog stays until the service has it', async () => {
  const service = serveBusiness({ [PROFILE]: WITHOUT_PHONE });
  const flow = await promptFor();
  flow.edit({ phone: '555-010x' });
  await flow.save();
  expect(flow.getState().error).toBe('Please enter a valid email address and phone number.');

  flow.edit({ phone: ' 555-0100 ' });
  await flow.save();
  expect(service.sent().filter((call) => call !== PROFILE)).toEqual(['PATCH user/mobile-number/555-0100']);
  expect(flow.getState()).toMatchObject({ error: 'Please add both your email and phone number.', saving: false });

  service.script[PROFILE] = { ...WITHOUT_PHONE, hasMobileNumber: true };
  await flow.save();
  expect(flow.isAsking()).toBe(false);
});

test('a skip holds for the sign-in, also for a prompt that is built anew', async () => {
  serveBusiness({ [PROFILE]: WITHOUT_PHONE });
  const first = await promptFor();
  first.skip();
  first.leave();
  const second = await shown(createEmployeeContactFlow());
  expect(second.getState().profile).toBeNull();

  await authStore.clearAuth();
  await signInForTest({ role: 'manager' });
  await settle();
  expect(second.getState().profile).toEqual(WITHOUT_PHONE);
});

test("a save can't be skipped, and one person's number never reaches the next account", async () => {
  const profile = heldReply();
  const service = serveBusiness({ [PROFILE]: WITHOUT_PHONE });
  const flow = await promptFor();
  service.script[PROFILE] = profile.reply;
  flow.edit({ phone: '5055550100' });
  void flow.save();
  flow.skip();
  expect(flow.isAsking()).toBe(true);

  await settle();
  service.script[PROFILE] = { id: 13 };
  await signInForTest({ token: 'next', id: 13, role: 'cashier' });
  await profile.release(WITHOUT_PHONE);
  expect(flow.getState()).toEqual({ profile: { id: 13 }, email: '', phone: '', error: '', saving: false });
  expect(service.sent().filter((call) => call !== PROFILE)).toEqual([]);
});
