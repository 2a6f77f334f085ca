import { signInForTest } from '@brivel/core/testing';
import { offlineStorage, setActiveCashierSession } from '@brivel/core';
import { device } from '@brivel/device';
import { resetCoreState } from '@brivel/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { ApiHttpError } from '../client';
import { wasExplained, wasRefused, wasRefusedWithCode } from './refused';
import { createRequestKeeper, type RequestKind } from './request-keeper';

interface Refund {
  readonly paymentId: number;
  readonly cents: number;
}

const REFUND: Refund = { paymentId: 7, cents: 500 };
const failure = (status: number, message = 'No') =>
  new ApiHttpError({ method: 'POST', path: 'refund', status, message });
const lost = new TypeError('Network request failed');

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

/** A payment of which parts are refunded, once for each key, and a device that asks for them. */
function payment(keptIn: RequestKind<Refund, number>['keptIn'] = 'storage') {
  const seenKeys = new Set<string>();
  const service = { refunded: 0, isReadable: true };
  const kind: RequestKind<Refund, number> = {
    name: 'refund',
    thing: 'the refund',
    keptIn,
    look: async () => {
      if (!service.isReadable) throw lost;
      return service.refunded;
    },
    isDone: ({ cents }, before, now) => now >= before + cents,
  };
  function carryOut(key: string): void {
    if (!seenKeys.has(key)) service.refunded += REFUND.cents;
    seenKeys.add(key);
  }
  const start = () => createRequestKeeper(kind);
  let keeper = start();
  return {
    service,
    carryOut,
    restart: () => (keeper = start()),
    settle: () => keeper.settle(() => service.refunded),
    giveUp: () => keeper.giveUp(REFUND),
    press: (post: (key: string) => Promise<unknown>, shown = service.refunded) =>
      keeper.send(REFUND, shown, post).then(
        (confirmed) => ('reply' in confirmed ? 'answered' : 'seen'),
        (error: Error) => error.message,
      ),
  };
}

test.each([
  [failure(400), true],
  [failure(401), true],
  [failure(408), false],
  [failure(425), false],
  [failure(429), false],
  [failure(409, 'Duplicate request is in progress'), false],
  [failure(422, 'DUPLICATE_IDEMPOTENCY_KEY'), false],
  [failure(409, 'The request has already been processed.'), false],
  [failure(500), false],
  [failure(501), false],
  [failure(504), false],
  [lost, false],
])('whether %s is a refusal: %s', (error, refused) => expect(wasRefused(error)).toBe(refused));

test.each([
  [500, 'This PIN is already in use.', true],
  [500, '500 Server Error', false],
  [500, '', false],
  [500, 'Internal Server Error', false],
  [500, 'Read timed out', false],
  [500, 'Duplicate request is in progress', false],
  [500, 'The request has already been processed.', false],
  [502, 'This PIN is already in use.', false],
  [503, 'This PIN is already in use.', false],
  [504, 'This PIN is already in use.', false],
])('whether a %d with "%s" gives the reason: %s', (status, message, isReason) => {
  const fields = { method: 'POST', path: 'refund', status, statusText: 'Server Error', message };
  expect(wasExplained(new ApiHttpError(fields))).toBe(isReason);
});

test.each([
  [{ code: 'LIMIT' }, true],
  [{ data: { code: 'LIMIT' } }, true],
  [{ code: 'LIMIT', data: {} }, true],
  [{ data: { message: 'Down' } }, false],
])('whether a server’s error is final with %o: %s', (responseJson, isFinal) => {
  const fields = { method: 'POST', path: 'dispense', status: 502, responseJson };
  expect(wasRefusedWithCode(new ApiHttpError(fields))).toBe(isFinal);
});

test('a change whose answer is lost is made once, and a second one that is meant is made too', async () => {
  const { service, carryOut, press, settle } = payment();
  const loseAnswer = async (key: string) => {
    carryOut(key);
    throw lost;
  };
  expect(await press(loseAnswer)).toBe('seen');
  expect(await press(async (key) => carryOut(key))).toBe('answered');
  expect(service.refunded).toBe(1000);

  service.isReadable = false;
  expect(await press(loseAnswer)).toContain('It is not known yet whether the refund was recorded.');
  // The screen still shows how it was.
  expect(await press(loseAnswer, 1000)).toContain('not known yet');
  service.isReadable = true;
  expect(await press(loseAnswer, 1000)).toBe('seen');
  expect(service.refunded).toBe(1500);

  service.isReadable = false;
  await press(loseAnswer);
  expect(await settle()).toEqual([]);
  expect(await press(async (key) => carryOut(key))).toBe('answered');
  expect(service.refunded).toBe(2500);
});

test.each([false, true])('a request that arrives late counts once (with a restart between: %s)', async (restarts) => {
  const { service, carryOut, press, restart, settle } = payment();
  let late = '';
  const delay = async (key: string) => {
    late = key;
    throw failure(504);
  };
  expect(await press(delay)).toContain('does not show it yet. Try again; it will not be recorded twice.');
  if (restarts) restart();
  expect(await settle()).toEqual([{ asked: REFUND }]);
  // An expired session refuses the second press, and says nothing about the first.
  expect(await press(() => Promise.reject(failure(401)))).toBe('No');
  expect(await press(async (key) => carryOut(key))).toBe('answered');
  carryOut(late);
  expect(service.refunded).toBe(500);
  expect(await settle()).toEqual([]);
});

