import { failure, scriptAppService } from '@brivel/api/testing';
import { authStore, connectivityStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { getCapabilities, mapGuests } from '../start-data';
import { cachedGuests, cacheGuests, orderContextRepository as repository } from '.';

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

const guests = (...ids: number[]) => mapGuests(ids.map((id) => ({ id })));
const cachedIds = async () => (await cachedGuests()).map(({ id }) => id);

test('guests seen with a connection are found without one', async () => {
  const service = scriptAppService({
    'GET user/customer/20/0?search=a&orderBy=firstName&order=asc&storeId=3': [
      { id: 1, firstName: 'ANA', mobileNumber: '5055550100' },
      { id: 2, emailId: 'dana@mail.test' },
    ],
    'GET user/9': { id: 9, firstName: 'Bo' },
  });
  await repository.searchGuests({ storeId: 3, search: 'a' });
  await repository.getGuestById(9);
  expect(await cachedIds()).toEqual([9, 1, 2]);

  connectivityStore.setNetworkConnected(false);
  expect(await repository.searchGuests({ storeId: 3, search: ' Ana ' })).toMatchObject([{ id: 1 }, { id: 2 }]);
  expect(await repository.searchGuests({ storeId: 3, search: '', pageSize: 1 })).toMatchObject([{ id: 9 }]);
  expect(await repository.getGuestById(2)).toMatchObject({ email: 'dana@mail.test' });
  expect(await repository.getGuestByMobileNumber('(505) 555-0100')).toMatchObject({ id: 1 });
  expect(await repository.getGuestByMobileNumber('-')).toBeNull();
  expect(service.requests).toHaveLength(2);
});

test.each([
  ['M1', 'M1', 3],
  ['of another card', 'M2', undefined],
])('a list from the service leaves a patient the state’s last word on their card (%s)', async (_, card, remaining) => {
  const patient = (info: object) => ({
    id: 1,
    firstName: 'Ana',
    userOtherInfoModel: { mmjStateIDNumber: 'M1', ...info },
  });
  await cacheGuests(
    mapGuests([patient({ medicalBalanceCheckedAt: 5, medicalVerificationCardId: 'M1', medicalUnitsRemaining: 3 })]),
  );
  scriptAppService({ 'GET user/1': { ...patient({ mmjStateIDNumber: card }), firstName: 'Anna' } });
  await repository.getGuestById(1);
  const [kept] = await cachedGuests();
  expect(kept).toMatchObject({ displayName: expect.stringContaining('Anna') });
  expect(kept?.rawGuest?.userOtherInfoModel?.medicalUnitsRemaining).toBe(remaining);
});

test('a full storage keeps no guest off the ticket', async () => {
  scriptAppService({ 'GET user/9': { id: 9, firstName: 'Bo' } });
  const write = vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('No room.'));
  onTestFinished(() => write.mockRestore());
  expect(await repository.getGuestById(9)).toMatchObject({ displayName: 'Bo' });
  expect(write).toHaveBeenCalled();
});

test('the copy of the checkout fields answers only without a connection', async () => {
  const FIELDS = 'GET checkout-form/orderTypeId/4';
  scriptAppService({ [FIELDS]: [{ id: 1, fieldName: 'Name' }] });
  const fields = await repository.getCheckoutFields(4);
  scriptAppService({ [FIELDS]: failure(403, 'Not allowed.') });
  await expect(repository.getCheckoutFields(4)).rejects.toThrow('Not allowed.');

  connectivityStore.setNetworkConnected(false);
  expect(fields).toHaveLength(1);
  expect(await repository.getCheckoutFields(4)).toEqual(fields);
  expect(await repository.getCheckoutFields(5)).toEqual([]);
});

test("a Wi-Fi's login page is neither an empty list nor a guest, and the copies stay", async () => {
  scriptAppService({ 'GET checkout-form/orderTypeId/4': [{ id: 1, required: true }] });
  const fields = await repository.getCheckoutFields(4);
  scriptAppService({ 'GET user/9': { message: 'No guest found' } });
  expect(await repository.getGuestById(9)).toBeNull();

  testDevice.fetch = async () => new Response('Wi-Fi login');
  await expect(repository.getCheckoutFields(4)).rejects.toThrow('checkout fields could not be loaded');
  await expect(repository.getCashierOrderTypes(3)).rejects.toThrow('order types could not be loaded');
  await expect(getCapabilities(3)).rejects.toThrow('payment methods could not be loaded');
  await expect(repository.searchGuests({ storeId: 3, search: 'a' })).rejects.toThrow('guests could not be loaded');
  expect(await repository.getGuestByMobileNumber('5055550100')).toBeNull();

  connectivityStore.setNetworkConnected(false);
  expect(await repository.getCheckoutFields(4)).toEqual(fields);
  expect(await cachedIds()).toEqual([]);
});

test('overlapping writes lose no guest, move a known one to the front and keep 500', async () => {
  const many = Array.from({ length: 500 }, (_, index) => index + 1);
  await Promise.all([cacheGuests(guests(...many)), cacheGuests(guests(900)), cacheGuests(guests(2))]);
  expect(await cachedIds()).toEqual([2, 900, 1, ...many.slice(2, 499)]);
});

test('a failed read of the storage fails the write, and wipes no guest', async () => {
  await cacheGuests(guests(1, 2));
  vi.spyOn(device.storage, 'getItem').mockRejectedValueOnce(new Error('Storage is busy.'));
  await expect(cacheGuests(guests(3))).rejects.toThrow('Storage is busy.');
  expect(await cachedIds()).toEqual([1, 2]);
});

test("a write whose owner has left fails and never lands in the next owner's cache", async () => {
  const write = cacheGuests(guests(1));
  const nextOwner = signInForTest({ id: 99 });
  await expect(write).rejects.toThrow('The signed-in offline workspace changed.');
  await nextOwner;
  await cacheGuests(guests(2));
  expect(await cachedIds()).toEqual([2]);
});

const afterChangeOfStore = (reply: unknown) => async () => {
  await authStore.setStoreId(4);
  return reply;
};

test.each<[string, () => Promise<unknown>]>([
  ['search', () => repository.searchGuests({ storeId: 3, search: 'a' })],
  ['lookup', () => repository.getGuestById(9)],
])("a %s that is answered after a change of store stays out of the new store's cache", async (_, read) => {
  scriptAppService({
    'GET user/customer/20/0?search=a&orderBy=firstName&order=asc&storeId=3': afterChangeOfStore([{ id: 9 }]),
    'GET user/9': afterChangeOfStore({ id: 9 }),
  });
  await expect(read()).rejects.toThrow('The signed-in offline workspace changed.');
  expect(await cachedIds()).toEqual([]);
});

test('checkout fields are kept for the store that asked for them', async () => {
  scriptAppService({ 'GET checkout-form/orderTypeId/4': afterChangeOfStore([{ id: 1, fieldName: 'Name' }]) });
  await repository.getCheckoutFields(4);

  connectivityStore.setNetworkConnected(false);
  expect(await repository.getCheckoutFields(4)).toEqual([]);
  await authStore.setStoreId(3);
  expect(await repository.getCheckoutFields(4)).toHaveLength(1);
});
