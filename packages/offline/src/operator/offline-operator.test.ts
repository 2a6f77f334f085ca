import { failure, heldReply, settle } from '@brivel/api/testing';
import { authStore, getInstallDeviceId, setActiveCashierSession } from '@brivel/core';
import { testDevice } from '@brivel/device/testing';
import { expect, test, vi } from 'vitest';
import {
  authenticateOfflineOperator,
  markOfflineTillReady,
  type PreparedOfflineOperator,
  preparedOfflineOperator,
  prepareOfflineOperator,
  readOfflineGrant,
} from '.';
import { device } from '@brivel/device';
import { ensureOfflineEpisode } from '../sales';
import { answeringDialogs, ENABLE_OFFLINE, grantForTest, openPreparedRegister } from '../testing';

const GRANTS = 'POST native-offline-grants';
const LOST = new TypeError('Network request failed');

const isPinKept = ({ owner, cashierId, grant }: PreparedOfflineOperator, pin: string) =>
  device.secrets?.verifyOfflinePin(`${owner}:${cashierId}:${grant.grantId}`, pin);

test('the PIN opens the register until the grant expires; the grant of an episode stays readable, and out of plain storage', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  await openPreparedRegister();
  await answeringDialogs(ensureOfflineEpisode(), ENABLE_OFFLINE);
  const operator = await authenticateOfflineOperator('123456');
  expect(operator).toMatchObject({
    cashierId: 7,
    employeeName: 'Cam Cashier',
    stationId: 2,
    drawerId: 4,
    policy: { security: {} },
  });
  await expect(authenticateOfflineOperator('654321')).rejects.toThrow('PIN is incorrect.');
  expect([...testDevice.stored.values()].join()).not.toContain('grant-token');

  vi.setSystemTime(operator.grant.expiresAt);
  await expect(authenticateOfflineOperator('123456')).rejects.toThrow('not prepared or has expired');
  expect(await readOfflineGrant('g1')).toEqual(operator.grant);
});

test('another employee replaces the operator and the PIN’s hash, and another store has none', async () => {
  const { service } = await openPreparedRegister();
  const first = await authenticateOfflineOperator('123456');
  service.script[GRANTS] = grantForTest({ grantId: 'g2' });
  await prepareOfflineOperator('222222', { id: 8 });
  expect(await authenticateOfflineOperator('222222')).toMatchObject({ employeeName: 'Employee #8' });
  await expect(authenticateOfflineOperator('123456')).rejects.toThrow('PIN is incorrect.');
  expect(await isPinKept(first, '123456')).toBe(false);

  await authStore.setStoreId(4);
  expect(await preparedOfflineOperator()).toBeNull();
});

test('a malformed PIN asks nobody and leaves the operator', async () => {
  const { service } = await openPreparedRegister();
  for (const pin of ['12345', '1234567', '123 456', '123456\n']) {
    await expect(prepareOfflineOperator(pin, { id: 7 })).rejects.toThrow('Verify a unique employee PIN');
  }
  expect(service.sent()).toEqual([]);
  expect(await preparedOfflineOperator()).not.toBeNull();
});

test.each([
  [failure(403, 'Not for you.'), 'Not for you.'],
  [grantForTest({ authorizationToken: '' }), 'did not issue usable'],
  [grantForTest({ expiresAt: 1 }), 'did not issue usable'],
  [null, 'did not issue usable'],
])('a failed preparation leaves nobody prepared (%#)', async (reply, message) => {
  const { service } = await openPreparedRegister();
  service.script[GRANTS] = reply;
  await expect(prepareOfflineOperator('123456', { id: 7 })).rejects.toThrow(message);
  expect(await preparedOfflineOperator()).toBeNull();
});

interface Answers {
  readonly grant?: object;
  readonly policy?: object;
}

/** Cashier 7 has prepared the register before; an answer that isn't given is lost. */
async function openWithAnswers({ grant = LOST, policy = failure(429) }: Answers): Promise<void> {
  const { service } = await openPreparedRegister();
  const readPolicy = `GET pos/policy?deviceId=${await getInstallDeviceId()}&storeId=3`;
  Object.assign(service.script, { [GRANTS]: grant, [readPolicy]: policy });
}

test.each<[string, Answers]>([
  ['no answer', {}],
  ['a gateway’s error', { grant: failure(502), policy: { security: {} } }],
  ['half an answer', { grant: grantForTest({ grantId: 'g2' }) }],
])('%s takes no access away', async (_, answers) => {
  await openWithAnswers(answers);
  await prepareOfflineOperator('123456', { id: 7, role: 'CASHIER' });
  expect(await authenticateOfflineOperator('123456')).toMatchObject({ grant: { grantId: 'g1' } });
});

