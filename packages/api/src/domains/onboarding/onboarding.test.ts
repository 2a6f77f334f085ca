import { expect, test } from 'vitest';
import { failure, inTurn, type Script, scriptedService } from '../../testing';
import {
  buildAccountSettingsPayload,
  createOnboardingDomain,
  normalizeBusinessPhone,
  type OnboardingProfileInput,
} from '.';

function setUp(script?: Script) {
  const service = scriptedService(script);
  return { ...service, ...createOnboardingDomain(service.client) };
}

test.each([
  ['(505) 555-0100', undefined, '+15055550100'],
  ['1 505 555 0100', undefined, '+15055550100'],
  [' +44 20 ', undefined, '+44 20'],
  ['none', undefined, 'none'],
  ['15055550100', '+52', '+5215055550100'],
])('the phone %s', (typed, code, stored) => expect(normalizeBusinessPhone(typed, code)).toBe(stored));

test('restaurant answers are sent for restaurants only, and a dispensary is in New Mexico', () => {
  const answers = {
    restaurantType: 'BBQ',
    restaurantTypeOther: 'x',
    restaurantServiceModels: ['B', 'A', 'B'],
  } as const;
  const restaurant = buildAccountSettingsPayload({ ...answers, businessType: 'restaurant' });
  expect(restaurant).toMatchObject({
    restaurantType: 'BBQ',
    restaurantTypeOther: null,
    restaurantServiceModels: ['B', 'A'],
  });
  expect(restaurant).not.toHaveProperty('address');

  expect(
    buildAccountSettingsPayload({ ...answers, businessType: 'cannabis', city: ' Taos ', state: 'TX' }),
  ).toMatchObject({
    restaurantType: null,
    restaurantServiceModels: [],
    address: 'Taos, NM',
  });
});

test.each<[OnboardingProfileInput, string]>([
  [{}, 'Choose the restaurant type'],
  [{ restaurantType: 'OTHER', restaurantTypeOther: ' x ' }, 'Describe the restaurant type'],
])('an incomplete restaurant %j writes nothing', async (profile, message) => {
  const { completeOnboarding, sent } = setUp();
  await expect(completeOnboarding({ ...profile, businessType: ' Restaurant' })).rejects.toThrow(message);
  expect(sent()).toEqual([]);
});

test('a new business gets its store, whatever becomes of the side writes, and though it is told that there is none', async () => {
  const { completeOnboarding, sent, requests } = setUp({
    'PATCH account-settings/name/A%26B': failure(500),
    'GET store': failure(404),
    'POST store': { data: { id: 8 } },
  });

  expect(await completeOnboarding({ businessType: 'retail', businessName: ' A&B ' }, ' R1 ')).toEqual({ storeId: 8 });
  expect(sent()).toEqual([
    'PATCH account-settings/name/A%26B',
    'PATCH account-settings/business-type/retail',
    'PUT account-settings',
    'POST referrals/attribution',
    'GET store',
    'POST store',
  ]);
  expect(requests.at(-1)?.body).toMatchObject({ storeName: 'A&B', latitude: '0', longitude: '0', pincode: '' });
});

test.each([failure(500), failure(429), () => Promise.reject(new TypeError('Network request failed'))])(
  'a store list that can’t be read ends the step, or a repeated one would make a second store (%#)',
  async (answer) => {
    const { completeOnboarding, sent } = setUp({ 'GET store': answer });
    await expect(completeOnboarding({ businessType: 'retail' })).rejects.toThrow();
    expect(sent()).not.toContain('POST store');
  },
);

test.each<[string, object, unknown]>([
  ['is looked up', [{ id: '8' }], { storeId: 8 }],
  ['and cannot be found ends nothing', [], 'Your store could not be created. Try again.'],
])('a store that was created without an id %s', async (_, stores, outcome) => {
  const { completeOnboarding } = setUp({ 'GET store': inTurn([], stores), 'POST store': {} });
  const result = completeOnboarding({ businessType: 'retail' }).catch(({ message }: Error) => message);
  expect(await result).toEqual(outcome);
});

test('a refused profile is a failure, and no store is made for it', async () => {
  const { completeOnboarding, sent } = setUp({ 'PUT account-settings': failure(400, 'Name taken.') });
  await expect(completeOnboarding({ businessType: 'retail', businessName: '..' })).rejects.toThrow('Name taken.');
  expect(sent()).toEqual(['PATCH account-settings/business-type/retail', 'PUT account-settings']);
});

test('an existing store keeps what the form left blank, and takes the rest', async () => {
  const store = {
    id: 4,
    storeName: 'Old',
    address: '1 Main',
    latitude: '35.1',
    longitude: null,
    pincode: '87501',
    menuId: 2,
  };
  const { completeOnboarding, requests } = setUp({ 'GET store': [{ id: null }, store, { id: 5 }] });
  const profile = { businessType: 'cannabis', businessName: 'New', contactPhone: '5055550100', state: 'NM', zip: ' ' };

  expect(await completeOnboarding(profile)).toEqual({ storeId: 4 });
  expect(requests.at(-1)).toMatchObject({ method: 'PUT', path: 'store/4' });
  expect(requests.at(-1)?.body).toEqual({
    ...store,
    storeName: 'New',
    mobileNumber: '+15055550100',
    longitude: '0',
    landmark: '',
    active: true,
  });
});

test.each<[string, object[], number]>([
  ['leaves a closed store closed', [{ id: 3, active: false }, { id: 4 }], 4],
  ['opens the only store', [{ id: 3, active: false }], 3],
])('the profile %s', async (_, stores, storeId) => {
  const { completeOnboarding, requests } = setUp({ 'GET store': stores });
  expect(await completeOnboarding({ businessType: 'retail' })).toEqual({ storeId });
  expect(requests.filter(({ path }) => path.startsWith('store/'))).toMatchObject([
    { method: 'PUT', path: `store/${storeId}`, body: { active: true } },
  ]);
});

test("a blank phone leaves the account's alone, and the address keeps the store's ZIP", async () => {
  const { completeOnboarding, requests } = setUp({ 'GET store': [{ id: 4, pincode: '87571' }] });
  await completeOnboarding({ businessType: 'cannabis', address: '9 Elm St', city: 'Taos', contactPhone: ' ' });
  expect(requests.find(({ path }) => path === 'account-settings')?.body).not.toHaveProperty('mobileNumber');
  expect(requests.at(-1)?.body).toMatchObject({ address: '9 Elm St, Taos, NM, 87571', pincode: '87571' });
});
