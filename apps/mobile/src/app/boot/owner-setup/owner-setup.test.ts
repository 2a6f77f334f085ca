import { failure, heldReply, settle, shown } from '@brivel/api/testing';
import { authStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { OWNER_STATUS, PROFILE, serveBusiness } from '../../../testing/business-service';
import { createOwnerSetupFlow } from './owner-setup-flow';
import { refreshNativeOwnerProfile } from './refresh-owner-profile';

const SAVE = 'PUT user/owner-setup';
const REQUIRED = { required: true, canComplete: true, firstName: 'J', lastName: ' Luna ' };
const PINS = { pin: '123456', confirmPin: '123456' };
const OWNER = { id: 12, firstName: 'Ana', lastName: '' };

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

describe("the owner's name", () => {
  const nothing = () => undefined;
  test.each<[string, object, () => unknown, string | null]>([
    ['is taken without a trailing blank', OWNER, nothing, 'Ana'],
    ['stays when the reply has none', { ...OWNER, firstName: null }, nothing, 'Jo Owner'],
    ["stays when the reply is someone else's", { ...OWNER, id: 13 }, nothing, 'Jo Owner'],
    ['stays when the read fails', failure(400), nothing, 'Jo Owner'],
    ['stays when it changed meanwhile', OWNER, () => authStore.setState({ profileName: 'New' }), 'New'],
    ['stays when the token changed meanwhile', OWNER, () => authStore.setState({ token: 'renewed' }), 'Jo Owner'],
  ])('%s', async (_, reply, meanwhile, profileName) => {
    const profile = heldReply();
    serveBusiness({ [PROFILE]: profile.reply });
    const refreshed = refreshNativeOwnerProfile(12, () => true);
    await settle();
    meanwhile();
    await profile.release(reply);
    await refreshed;
    expect(authStore.getState()).toMatchObject({ profileName, profileRole: 'OWNER', storeId: 3 });
  });

  test('is not read while someone else is signed in', async () => {
    const service = serveBusiness();
    await refreshNativeOwnerProfile(99, () => true);
    expect(service.sent()).toEqual([]);
  });
});

test('a save goes out once, and the new name is in place before the next step', async () => {
  const service = serveBusiness({ [SAVE]: { required: false, userId: 12 }, [PROFILE]: OWNER });
  const flow = await shown(createOwnerSetupFlow(REQUIRED));
  const onRefresh = vi.fn<() => string | null>(() => authStore.getState().profileName);
  flow.edit({ ...PINS, confirmPin: '123457' });
  await flow.save(onRefresh);
  flow.edit(PINS);
  await Promise.all([flow.save(onRefresh), flow.save(onRefresh)]);

  expect(service.bodiesOf(SAVE)).toEqual([{ firstName: 'J', lastName: 'Luna', ...PINS }]);
  expect(onRefresh).toHaveReturnedWith('Ana');
  expect(flow.getState()).toMatchObject({ pin: '', confirmPin: '', busy: false });
});

test.each([
  [{ required: true }, 'Your owner account is not ready yet. Check its status before continuing.'],
  [failure(400, 'That PIN is taken.'), 'That PIN is taken.'],
])('a save that does not succeed says so and forgets the PINs (%#)', async (reply, error) => {
  serveBusiness({ [SAVE]: reply, [OWNER_STATUS]: REQUIRED });
  const flow = await shown(createOwnerSetupFlow(REQUIRED));
  const onRefresh = vi.fn<() => void>();
  flow.edit(PINS);
  await flow.save(onRefresh);
  expect(flow.getState()).toMatchObject({ error, firstName: 'J', pin: '', confirmPin: '', busy: false });
  expect(onRefresh).not.toHaveBeenCalled();
});

test('an owner whose first save got no answer is led on by the next, though it is refused', async () => {
  serveBusiness({ [SAVE]: failure(409, 'Nothing to complete.'), [OWNER_STATUS]: { required: false } });
  const flow = await shown(createOwnerSetupFlow(REQUIRED));
  const onRefresh = vi.fn<() => void>();
  flow.edit(PINS);
  await flow.save(onRefresh);
  expect(onRefresh).toHaveBeenCalledOnce();
});

test('a sign-out during a save empties the form, and the late reply changes nothing', async () => {
  const saved = heldReply();
  serveBusiness({ [SAVE]: saved.reply });
  const flow = await shown(createOwnerSetupFlow(REQUIRED));
  const onRefresh = vi.fn<() => void>();
  flow.edit(PINS);
  void flow.save(onRefresh);
  await authStore.clearAuth();
  await saved.release({ required: false });
  expect(flow.getState()).toMatchObject({ firstName: '', pin: '', busy: false, error: null });
  expect(onRefresh).not.toHaveBeenCalled();
});

test('checks fill in the names once, survive an unreadable reply, and lead on when the owner is done', async () => {
  const { script } = serveBusiness({ [OWNER_STATUS]: REQUIRED });
  const flow = await shown(createOwnerSetupFlow(null));
  const onRefresh = vi.fn<() => void>();
  await flow.check(onRefresh);
  expect(flow.getState()).toMatchObject({ status: REQUIRED, firstName: 'J' });

  flow.edit({ firstName: 'Juana' });
  await flow.check(onRefresh);
  script[OWNER_STATUS] = { required: 'no' };
  await flow.check(onRefresh);
  const error = 'Your owner profile could not be checked. Please try again.';
  expect(flow.getState()).toMatchObject({ status: REQUIRED, firstName: 'Juana', error });

  script[OWNER_STATUS] = { required: false };
  await flow.check(onRefresh);
  expect(onRefresh).toHaveBeenCalledOnce();
});
