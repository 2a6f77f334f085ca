/*
 * Tests the payment gate and its PIN prompt through an opened register, with a scripted service, a
 * fake clock and a spied offline module. `open` gives each test its policy reply and a cart of 1.5
 * x 4.25. Where a PIN is due, the gate's promise is kept and awaited only after the prompt was
 * answered, because awaiting it first would hang. Cashier, lock and connection are shared module
 * state that the tests change directly, as other parts of the app would.
 */
import { sessionRepository } from '@brivel/api';
import { failure, heldReply, inTurn, settle, type Script } from '@brivel/api/testing';
import {
  connectivityStore,
  getNativeRegisterAccess,
  lockNativeRegister,
  touchNativeRegisterActivity,
} from '@brivel/core';
import * as offline from '@brivel/offline';
import { cartLine } from '@brivel/payments/testing';
import type { RestaurantPosTicket } from '@brivel/records';
import { beforeEach, expect, test, vi } from 'vitest';
import { openRegister, unlockRegister } from '../testing';
import { createPosSaleSecurity } from './sale-security';

// With `spy` the module keeps its real functions, and a test can still replace single results.
vi.mock('@brivel/offline', { spy: true });

const NOW = Date.parse('2026-03-02T19:00:00Z');
const AUTHORIZE = 'POST pos/sale-authorization/pin';
const VERIFY = 'POST user/12/verify-pin';
/**
 * Lasts 60 s from the start of the fake clock, of which the last 2 s don't count.
 */
const GRANT = { id: 5, authorizationToken: 'proof', saleFingerprint: 'print', expiresAt: NOW + 60_000 };
const PER_SALE = { security: { perSalePin: true } };

/**
 * `script` and `fields` are spread last, so a test can override the default grant and cart.
 */
async function open(policy: Script[string], script: Script = {}, fields: Partial<RestaurantPosTicket> = {}) {
  const ticket = { cart: [cartLine({ productId: 7, quantity: 1.5, unitPrice: 4.25 })], ...fields };
  const opened = await openRegister({ script: { 'GET pos/policy': policy, [AUTHORIZE]: GRANT, ...script }, ticket });
  return { ...opened, ...opened.core.services, prompt: opened.register.salePinPrompt };
}

beforeEach(() => {
  // Drops the offline results that an earlier test put in place.
  vi.resetAllMocks();
  vi.useFakeTimers({ now: NOW });
});

test('a PIN authorises its own cashier to sell one exact cart, until shortly before it expires', async () => {
  const { ensureSaleAuthorization, prompt, service, core } = await open(PER_SALE, {
    [AUTHORIZE]: inTurn(failure(403, 'Wrong PIN'), GRANT),
  });
  // Online the gate reaches `ask` without waiting for anything, so the prompt is open as soon as
  // this call returns.
  const asked = ensureSaleAuthorization();
  // One prompt is open already, so the second request is turned down at once instead of queueing.
  expect(await ensureSaleAuthorization()).toBe(false);
  await prompt.submit('1111');
  expect(prompt.getState()).toEqual({ mode: 'sale', busy: false, error: 'Wrong PIN' });
  await prompt.submit('1234');
  expect(await asked).toBe(true);
  // `findLast` picks the request that was granted. Its 1.5 goes out as 1500 thousandths and 4.25
  // as 425 cents.
  expect(service.requests.findLast(({ path }) => path.endsWith('/pin'))?.body).toMatchObject({
    userId: 12,
    storeId: 3,
    lines: [{ productId: 7, quantityMilli: 1500, unitPriceCents: 425 }],
  });

  // At 57 999 ms the grant has 2001 ms left and holds. At 58 000 it has exactly the margin of 2000
  // and no longer does.
  vi.setSystemTime(NOW + 57_999);
  expect(await ensureSaleAuthorization()).toBe(true);
  vi.setSystemTime(NOW + 58_000);
  const expired = ensureSaleAuthorization();
  prompt.cancel();
  expect(await expired).toBe(false);

  // Back at the start the time is valid again, so only the other cashier can make the prompt
  // appear. The unlock is needed because the gate refuses a locked register before it looks at a
  // grant.
  vi.setSystemTime(NOW);
  await sessionRepository.setActingCashier({ id: 20 });
  unlockRegister();
  void ensureSaleAuthorization();
  expect(prompt.getState().mode).toBe('sale');
  prompt.cancel();

  await sessionRepository.setActingCashier({ id: 12 });
  unlockRegister();
  // Cashier 12 is back, so the quantity, one thousandth more, is all that differs from what was
  // authorised.
  core.stampTicket({ cart: [cartLine({ productId: 7, quantity: 1.501, unitPrice: 4.25 })] });
  void ensureSaleAuthorization();
  expect(prompt.getState().mode).toBe('sale');
});