test('a refusal ends the request, and its repetition is a new one', async () => {
  const { press } = payment();
  const keys: string[] = [];
  const refuse = async (key: string) => {
    keys.push(key);
    throw failure(400);
  };
  await press(refuse);
  await press(refuse);
  expect(new Set(keys).size).toBe(2);
});

test('a reason is told, and holds until the request is given up or its next answer is lost', async () => {
  const { service, carryOut, press, restart, settle, giveUp } = payment();
  const keys: string[] = [];
  const answer = (error: Error) => (key: string) => {
    keys.push(key);
    return Promise.reject(error);
  };
  const closed = failure(500, 'Refund window has closed.');
  expect(await press(answer(closed))).toBe(closed.message);
  restart();
  expect(await settle()).toEqual([{ asked: REFUND, reason: closed.message }]);

  expect(await press(answer(lost))).toContain('does not show it yet');
  await giveUp();
  expect(await settle()).toEqual([{ asked: REFUND }]);

  expect(await press(answer(closed))).toBe(closed.message);
  await giveUp();
  expect([await settle(), new Set(keys).size]).toEqual([[], 1]);

  service.isReadable = false;
  expect(await press(answer(closed))).toContain('not known yet');
  service.isReadable = true;
  // It broke off halfway.
  carryOut(keys.at(-1) ?? '');
  expect([await settle(), service.refunded]).toEqual([[], 500]);
});

test('what is asked for instead of a request that failed with a reason is sent as it was typed', async () => {
  const staff: string[] = [];
  const keeper = createRequestKeeper<string, readonly string[]>({
    name: 'employee',
    thing: 'the employee',
    keptIn: 'memory',
    look: async () => [...staff],
    isDone: (asked, _, now) => now.includes(asked),
    isSame: () => true,
  });
  const taken = failure(500, 'This PIN is already in use.');
  const refuse = () => Promise.reject(taken);
  await expect(keeper.send('Ana 1234', [], refuse)).rejects.toBe(taken);
  const add = async (_key: string, name: string) => void staff.push(name);
  await keeper.send('Ana 5678', [], add);
  expect(staff).toEqual(['Ana 5678']);

  await expect(keeper.send('Bo 1234', staff, refuse)).rejects.toBe(taken);
  // It was carried out after all.
  staff.push('Bo 1234');
  expect(await keeper.send('Bo 5678', ['Ana 5678'], add)).toMatchObject({ instead: 'Bo 1234' });
  expect(staff).toHaveLength(2);
});

test.each([
  ['carried out', null, ['Ana'], 'Ana'],
  ['refused', failure(400), ['Ana', 'Anna'], undefined],
  ['refused with a reason', failure(500, 'This PIN is already in use.'), ['Ana', 'Anna'], undefined],
])('what is asked for in other words waits until the earlier request was %s', async (_, answer, posted, instead) => {
  const keeper = createRequestKeeper<string, null>({
    name: 'guest',
    thing: 'the guest',
    keptIn: 'memory',
    look: async () => null,
    isDone: () => false,
    isSame: () => true,
  });
  await expect(keeper.send('Ana', null, () => Promise.reject(lost))).rejects.toThrow('does not show it yet');
  const sent: string[] = [];
  const { instead: done } = await keeper.send('Anna', null, async (_key, name) => {
    sent.push(name);
    if (name === 'Ana' && answer) throw answer;
  });
  expect([sent, done]).toEqual([posted, instead]);
});

test('one refund of a payment does not pass for another that is in doubt', async () => {
  let refunded = 0;
  const keeper = createRequestKeeper<number, number>({
    name: 'refund',
    thing: 'the refund',
    keptIn: 'memory',
    look: async () => refunded,
    isDone: (cents, before, now) => now >= before + cents,
    beforeWith: (before, _, done) => before + done,
  });
  await expect(keeper.send(300, 0, () => Promise.reject(lost))).rejects.toThrow('does not show it yet');
  await keeper.send(400, 0, async () => (refunded += 400));
  expect(await keeper.settle(() => refunded)).toEqual([{ asked: 300 }]);
  refunded += 300;
  expect(await keeper.isCarriedOut(300, 400)).toBe(true);
  expect(await keeper.isCarriedOut(300, 400)).toBe(false);
});

test.each([
  ['storage', 'answered', 500],
  ['storage, or not sent', expect.stringContaining("can't store the refund now"), 0],
] as const)('with a full disk, what is kept in "%s"', async (keptIn, outcome, refunded) => {
  vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('disk full'));
  const { service, carryOut, press, settle } = payment(keptIn);
  expect(await press(async (key) => carryOut(key))).toEqual(outcome);
  expect(service.refunded).toBe(refunded);
  expect(await settle()).toEqual([]);
});

test('what must not be stored never is', async () => {
  const { press } = payment('memory');
  await press(() => Promise.reject(failure(500)));
  expect(await offlineStorage.getAllKeys()).toEqual([]);
});

test('a request of the cashier before is not sent for the next, nor explained to them', async () => {
  const { service, carryOut, press } = payment();
  const pressed = press(async (key) => carryOut(key));
  setActiveCashierSession({ cashierId: 5 });
  expect(await pressed).toBe('The signed-in offline workspace changed.');
  expect(service.refunded).toBe(0);
});