test.each<[string, Answers, { pin?: string; id?: number; role?: string; stationId?: number; drawerId?: number }]>([
  ['a refusal', { grant: failure(500, 'This PIN is not right.') }, {}],
  ['an unusable grant', { grant: {} }, {}],
  ['a changed PIN', {}, { pin: '222222' }],
  ['another employee of the same PIN', {}, { id: 8 }],
  ['another role', {}, { role: 'EMPLOYEE' }],
  ['another station', {}, { stationId: 9 }],
  ['another drawer', {}, { drawerId: 9 }],
])('%s ends the earlier access, also if the other answers are lost', async (_, answers, now) => {
  await openWithAnswers(answers);
  const { pin = '123456', id = 7, role = 'CASHIER', ...place } = now;
  setActiveCashierSession(place);
  await expect(prepareOfflineOperator(pin, { id, role })).rejects.toThrow();
  expect(await preparedOfflineOperator()).toBeNull();
});

test('an old PIN ends at once, before the service has answered', async () => {
  const { service } = await openPreparedRegister();
  const held = heldReply();
  service.script[GRANTS] = held.reply;
  const preparing = prepareOfflineOperator('123456', { id: 7, role: 'CASHIER' });
  await settle();
  expect(await authenticateOfflineOperator('123456')).toMatchObject({ cashierId: 7 });
  const changed = prepareOfflineOperator('222222', { id: 7, role: 'CASHIER' });
  await settle();
  expect(await preparedOfflineOperator()).toBeNull();
  await held.release(grantForTest({ grantId: 'g2' }));
  await Promise.all([preparing, changed]);
  expect(await authenticateOfflineOperator('222222')).toMatchObject({ grant: { grantId: 'g2' } });
});

test('an operator who could not be stored is not prepared', async () => {
  await openPreparedRegister();
  if (device.secrets) vi.spyOn(device.secrets, 'setItem').mockRejectedValueOnce(new Error('Keystore locked.'));
  await expect(prepareOfflineOperator('123456', { id: 7 })).rejects.toThrow('Keystore locked.');
  expect(await preparedOfflineOperator()).toBeNull();
});

test('an operator whose entry can’t be decrypted any more is over, and the next one is prepared', async () => {
  const { service } = await openPreparedRegister();
  const { owner } = await authenticateOfflineOperator('123456');
  testDevice.secrets.set(`operator:${owner}`, 'damaged');
  if (device.secrets) {
    vi.spyOn(device.secrets, 'getItem').mockImplementation(async (key) => {
      const text = testDevice.secrets.get(key) ?? null;
      if (text === 'damaged') throw new Error('Could not decrypt the value.');
      return text;
    });
  }
  service.script[GRANTS] = failure(403, 'Not for you.');
  await expect(prepareOfflineOperator('123456', { id: 7 })).rejects.toThrow('Not for you.');
  await expect(authenticateOfflineOperator('123456')).rejects.toThrow('not prepared or has expired');

  service.script[GRANTS] = grantForTest({ grantId: 'g2' });
  await prepareOfflineOperator('123456', { id: 7 });
  expect(await authenticateOfflineOperator('123456')).toMatchObject({ grant: { grantId: 'g2' } });
});

test('an opening till that is ready before a slow preparation has ended counts for it', async () => {
  const { service } = await openPreparedRegister();
  const held = heldReply();
  service.script[GRANTS] = held.reply;
  const preparation = prepareOfflineOperator('123456', { id: 7 });
  await settle();
  const marking = markOfflineTillReady();
  await settle();
  await held.release(grantForTest());
  await Promise.all([preparation, marking]);
  expect(await preparedOfflineOperator()).toMatchObject({ openingTillVerified: true });
});

test('a slow preparation does not take the place of whoever has opened the register since', async () => {
  const { service } = await openPreparedRegister();
  const held = heldReply();
  service.script[GRANTS] = held.reply;
  const overtaken = prepareOfflineOperator('123456', { id: 7 });
  await settle();
  service.script[GRANTS] = grantForTest({ grantId: 'g2' });
  await prepareOfflineOperator('222222', { id: 8 });
  await held.release(grantForTest({ grantId: 'late' }));
  await overtaken;
  expect(await preparedOfflineOperator()).toMatchObject({ cashierId: 8 });
});

test('a grant that arrives after a change of store is not kept', async () => {
  const { service } = await openPreparedRegister();
  const held = heldReply();
  service.script[GRANTS] = held.reply;
  const refused = expect(prepareOfflineOperator('123456', { id: 7 })).rejects.toThrow('The account changed');
  await settle();
  await authStore.setStoreId(4);
  await held.release(grantForTest({ grantId: 'late' }));
  await refused;
  await authStore.setStoreId(3);
  expect(await preparedOfflineOperator()).toBeNull();
});

test('the till is marked for the acting cashier only, and never brings a removed operator back', async () => {
  const { service } = await openPreparedRegister();
  for (const [cashierId, verified] of [
    [8, undefined],
    [7, true],
  ] as const) {
    setActiveCashierSession({ cashierId });
    await markOfflineTillReady();
    expect((await preparedOfflineOperator())?.openingTillVerified).toBe(verified);
  }

  service.script[GRANTS] = failure(403);
  await Promise.allSettled([prepareOfflineOperator('222222', { id: 8 }), markOfflineTillReady()]);
  expect(await preparedOfflineOperator()).toBeNull();
});