test('a PIN is asked for once also on a device whose clock is an hour ahead', async () => {
  // By the device's own clock this grant would have expired 59 minutes ago. The `Date` header is
  // what shows the service's time.
  const serviceTime = NOW - 3_600_000;
  const { ensureSaleAuthorization, prompt } = await open(PER_SALE, {
    [AUTHORIZE]: Response.json(
      { data: { ...GRANT, expiresAt: serviceTime + 60_000 } },
      { headers: { Date: new Date(serviceTime).toUTCString() } },
    ),
  });
  const asked = ensureSaleAuthorization();
  await prompt.submit('1234');
  expect(await asked).toBe(true);
  void ensureSaleAuthorization();
  await settle();
  expect(prompt.getState().mode).toBeNull();
});

// The last column is the error left in the open prompt, or null where the lock closes it.
test.each([
  ['the register locks', async () => lockNativeRegister(), null],
  [
    'another cashier takes over',
    async () => sessionRepository.setActingCashier({ id: 20 }),
    'The signed-in employee or register changed. Enter your PIN again.',
  ],
])('a grant is dropped when %s meanwhile, and a second press sends nothing', async (_, meanwhile, stillAsks) => {
  // The held reply keeps the request under way while the register changes.
  const held = heldReply();
  const { ensureSaleAuthorization, prompt, ticket, service } = await open(PER_SALE, { [AUTHORIZE]: held.reply });
  void ensureSaleAuthorization();
  void prompt.submit('1234');
  void prompt.submit('1234');
  await settle();
  // Without effect, as a check is running. Otherwise the second case would find no prompt left.
  prompt.cancel();
  await meanwhile();
  await held.release(GRANT);
  expect(service.sent().filter((sent) => sent === AUTHORIZE)).toHaveLength(1);
  expect(ticket().saleAuthorizationToken).toBeUndefined();
  expect(prompt.getState()).toMatchObject(stillAsks ? { mode: 'sale', error: stillAsks } : { mode: null, busy: false });
});

test('switched off, it lets every sale pass and asks for no PIN afterwards', async () => {
  const { core } = await open({ security: { perSalePin: true, postSaleReauth: true } });
  // A second gate over the same core, whose policy demands both PINs. Switched off, it holds the
  // default policy, which demands neither.
  const security = createPosSaleSecurity(core, { enabled: false, isTokenConfigured: () => true });
  // Even a locked register doesn't stop a gate that is switched off.
  lockNativeRegister();
  expect(await security.ensureSaleAuthorization()).toBe(true);
  security.schedulePostSaleReauth();
  // Twice the default delay of 30 s, so a scheduled prompt would have shown.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(security.prompt.getState().mode).toBeNull();
});

test('no payment passes a register that was unlocked for someone else', async () => {
  const { ensureSaleAuthorization, state } = await open({});
  expect(await ensureSaleAuthorization()).toBe(true);
  // No unlock follows, so the register is still open for cashier 12 only.
  await sessionRepository.setActingCashier({ id: 20 });
  expect(await ensureSaleAuthorization()).toBe(false);
  expect(state().error).toBe('Enter your employee PIN and open POS before taking payment.');
  // The gate locks the register itself when it refuses.
  expect(getNativeRegisterAccess().locked).toBe(true);
});

