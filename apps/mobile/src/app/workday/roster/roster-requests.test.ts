import { failure, inTurn, scriptAppService, type Script } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createStaff } from './roster-requests';

const STAFF = 'GET user/cashier?storeId=3';
const CREATE = 'POST user/create/cashier';

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

/** Answers the failure's message, or the PIN of whoever was created. */
async function createNia(pin: string): Promise<string | undefined> {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const payload = { firstName: 'Nia', pin, userRole: 'Cashier' };
  const creation = createStaff({ storeId: 3, businessType: 'restaurant', payload }, { users: [], isShown: true }).then(
    (created) => created.payload.pin,
    (error: Error) => error.message,
  );
  // A server's error is sent again for a while.
  await vi.advanceTimersByTimeAsync(10_000);
  return creation;
}

function serve(script: Script) {
  const service = scriptAppService({ [STAFF]: [], ...script });
  const creations = () => service.requests.filter(({ path }) => path === 'user/create/cashier');
  return { ...service, creations };
}

const joinsNext = () => inTurn([], [{ id: 30, firstName: 'Nia', userRole: 'CASHIER' }]);

test('a creation without an answer is repeated to the letter, password included', async () => {
  const { script, creations } = serve({ [CREATE]: inTurn(failure(408), null) });
  expect(await createNia('112233')).toContain('it will not be recorded twice');
  script[STAFF] = joinsNext();
  expect(await createNia('112233')).toBe('112233');
  const [first, second] = creations().map(({ headers, body }) => [headers['x-idempotency-key'], body]);
  expect(second).toEqual(first);
});

test('a PIN that is refused in words, though as a server’s error, gives way to the next one', async () => {
  const { script, creations } = serve({ [CREATE]: failure(500, 'This PIN is already in use.') });
  expect(await createNia('112233')).toBe('This PIN is already in use.');
  const refused = creations().length;
  Object.assign(script, { [CREATE]: null, [STAFF]: joinsNext() });
  expect(await createNia('445566')).toBe('445566');
  expect(creations().slice(refused)).toMatchObject([{ body: { pin: '445566' } }]);
});
