import { expect, test } from 'vitest';
import { failure, type Script, scriptedService } from '../../testing';
import { createAdminUserSetupDomain, OWNER_SETUP_TEMPORARILY_UNAVAILABLE } from '.';

function setUp(script?: Script) {
  const service = scriptedService(script);
  return { ...service, ...createAdminUserSetupDomain(service.client) };
}

const owner = { firstName: ' Ana ', lastName: 'Paz', pin: ' 123456 ', confirmPin: '123456' };

test.each([
  [{ firstName: ' ', lastName: '' }, 'Your first name is required.'],
  [{ lastName: ' ' }, 'Your last name is required.'],
  [{ pin: '12345' }, 'Your PIN must be exactly 6 digits.'],
  [{ confirmPin: '123457' }, 'The PINs do not match.'],
])('an owner with %j is refused on the device', async (change, message) => {
  const { completeOwnerSetup, sent } = setUp();
  await expect(completeOwnerSetup({ ...owner, ...change })).rejects.toThrow(message);
  expect(sent()).toEqual([]);
});

test('a service without owner setup is explained, and stays a 404', async () => {
  const domain = setUp({ 'GET user/owner-setup': failure(404), 'PUT user/owner-setup': failure(404, 'No route') });
  const explained = { name: 'ApiHttpError', status: 404, message: OWNER_SETUP_TEMPORARILY_UNAVAILABLE };

  await expect(domain.ownerSetupStatus()).rejects.toMatchObject(explained);
  await expect(domain.completeOwnerSetup(owner)).rejects.toMatchObject({
    ...explained,
    responseJson: { message: 'No route' },
  });
  expect(domain.requests[1]?.body).toEqual({ firstName: 'Ana', lastName: 'Paz', pin: '123456', confirmPin: '123456' });
});

test.each([
  [{ required: 'true' }, 'Owner setup status is unavailable.'],
  [{ required: true }, 'The workspace owner must complete this setup.'],
  [{ required: true, canComplete: true }, 'Owner setup has not completed.'],
  [{ required: false }, 'Unable to resolve the current admin user.'],
])('admin setup with the status %j does not pass for done', async (status, message) => {
  const { setupAdminUser } = setUp({ 'GET user/owner-setup': status, 'PUT user/owner-setup': status });
  await expect(setupAdminUser(owner)).rejects.toThrow(message);
});

test.each([
  [true, []],
  [false, ['PUT user/3/setup-pin']],
])('an admin who has a PIN (%s) keeps it, and a refused name stops nothing', async (hasPin, pinWrites) => {
  const { setupAdminUser, sent } = setUp({
    'GET user/owner-setup': { required: false },
    'GET user/profile': { id: 3 },
    'PATCH user/firstName/Ana': failure(400),
    'GET user/3': { hasPin },
  });
  await setupAdminUser({ ...owner, pin: '1234' });
  expect(sent().slice(2)).toEqual(['PATCH user/firstName/Ana', 'PATCH user/lastName/Paz', 'GET user/3', ...pinWrites]);
});