// A refusal and a missing reply must end alike, with no policy held.
test.each([failure(403, 'No'), undefined])(
  'without a policy nothing is paid until a refresh gets it',
  async (reply) => {
    const { ensureSaleAuthorization, refresh, state, service } = await open(reply);
    expect(state().error).toContain('POS security policy could not be loaded: ');
    expect(await ensureSaleAuthorization()).toBe(false);
    // The refused try has already started another read. It has to fail before the reply is
    // changed, or it could fetch the policy in place of the refresh.
    await settle();
    service.script['GET pos/policy'] = {};
    await refresh();
    await settle();
    expect(await ensureSaleAuthorization()).toBe(true);
  },
);

const readAgain: [string, (opened: Awaited<ReturnType<typeof open>>) => unknown][] = [
  ['a refresh', ({ actions }) => actions.onRefresh()],
  [
    "the next cashier's PIN",
    () => {
      // The unlock triggers the read, not the lock.
      lockNativeRegister();
      unlockRegister();
    },
  ],
];

test.each(readAgain)('%s brings a policy that was changed at noon', async (_, act) => {
  // The discount carries no grant, which matters only once the policy guards discounts.
  const opened = await open({}, {}, { cartDiscount: { label: 'Half', mode: 'percent', value: 50 } });
  // Held back so that the old policy can be seen at work before the new one arrives.
  const noon = heldReply();
  opened.service.script['GET pos/policy'] = noon.reply;
  await act(opened);
  await settle();
  // Nobody waits for the answer.
  expect(await opened.ensureSaleAuthorization()).toBe(true);
  await noon.release({ features: { discountAuthorization: true } });
  expect(await opened.ensureSaleAuthorization()).toBe(false);
});

test.each(readAgain)('where %s brings none, the policy that is known counts', async (_, act) => {
  const opened = await open({ features: { discountAuthorization: true } });
  opened.service.script['GET pos/policy'] = failure(403, 'No');
  await act(opened);
  await settle();
  // With a policy in hand a failed read changes nothing and reports nothing.
  expect(opened.state().error).toBeNull();
  expect(opened.core.security.getPolicy()?.features.discountAuthorization).toBe(true);
  // The guard is on, but this ticket has no discount to refuse.
  expect(await opened.ensureSaleAuthorization()).toBe(true);
});

test('a touch reads no policy', async () => {
  const { service } = await open({});
  // Opening the register reads the policy itself, so only later requests are compared.
  const before = service.sent().length;
  await vi.advanceTimersByTimeAsync(2000);
  touchNativeRegisterActivity();
  await settle();
  expect(service.sent().slice(before)).not.toContainEqual(expect.stringContaining('pos/policy'));
});

test('whoever opens the register while its policy loads can be paid at once', async () => {
  const slow = heldReply();
  const { ensureSaleAuthorization, state, service } = await open(slow.reply);
  // The first read is still unanswered here, and its answer will belong to the previous cashier.
  await sessionRepository.setActingCashier({ id: 20 });
  unlockRegister();
  service.script['GET pos/policy'] = {};
  await slow.release({});
  await settle();
  expect(state().error).toBeNull();
  expect(await ensureSaleAuthorization()).toBe(true);
});

test('a policy that fails during a payment leaves the register covered, and the next try at paying asks again', async () => {
  const { ensureSaleAuthorization, core, state, service } = await open({});
  // Covers the register as a payment under way does.
  const endPayment = core.showLoading();
  service.script['GET pos/policy'] = failure(403, 'No');
  // Coming back online drops the policy that was held, so the failing read has nothing to fall
  // back on.
  for (const isConnected of [false, true]) {
    connectivityStore.setNetworkConnected(isConnected);
    await settle();
  }
  // The status stays "loading": the error is added without uncovering the payment.
  expect(state()).toMatchObject({ status: 'loading', error: expect.stringContaining('could not be loaded') });

  endPayment();
  service.script['GET pos/policy'] = {};
  // Still refused, but this try starts the read that lets the next one pass.
  expect(await ensureSaleAuthorization()).toBe(false);
  await settle();
  expect(await ensureSaleAuthorization()).toBe(true);
});

