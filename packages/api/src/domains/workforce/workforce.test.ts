/*
 * Tests the workforce domain as its callers see it, through `createWorkforceDomain` on a scripted
 * service. The cases cover the two-step reading of the feature switch, the proof needed to change
 * a shared PIN, and the treatment of null and absent values. Most of them check what was sent as
 * well as the result.
 */
import { expect, test } from 'vitest';
import { failure, type Script, scriptedService } from '../../testing';
import { createWorkforceDomain } from '.';

/**
 * These serve both as keys of the script and as the entries expected from `sent()`, so they must
 * match the built addresses exactly.
 */
const FEATURE = 'GET workforce/feature?storeId=1';
const PARAMETER = 'GET configuration/getByParameter/employeeManagementEnabled';

function setUp(script?: Script) {
  const service = scriptedService(script);
  return { ...service, workforce: createWorkforceDomain(service.client) };
}

// The feature address answers 404 in each case, so the parameter decides. In the last one it is
// missing too, which means off with no date.
test.each([
  [{ value: ' TRUE ', modifiedDate: 5 }, true, 5],
  [{ value: 1 }, true, null],
  [{ value: 2 }, false, null],
  [{ value: 'yes' }, false, null],
  [failure(404), false, null],
])('on an older service the switch is the parameter %j', async (parameter, enabled, modifiedAt) => {
  const { workforce } = setUp({ [FEATURE]: failure(404), [PARAMETER]: parameter });
  expect(await workforce.employeeManagementFeature(1)).toEqual({ enabled, modifiedAt, canManage: false });
});

test('on a bad line an older service gets each question once, however often the register asks', async () => {
  const { workforce, sent } = setUp({ [FEATURE]: failure(404) });
  await Promise.all([workforce.employeeManagementFeature(1), workforce.employeeManagementFeature(1)]);
  // Two calls with two questions each could make four requests; sharing them leaves two.
  expect(sent()).toEqual([FEATURE, PARAMETER]);
});

// Only a 404 may lead on to the next answer, so a 500 from either address has to reach the caller.
test.each<Script>([{ [FEATURE]: failure(500) }, { [FEATURE]: failure(404), [PARAMETER]: failure(500) }])(
  'a broken service does not switch the time clock off (%#)',
  async (script) => {
    await expect(setUp(script).workforce.employeeManagementFeature(1)).rejects.toMatchObject({ status: 500 });
  },
);

/**
 * Complete except for the proof, which each case below adds or spoils.
 */
const change = { storeId: 1, userId: 2, oldPin: '111111', pin: '222222', confirmPin: '222222', managerUserId: 3 };

// In order: no proof, two proofs, a PIN that is too short, an empty password, and a good PIN with
// an id that is not positive.
test.each([
  {},
  { managerPin: '123456', managerPassword: 'pw' },
  { managerPin: '12345' },
  { managerPassword: '' },
  { managerPin: '123456', managerUserId: 0 },
])('a shared PIN is not changed on the strength of %j', async (proof) => {
  const { workforce, sent } = setUp();
  await expect(workforce.changeSharedPin({ ...change, ...proof })).rejects.toThrow('Independent manager verification');
  expect(sent()).toEqual([]);
});

test.each([{ managerPin: '123456' }, { managerPassword: 'pw' }])(
  'with %j it is sent; a 404 is explained',
  async (proof) => {
    const { workforce } = setUp({ 'POST workforce/time-clock/change-shared-pin-authorized': failure(404) });
    const call = workforce.changeSharedPin({ ...change, ...proof });
    await expect(call).rejects.toMatchObject({ status: 404, message: expect.stringContaining('still updating') });
  },
);

test('a query spells null out and drops what is absent; a PIN check drops both', async () => {
  const { workforce, requests } = setUp();
  await workforce.listSchedules(1, null);
  await workforce.identifyPin(1, '123456', null);
  // `to` was never passed and disappears, while the null `from` stays as text.
  expect(requests[0]?.path).toBe('workforce/schedules?storeId=1&from=null');
  expect(requests[1]?.body).toEqual({ storeId: 1, pin: '123456' });
});