// The cart's subtotal is 1.5 x 4.25 = 6.375, which is 6.38.
test.each<[string, Partial<RestaurantPosTicket>, boolean]>([
  ['authorised for this subtotal', {}, true],
  ['for another subtotal', { discountSubtotalCents: 637 }, false],
  ['about to expire', { discountAuthorizationExpiresAt: NOW + 2000 }, false],
  ['without a proof', { discountAuthorizationToken: null }, false],
  ['of nothing', { discountAuthorizationToken: null, cartDiscount: { label: '', mode: 'fixed', value: 0 } }, true],
])('a discount %s', async (_, fields, passes) => {
  // The grant below has 2001 ms left, one more than the margin, so the row with 2000 only just
  // fails.
  const { ensureSaleAuthorization } = await open(
    { features: { discountAuthorization: true } },
    {},
    {
      cartDiscount: { label: 'Half', mode: 'percent', value: 50 },
      discountAuthorizationId: 1,
      discountAuthorizationToken: 'proof',
      discountSubtotalCents: 638,
      discountAuthorizationExpiresAt: NOW + 2001,
      ...fields,
    },
  );
  expect(await ensureSaleAuthorization()).toBe(passes);
});

test("offline the prepared operator's policy and PIN decide", async () => {
  const { ensureSaleAuthorization, prompt, state } = await open({});
  // Nobody has been prepared yet, so the gate refuses before it looks at a policy.
  connectivityStore.setNetworkConnected(false);
  expect(await ensureSaleAuthorization()).toBe(false);
  expect(state().error).toContain('Offline operator authorization is missing');

  connectivityStore.setNetworkConnected(true);
  await settle();
  const operator: unknown = { cashierId: 12, policy: PER_SALE };
  vi.mocked<() => Promise<unknown>>(offline.preparedOfflineOperator).mockResolvedValue(operator);
  vi.mocked<(pin: string) => Promise<unknown>>(offline.authenticateOfflineOperator)
    .mockResolvedValueOnce({ cashierId: 20 })
    .mockResolvedValue(operator);
  // The operator's policy is taken when the connection drops, so the mocks must be in place by
  // now.
  connectivityStore.setNetworkConnected(false);
  await settle();
  const asked = ensureSaleAuthorization();
  // Offline the gate first waits for the prepared operator, so the prompt isn't open until this
  // settles.
  await settle();
  await prompt.submit('202020');
  expect(prompt.getState().error).toBe('This offline PIN belongs to another employee.');
  await prompt.submit('121212');
  expect(await asked).toBe(true);
});

test('the prompt after a sale comes 30 s after the last one, and only a right PIN or a break ends it', async () => {
  // A delay of 0 falls back to 30 s.
  const { schedulePostSaleReauth, prompt, state } = await open(
    { security: { postSaleReauth: true, postSaleReauthDelaySeconds: 0 } },
    { [VERIFY]: inTurn({ hasPin: false }, {}, { hasPin: true, valid: true }) },
  );
  schedulePostSaleReauth();
  await vi.advanceTimersByTimeAsync(20_000);
  // Replaces the first timer: the prompt is now due at 50 s instead of 30, and 49.999 s must still
  // show none.
  schedulePostSaleReauth();
  await vi.advanceTimersByTimeAsync(29_999);
  expect(prompt.getState().mode).toBeNull();
  await vi.advanceTimersByTimeAsync(1);
  // Has no effect on a prompt after a sale, as the loop below finds it still open.
  prompt.cancel();
  // The replies are `hasPin: false` and then an empty object, which counts as a wrong PIN.
  for (const error of ['The acting cashier does not have a PIN configured.', 'PIN is incorrect.']) {
    await prompt.submit('1234');
    expect(prompt.getState()).toMatchObject({ mode: 'reauth', error });
  }
  await prompt.submit('1234');
  await settle();
  expect(state().message).toBe('Cashier re-authenticated. Register unlocked.');

  unlockRegister();
  schedulePostSaleReauth();
  await vi.advanceTimersByTimeAsync(30_000);
  prompt.goOnBreak();
  expect(getNativeRegisterAccess()).toMatchObject({ locked: true, intent: 'break' });
  expect(prompt.getState().mode).toBeNull();
});

test('a register that closes refuses the waiting payment', async () => {
  const { ensureSaleAuthorization, close } = await open(PER_SALE);
  const asked = ensureSaleAuthorization();
  // Closing abandons the prompt. Without that the payment would wait forever.
  close();
  expect(await asked).toBe(false);
});
