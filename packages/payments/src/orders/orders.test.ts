/*
 * Plays orders through a scripted service and checks the requests that go out, their order, keys
 * and bodies, and what the caller gets back. A script maps a method and path to a reply, a
 * function or replies in turn, and can be changed between two calls of a test. Notes of what was
 * sent stay on the test device from one call to the next, so many tests begin with a call that
 * leaves such a note and then change what the service answers. The groups go from making an order,
 * through changing one that the ticket has, to cannabis orders whose dispense may exist already.
 * Where waits matter the clock is faked, and a call is started first and awaited after the clock
 * has moved.
 */
import { CANNABIS_CHECKOUT_PENDING_MESSAGE } from '@brivel/api';
import { failure, inTurn, type Script, scriptAppService } from '@brivel/api/testing';
import { orderGuestPayload } from '@brivel/cannabis';
import { setActiveCashierSession, ticketNotes } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { createSentLines } from '@brivel/offline';
import { normalizeMobileSavedOrder } from '@brivel/sale-rules';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import {
  confirmedCannabisProvider,
  createOrRecoverOrder,
  putCouponOn,
  readAsShown,
  resolvePaymentOrderId,
  rldCheckoutLockedOrderId,
  savedMobileCheckoutOrderId,
  saveUnlessTouched,
  updateRecoveredUnpaidOrder,
  withSavedMobileCheckout,
} from '.';
import { underSavedQuote } from './recovered-order';
import { getStripeOfflineReconcileService } from '../reconcile';
import { cardMoves } from '../reconcile/card-record';
import { takenPayment } from '../taking-cards';
import { cartLine, storeSnapshot, ticketWith } from '../testing';
import { buildCashierCheckoutPayload } from '../ticket';

/**
 * These texts serve twice, as keys of a script and as entries of sent(), so both must match the
 * request to the letter. The lookup holds the ticket's key pos:test in its encoded form.
 */
const ORDER = 'GET order/admin/44';
const LOOKUP = 'GET kds/orders/sync?storeId=3&clientOrderKey=pos%3Atest';
const CHECKOUT = 'POST order/cashier/checkout';
const SAVE = 'POST order/kiosk/save';
/**
 * The least that a lookup says of an order that exists. Tests spread it and add paid, deleted or
 * another kitchen state.
 */
const FOUND = { found: true, orderId: 44, kdsTicketState: 'PROVISIONAL' };
const UNKNOWN = 'Order outcome is unknown. Check Orders for this ticket before retrying.';

/**
 * Built anew at each call, so a test can change its copy freely. The default ticket is one Taco
 * with a total of $10.80, on which the amounts further down rest.
 */
const payload = () => buildCashierCheckoutPayload(storeSnapshot(), ticketWith());
/**
 * Turns a rejection into a value, so a test can go on after a failed attempt. It also handles the
 * rejection at once, which keeps a call that fails while the fake clock is moved from counting as
 * unhandled.
 */
const caught = (work: Promise<unknown>) => work.catch((error: unknown) => error);
/**
 * A pair: the order that the failure names as saved, then the order that it locks. Null in second
 * place means that the ticket stays open to change.
 */
const tagsOf = (error: unknown) => [savedMobileCheckoutOrderId(error), rldCheckoutLockedOrderId(error)];

// The session is set up again for each test because some of them sign in elsewhere or switch to
// cashier 99, which counts as a change only against cashier 2 here.
beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  setActiveCashierSession({ cashierId: 2 });
});
// Done here and not at the end of a test, so that a failed assertion can't leave the next test on
// a clock that stands still.
afterEach(() => void vi.useRealTimers());

test('an order whose approved card is still to be recorded keeps its total', async () => {
  // The card below covers 980 cents, which is the service's total of 10.80 - 1 = 9.80. Writing the
  // ticket would raise the order to 10.80, more than the card paid.
  const ticket = { ...payload(), id: 44 };
  const service = scriptAppService({ [ORDER]: { id: 44, totalAmount: ticket.totalAmount - 1 } });
  const queue = getStripeOfflineReconcileService();
  // Runs also when an assertion fails, so the card can't hold back order 44 in another test.
  onTestFinished(queue.clear);
  const card = takenPayment({ mode: 'card_present', orderId: 44, storeId: 3, totalCents: 980 }, 'pi_1');
  await queue.createPendingPaymentWriter()(card, true);
  await expect(createOrRecoverOrder(ticket, 44, true)).rejects.toThrow('A card was already approved for order #44');
  await expect(saveUnlessTouched(ticket, async () => true)).rejects.toThrow(
    'A card was already approved for order #44',
  );
  // One read for each of the two attempts and no save: the card is checked after the order is read
  // and before anything is written.
  expect(service.sent()).toEqual([ORDER, ORDER]);

  service.script[ORDER] = { id: 44, totalAmount: ticket.totalAmount };
  await createOrRecoverOrder(ticket, 44, true);
  // A blocked attempt ends with the read of the order, as above, so a save in last place shows
  // that this one went through.
  expect(service.sent().at(-1)).toBe(SAVE);

  // The order may be what keeps the service from taking it.
  queue.getForwarded().forEach((kept) => cardMoves.refuse(kept, 'It does not cover the order.'));
  // The totals differ again, by a dollar the other way, but the refused card no longer holds the
  // order to its amount.
  service.script[ORDER] = { id: 44, totalAmount: ticket.totalAmount + 1 };
  await createOrRecoverOrder(ticket, 44, true);
  expect(service.sent().at(-1)).toBe(SAVE);
});

describe('creating', () => {
  test.each([
    [null, false, [LOOKUP, CHECKOUT], /^pos:test:checkout$/, 57],
    [null, true, [LOOKUP, SAVE], /^pos:test:save$/, 12],
    [44, false, [ORDER, SAVE], /^[0-9a-f-]{36}$/, 44],
  ])('existing order %s, save route %s', async (existingId, useSaveRoute, sent, key, orderId) => {
    // The checkout names its order as orderId, here in text, and the save as id. Both must come
    // out as a number, '57' as 57.
    const service = scriptAppService({ [CHECKOUT]: { orderId: '57' }, [SAVE]: { id: 12 }, [ORDER]: { id: 44 } });
    expect(await createOrRecoverOrder(payload(), existingId, useSaveRoute)).toMatchObject({ orderId, recovered: null });
    expect(service.sent()).toEqual(sent);
    // A creation's key is made of the ticket's key and the route, so that a repeat can be
    // recognised. A save of order 44 gets a key of 36 characters instead, since two changes to one
    // order are not the same request.
    expect(service.requests.at(-1)?.headers['x-idempotency-key']).toMatch(key);
  });

  test.each([
    ['an unpaid order is saved again', FOUND, [LOOKUP, ORDER, SAVE], 44],
    ['a paid one is left alone', { ...FOUND, paid: true }, [LOOKUP], 44],
    ['a deleted one is no order', { ...FOUND, deleted: true }, [LOOKUP, CHECKOUT], 57],
    ['a failed lookup holds nothing up', failure(400), [LOOKUP, CHECKOUT], 57],
  ])('under the same key, %s', async (_, lookup, sent, orderId) => {
    const service = scriptAppService({ [LOOKUP]: lookup, [CHECKOUT]: { id: 57 }, [ORDER]: { id: 44 } });
    // The paid order comes straight from the lookup, with no read of its own. A deleted one and a
    // failed lookup both lead to a creation, hence 57.
    expect((await createOrRecoverOrder(payload(), null, false)).orderId).toBe(orderId);
    expect(service.sent()).toEqual(sent);
  });

  // Three ways to make an order for a ticket that has none. The kitchen's send goes to the save
  // route without a lookup, while a charge and a save look up the key first and then use the
  // checkout and the save route.
  const kitchenSend = (ticket = payload()) => saveUnlessTouched(ticket, async () => false);
  const charge = (ticket = payload()) => createOrRecoverOrder(ticket, null, false);
  const save = (ticket = payload()) => createOrRecoverOrder(ticket, null, true);

  test.each([
    ["the kitchen's", kitchenSend, SAVE, charge],
    ["a payment's", charge, CHECKOUT, save],
  ])('while %s has no answer, that very request is repeated, and the order then gets the new lines', async (...row) => {
    vi.useFakeTimers();
    const [, createFirst, route, createNext] = row;
    const service = scriptAppService({
      [LOOKUP]: failure(400),
      // An expired session says nothing of the earlier request.
      [route]: inTurn(failure(408), failure(401), { id: 44 }),
      [ORDER]: { id: 44 },
    });
    const first = caught(createFirst({ ...payload(), managerOverrideToken: 'secret' }));
    // Outlasts the pauses between repeated lookups, 900 ms together, that can follow a lost
    // answer.
    await vi.advanceTimersByTimeAsync(1000);
    await first;
    // The request is noted on the device so that it can be repeated, but the manager's token must
    // not be stored with it.
    expect([...testDevice.stored.values()].join()).not.toContain('secret');
    // The ticket has grown since the first attempt, to twice 10.80, and has a message that the
    // first request lacks. This tells a repeat of the old request from a new one.
    const grown = { ...payload(), managerOverrideToken: 'secret', totalAmount: 21.6, orderMessage: 'Hot' };
    // This attempt meets the 401. Signing in again must not lose the note of the first request,
    // which is still without an answer.
    await caught(createNext(grown));
    await signInForTest();
    const before = service.requests.length;
    // From here nothing can be written, so the third attempt has to work from what was noted
    // before.
    const write = vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('The disk is full.'));
    onTestFinished(() => write.mockRestore());
    expect(await createNext(grown)).toMatchObject({ orderId: 44 });
    // The third attempt repeats the creation on its first route, not on the route of the call at
    // hand. Only when that yields order 44 is the order read and the grown ticket saved to it.
    expect(service.sent().slice(before)).toEqual([LOOKUP, route, ORDER, SAVE]);
    expect(service.requests.at(-1)?.body).toMatchObject({ id: 44, orderMessage: 'Hot' });
    // The last request is left out because it writes the new lines, and for the kitchen's row it
    // uses the same route as the creation. What remains are the attempts answered with 408, 401
    // and the order.
    const creations = service.requests.slice(0, -1).filter(({ method, path }) => `${method} ${path}` === route);
    const texts = creations.map(({ headers, body }) => JSON.stringify([headers['x-idempotency-key'], body]));
    // Three requests and one distinct text: key and body stayed the same. A changed body under the
    // old key could be answered with the old order, and a new key could make a second one.
    expect([texts.length, new Set(texts).size]).toEqual([3, 1]);
  });

  test.each([
    ['a charge, after the kitchen was refused', kitchenSend, charge, [SAVE, LOOKUP, CHECKOUT], 'pos:test:checkout'],
    ['a save, after a charge was refused', charge, save, [LOOKUP, CHECKOUT, LOOKUP, SAVE], 'pos:test:save'],
  ])('%s, goes by its own route and key', async (_, createFirst, createNext, sent, key) => {
    const service = scriptAppService({ [LOOKUP]: { found: false }, [SAVE]: { id: 57 }, [CHECKOUT]: { id: 57 } });
    // A 403 settles that nothing was made, where a 408 leaves it open. So no creation waits to be
    // repeated, and the next call is free to use its own route and key.
    service.script[createFirst === charge ? CHECKOUT : SAVE] = inTurn(failure(403), { id: 57 });
    await caught(createFirst());
    expect(await createNext()).toMatchObject({ orderId: 57 });
    expect(service.sent()).toEqual(sent);
    expect(service.requests.at(-1)?.headers['x-idempotency-key']).toBe(key);
  });

  test('an earlier creation that is refused at last gives way to the ticket as it is now', async () => {
    const service = scriptAppService({
      [LOOKUP]: { found: false },
      [SAVE]: inTurn(failure(408), failure(403), { id: 44 }),
      [CHECKOUT]: { id: 44 },
      [ORDER]: { id: 44 },
    });
    await caught(kitchenSend());
    expect(await charge()).toMatchObject({ orderId: 44 });
    // The first save is left open by the 408. The charge looks up the key, repeats that save and
    // gets the 403, which frees it to create by checkout; order 44 is then read and saved.
    expect(service.sent()).toEqual([SAVE, LOOKUP, SAVE, CHECKOUT, ORDER, SAVE]);
  });

  test('one that is refused while the disk is full is not repeated without end', async () => {
    const service = scriptAppService({
      [LOOKUP]: { found: false },
      [SAVE]: inTurn(failure(408), failure(403), failure(403), { id: 44 }),
    });
    await caught(kitchenSend());
    const write = vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('The disk is full.'));
    onTestFinished(() => write.mockRestore());
    await caught(charge());
    // With storage failing, the refusal can't be noted, and the old creation would be found
    // waiting again. The charge therefore ends after one repeat; the replies left in the script
    // would let a loop show up as further saves.
    expect(service.sent()).toEqual([SAVE, LOOKUP, SAVE]);
  });

  test('one that an earlier version noted without its order is repeated with the ticket', async () => {
    const service = scriptAppService({ [LOOKUP]: failure(400), [SAVE]: { id: 44 }, [ORDER]: { id: 44 } });
    const creation = { route: 'save', idempotencyKey: 'kitchen-1' };
    // The note has a route and a key but no body, so the ticket at hand has to supply one. The key
    // must still be the noted one, or the service couldn't match the request with the first.
    const note = { clientOrderKey: 'pos:test', sent: [{ lines: 'earlier', cents: 100 }], creation };
    await ticketNotes('brivel:sent-lines:v1').write([note]);
    expect(await charge()).toMatchObject({ orderId: 44 });
    expect(service.sent()).toEqual([LOOKUP, SAVE, ORDER, SAVE]);
    // The second request is the repeated creation, after the lookup. The save at the end is a
    // separate change to order 44.
    expect(service.requests[1]?.headers['x-idempotency-key']).toBe('kitchen-1');
  });

  test('a send at which the service breaks does not hold up the ticket without its culprit', async () => {
    vi.useFakeTimers();
    const service = scriptAppService({ [LOOKUP]: { found: false }, [SAVE]: failure(500), [CHECKOUT]: { id: 57 } });
    const sending = caught(kitchenSend());
    await vi.advanceTimersByTimeAsync(20_000);
    await sending;
    // After a 408 the old request would have to be settled first. A 500 may be caused by the
    // ticket's own content, so once the lookup finds no order the changed ticket is sent as it is.
    expect(await charge({ ...payload(), orderMessage: 'Hot' })).toMatchObject({ orderId: 57 });
    expect(service.requests.at(-1)?.body).toMatchObject({ orderMessage: 'Hot' });
  });

  test.each([
    ['nothing was made', { found: false }, 'Product Taco is out of stock.'],
    ['nobody can say', failure(400), UNKNOWN],
  ])('a failure that the service explains is read when %s', async (_, lookup, message) => {
    vi.useFakeTimers();
    // The service's explanation is passed on when the lookup confirms that no order exists. If the
    // lookup fails as well, an order may be there, and inviting a retry could make a second one.
    scriptAppService({ [LOOKUP]: lookup, [CHECKOUT]: failure(500, 'Product Taco is out of stock.') });
    const outcome = caught(charge());
    await vi.advanceTimersByTimeAsync(20_000);
    expect(await outcome).toMatchObject({ message });
  });

  test.each([
    [{ id: 0 }, CHECKOUT],
    [failure(408, 'Timed out'), CHECKOUT],
    [failure(409, 'This request has already been processed.'), CHECKOUT],
    [failure(409, 'This request has already been processed.'), SAVE],
  ])(
    'a doubtful creation is looked up and not sent again, and what is found gets the lines (%#)',
    async (reply, route) => {
      // The computed key has to stay below the plain save entry. When the route is the save itself
      // it replaces that entry, so the creation gets the doubtful reply and the later write of the
      // lines gets order 44.
      const service = scriptAppService({
        // An earlier try may have saved it, with other lines.
        [LOOKUP]: inTurn({ found: false }, { ...FOUND, kdsTicketState: 'COMMITTED' }),
        [SAVE]: { id: 44 },
        [route]: inTurn(reply, { id: 44 }),
        [ORDER]: { id: 44 },
      });
      expect((await createOrRecoverOrder(payload(), null, route === SAVE)).orderId).toBe(44);
      // One creation, then a lookup in place of a second try. An id of 0 counts as doubtful just
      // as a 408 or 409 does, since it names no order.
      expect(service.sent()).toEqual([LOOKUP, route, LOOKUP, ORDER, SAVE]);
    },
  );

  test('three lookups, 300 and 600 ms apart, end in an unknown outcome', async () => {
    vi.useFakeTimers();
    const times: number[] = [];
    const start = Date.now();
    // The function notes the time and returns nothing, so no lookup gives an answer. The
    // checkout's empty reply names no order, which sets off the repeated lookups.
    scriptAppService({ [LOOKUP]: () => void times.push(Date.now() - start), [CHECKOUT]: {} });
    const outcome = caught(createOrRecoverOrder(payload(), null, false));
    await vi.advanceTimersByTimeAsync(900);
    expect(await outcome).toMatchObject({ message: UNKNOWN });
    // The first 0 is the lookup before the creation. The three after it come at once, after 300 ms
    // and after another 600 ms, which makes 900.
    expect(times).toEqual([0, 0, 300, 900]);
  });

  test('a plain refusal is passed on without a lookup', async () => {
    // A 400 is a definite no, so no order can be waiting under the key and the service's own words
    // reach the cashier.
    const service = scriptAppService({ [CHECKOUT]: failure(400, 'Out of stock.') });
    await expect(createOrRecoverOrder(payload(), null, false)).rejects.toThrow('Out of stock.');
    expect(service.sent()).toEqual([LOOKUP, CHECKOUT]);
  });

  test.each([
    [LOOKUP, 'The signed-in session changed.', [LOOKUP]],
    [CHECKOUT, UNKNOWN, [LOOKUP, CHECKOUT]],
  ])('a change of cashier during %s ends the sale', async (request, message, sent) => {
    // The session changes while the request is under way. During the lookup nothing had been
    // created, so the message can say so plainly; during the checkout an order may have been made,
    // so its outcome is unknown. In neither case does another request follow under the new
    // cashier.
    const service = scriptAppService({ [request]: () => setActiveCashierSession({ cashierId: 99 }) });
    await expect(createOrRecoverOrder(payload(), null, false)).rejects.toThrow(message);
    expect(service.sent()).toEqual(sent);
  });
});

describe('an order that the ticket already has', () => {
  // Made while the tests are collected, before any setup has run, and shared by the whole group.
  // Tests must spread it and not change it.
  const SALE = payload();
  // The Taco's line under another product, so it differs from the Taco in what is sold but not in
  // price or quantity.
  const flan = SALE.orderDetailsModelList.map((taco) => ({ ...taco, productId: 9, productName: 'Flan' }));
  const withFlan = {
    ...SALE,
    id: 44,
    orderDetailsModelList: [...SALE.orderDetailsModelList, ...flan],
    totalAmount: 20.99,
  };
  // A payment of $5 without a paid flag is what makes an order paid in part.
  const PART = { orderPaymentModelList: [{ amount: 5, paymentType: 'cash' }] };
  // The last argument has no effect on the route here: a ticket with an order is read and then
  // saved, also when it is false.
  const pay = () => createOrRecoverOrder(SALE, 44, false);

  test('is left alone when it was paid or deleted at another station', async () => {
    // A paid order is handed back for the caller to deal with, while a deleted one is an error.
    // Both are settled by the read, so nothing is written.
    const service = scriptAppService({ [ORDER]: inTurn({ id: 44, paid: true }, { id: 44, deleted: true }) });
    expect((await pay()).recovered).toMatchObject({ orderId: 44, paid: true });
    await expect(pay()).rejects.toThrow('Order #44 was deleted or merged under Orders or at another station.');
    expect(service.sent()).toEqual([ORDER, ORDER]);
  });

  test.each([
    ['as it was', {}, 2],
    ['as it was sent', { ...SALE, id: 44 }, 2],
    ['paid', { paid: true }, 1],
    ['paid in part', { ...SALE, ...PART }, 1],
    ["another station's", withFlan, 1],
  ])('gets a save that had no answer again only while it is %s', async (_, meanwhile, saves) => {
    vi.useFakeTimers();
    // Payment and kitchen must follow the same rule, so both are run, each with a fresh script.
    for (const save of [pay, () => saveUnlessTouched({ ...SALE, id: 44 }, async () => true)]) {
      const service = scriptAppService({
        [ORDER]: inTurn({ id: 44 }, { id: 44, ...meanwhile }),
        [SAVE]: inTurn(new TypeError('Network request failed'), { id: 44 }),
      });
      const outcome = caught(save());
      await vi.advanceTimersByTimeAsync(1000);
      await outcome;
      expect(service.sent().filter((sent) => sent === SAVE)).toHaveLength(saves);
    }
  });

  test.each([
    ['the ticket is as it was', {}, true],
    ['a dish was added', withFlan, false],
    ['a tip was added, and as much taken off', { tips: 1, discount: 1 }, false],
  ])('is never written anew once a part of it is paid: %s', async (_, change, isSaved) => {
    const service = scriptAppService({ [ORDER]: { id: 44 } });
    // Leaves a note that these lines were sent from here, so the refusals below come from the part
    // payment and not from an order that looks unfamiliar.
    await pay();
    service.script[ORDER] = { ...SALE, id: 44, ...PART };
    // In the last row a tip of 1 and a discount of 1 cancel out, so the total is unchanged.
    // Comparing totals alone would let that ticket pass.
    const ticket = { ...SALE, ...change, id: 44 };
    for (const save of [
      () => createOrRecoverOrder(ticket, 44, true),
      () => saveUnlessTouched(ticket, async () => true),
    ]) {
      const refusal = await save().then(() => null, String);
      // isSaved means that the call succeeds, not that a save goes out. A ticket equal to the
      // order needs no writing, and the count below stays at the one save made before the part
      // payment.
      expect(refusal).toEqual(isSaved ? null : expect.stringContaining('paid in part, and stays as it is. Take the'));
    }
    expect(service.sent().filter((sent) => sent === SAVE)).toHaveLength(1);
    expect(testDevice.dialogs).toEqual([]);
  });

  test('is saved when the service says that it has had the save already', async () => {
    // The order's id is known here, so the 409 is enough to count the save as done. A creation
    // with the same reply needs a lookup to learn its id.
    scriptAppService({ [ORDER]: { id: 44 }, [SAVE]: failure(409, 'This request has already been processed.') });
    expect((await pay()).orderId).toBe(44);
  });

  test('is written without a question where an earlier version sent it, and the ticket has all that it holds', async () => {
    // There is no note of an earlier send, but the order's one Taco is also on the ticket, which
    // adds a Flan. Writing it takes nothing away, so there is nothing to ask.
    const service = scriptAppService({ [ORDER]: { ...SALE, id: 44 } });
    await createOrRecoverOrder(withFlan, 44, false);
    expect(service.sent()).toEqual([ORDER, SAVE]);
  });

  test('still counts as sent from here after many later sends that never arrived', async () => {
    const service = scriptAppService({ [ORDER]: { id: 44 } });
    await createOrRecoverOrder(withFlan, 44, false);
    Object.assign(service.script, { [ORDER]: withFlan, [SAVE]: failure(400) });
    // Twenty sends with totals from 21 to 40, each refused. Their notes must not push out the note
    // of the save that did arrive, or the ticket's own order would look like a stranger's.
    for (let totalAmount = 21; totalAmount < 41; totalAmount++) {
      await caught(saveUnlessTouched({ ...withFlan, totalAmount }, async () => true));
    }
    expect(await createSentLines().isOurs(withFlan, SALE)).toBe(true);
  });

  test.each([
    ['Cancel', 0],
    ['Replace', 1],
  ])('is shown when another station has changed it, and after "%s" written %d times', async (answer, writes) => {
    const service = scriptAppService({ [ORDER]: withFlan });
    // Not awaited yet, because the call stands still until the dialog is answered.
    const paying = pay().catch((error: Error) => error.message);
    await vi.waitFor(() => expect(testDevice.dialogs).toHaveLength(1));
    // The cashier sees both sides: the saved order with its $20.99, and the ticket's $10.80 that
    // would replace it.
    expect(testDevice.dialogs[0]?.message).toMatch(/1 × Taco\n1 × Flan\nTotal \$20\.99\n\n.*\(\$10\.80\)/);
    testDevice.dialogs[0]?.press(answer);
    const outcome = await paying;
    expect(outcome).toEqual(
      writes ? expect.objectContaining({ orderId: 44 }) : expect.stringContaining('left as it is'),
    );
    expect(service.sent().filter((sent) => sent === SAVE)).toHaveLength(writes);
  });

  test.each([
    ['paid', { paid: true }],
    ['changed again', { orderDetailsModelList: flan }],
  ])('is not written over when it was %s while the question stood there', async (_, change) => {
    // The order is read again after the answer. Consent to replace holds for the order that was
    // shown, so a payment or a change made meanwhile cancels it.
    const service = scriptAppService({ [ORDER]: inTurn(withFlan, { ...withFlan, ...change }) });
    const paying = caught(pay());
    await vi.waitFor(() => expect(testDevice.dialogs).toHaveLength(1));
    testDevice.dialogs[0]?.press('Replace');
    expect(await paying).toMatchObject({ message: expect.stringMatching(/already paid|has changed/) });
    expect(service.sent()).toEqual([ORDER, ORDER]);
  });

  test.each([
    ['coupon', { discount: 3, totalAmount: 7.8 }, 'Discount $3.00\nTotal $7.80'],
    ['tip', { tips: 3, totalAmount: 13.8 }, 'Tip $3.00\nTotal $13.80'],
  ])('is shown too when only a %s was added under Orders', async (_, change, shown) => {
    const service = scriptAppService({ [ORDER]: { id: 44 } });
    await pay();
    // The lines are the same, so the difference lies in the amounts: 10.80 - 3 = 7.80 with the
    // coupon, 10.80 + 3 = 13.80 with the tip.
    service.script[ORDER] = { ...SALE, id: 44, ...change };
    const paying = caught(pay());
    await vi.waitFor(() => expect(testDevice.dialogs).toHaveLength(1));
    expect(testDevice.dialogs[0]?.message).toContain(shown);
    testDevice.dialogs[0]?.press('Cancel');
    expect(String(await paying)).toContain('left as it is');
    // This path refuses without waiting for an answer, where a payment puts the question to the
    // cashier.
    await expect(saveUnlessTouched({ ...SALE, id: 44 }, async () => true)).rejects.toThrow('was changed');
  });

  test.each([
    ['', {}],
    [', also when its answer was lost', failure(409, 'Already processed')],
  ])("is written without a question after the ticket's own coupon%s", async (_, answer) => {
    const order = { ...SALE, id: 44 };
    const coupon = 'PATCH order/44/coupon/6/3';
    const service = scriptAppService({ [ORDER]: { id: 44 }, [coupon]: answer });
    await pay();
    // The read before the coupon shows the order as it was, the one after it shows 10.80 - 3 =
    // 7.80. This one difference is taken as the ticket's own, even if the coupon's answer was an
    // error.
    service.script[ORDER] = inTurn(order, { ...order, discount: 3, totalAmount: 7.8 });
    await caught(putCouponOn(44, SALE.clientOrderKey, { couponId: 6, amount: 3 }, () => true));
    await createOrRecoverOrder(withFlan, 44, false);
    // The first two entries belong to the payment above. The coupon stands between two reads, then
    // the order is read once more and saved with no dialog in between.
    expect(service.sent().slice(2)).toEqual([ORDER, coupon, ORDER, ORDER, SAVE]);
  });

  test.each([
    ['a line', withFlan],
    ['a tip', { ...SALE, tips: 5, totalAmount: 12.8 }],
  ])("is shown when another station adds %s to it while the ticket's coupon is on its way", async (_, changed) => {
    const order = { ...SALE, id: 44 };
    const service = scriptAppService({ [ORDER]: { id: 44 } });
    await pay();
    // The read after the coupon holds more than the coupon: a Flan, or a tip that makes 10.80 + 5
    // - 3 = 12.80. Taking that whole state as the ticket's own would hide the other station's
    // change from the next save.
    service.script[ORDER] = inTurn(order, { ...changed, id: 44, discount: 3 });
    await putCouponOn(44, SALE.clientOrderKey, { couponId: 6, amount: 3 }, () => true);
    await expect(saveUnlessTouched(order, async () => true)).rejects.toThrow('was changed');
  });

  test('takes no coupon once a part of it is paid', async () => {
    const service = scriptAppService({ [ORDER]: { ...SALE, id: 44, ...PART } });
    // The part payment is found in the read before the coupon, so the coupon's own request is not
    // sent.
    const applying = putCouponOn(44, SALE.clientOrderKey, { couponId: 6, amount: 3 }, () => true);
    await expect(applying).rejects.toThrow('paid in part');
    expect(service.sent()).toEqual([ORDER]);
  });

  test('is known as untouched in other words and by the next person at the store, and no other store', async () => {
    scriptAppService({ [ORDER]: { id: 44 } });
    await createOrRecoverOrder(withFlan, 44, false);
    // The order comes first, then a ticket with the key under which it was sent. A new reader is
    // made at each call, so the answer rests on what was stored and not on memory.
    const isOurs = (order = withFlan) => createSentLines().isOurs(order, SALE);
    expect(await isOurs()).toBe(true);
    // The service may name the product in a record of its own.
    const inRecord = withFlan.orderDetailsModelList.map(({ productId, productName, ...line }) => ({
      ...line,
      productModel: { id: productId, name: productName },
    }));
    // Object.assign yields an intersection type, which the parameter accepts although product id
    // and name have moved into productModel. A plain spread would lose the line type expected
    // here.
    expect(await isOurs(Object.assign({ ...withFlan }, { orderDetailsModelList: inRecord }))).toBe(true);
    // The open ticket is the store's, and whoever signs in next goes on with it.
    await signInForTest({ id: 13 });
    expect(await isOurs()).toBe(true);
    // Another store must not recognise the order, so the note is bound to the store and not to the
    // person who signed in.
    await signInForTest({ storeId: 4 });
    expect(await isOurs()).toBe(false);
  });

  test.each([
    ['was taken off by a colleague, and stays off', { id: 44 }, 2],
    ['may never have arrived, since no answer came', failure(408), 3],
  ])('lacks a dish that %s', async (_, answer, saves) => {
    const service = scriptAppService({ [ORDER]: { id: 44 }, [SAVE]: { id: 44 } });
    await pay();
    // The order shows no Flan in either row. After an accepted save that means that someone
    // removed it; after a 408 it may just not have arrived.
    Object.assign(service.script, { [ORDER]: { ...SALE, id: 44 }, [SAVE]: inTurn(answer, { id: 44 }) });
    await caught(saveUnlessTouched({ ...withFlan, id: 44 }, async () => true));
    const grown = { ...withFlan, orderDetailsModelList: [...withFlan.orderDetailsModelList, ...flan] };
    await caught(saveUnlessTouched(grown, async () => true));
    // The count includes the save made by the payment. With the accepted answer the grown ticket
    // is held back, which leaves 2; with the 408 one more save goes out.
    expect(service.sent().filter((sent) => sent === SAVE)).toHaveLength(saves);
  });

  test('stays without a dish that had arrived unanswered, and that a colleague took off since', async () => {
    vi.useFakeTimers();
    const service = scriptAppService({ [ORDER]: { id: 44 }, [SAVE]: { id: 44 } });
    await pay();
    // The first save finds one Taco, loses its answer, then reads the order with the Flan on it
    // and has its repeat refused. The second save finds the Flan gone.
    Object.assign(service.script, {
      [ORDER]: inTurn({ ...SALE, id: 44 }, withFlan, { ...SALE, id: 44 }),
      [SAVE]: inTurn(new TypeError('Network request failed'), failure(403), { id: 44 }),
    });
    const save = () => caught(saveUnlessTouched(withFlan, async () => true));
    const lost = save();
    await vi.advanceTimersByTimeAsync(1000);
    await lost;
    // Having seen the Flan on the order proves that the unanswered save arrived. Its absence now
    // is therefore a removal, and sending it again would undo that.
    expect(String(await save())).toContain('was changed under Orders');
  });
});

describe('a cannabis order found by its key', () => {
  const STATUS = 'GET cannabis-compliance/orders/44/status';
  const GAP = 'POST cannabis-compliance/orders/44/gap-fallback';
  // A finished dispense has a ticket number and a gap sale has none. confirmGapOrder tells RLD
  // from LOCAL_ONLY by this together with the status.
  const complete = { orderId: 44, status: 'COMPLETE', retailDispenseTicketId: 881 };
  const gap = { orderId: 44, status: 'GAP_PENDING' };
  const otherLines = { id: 44, items: [{ productId: 2, quantity: 1, price: 10 }] };

  // Starts a sale whose key leads to order 44 and returns the promise unawaited. The given script
  // is spread last, so a test can replace the saved order, which otherwise has the same lines,
  // guest and quote. The business type has spaces and a capital, and must still count as cannabis.
  function recover(script: Script) {
    const sale = { ...payload(), businessType: ' Cannabis ', cannabisQuoteId: 'q', cannabisCartHash: 'h' };
    const service = scriptAppService({ [LOOKUP]: FOUND, [ORDER]: { ...sale, id: 44 }, ...script });
    return { service, sale, outcome: createOrRecoverOrder(sale, null, false) };
  }

  test.each<[string, Script, string | null]>([
    ['unknown to the regulator', { [STATUS]: failure(404) }, null],
    ['refused by it', { [STATUS]: { orderId: 44, status: 'FAILED' } }, null],
    ['dispensed', { [STATUS]: complete }, 'RLD'],
    [
      'dispensed, with its quote in the sale context',
      { [STATUS]: complete, [ORDER]: { id: 44, biotrackSaleContext: '{"quoteId":"q","cartHash":"h"}' } },
      'RLD',
    ],
    [
      'dispensed to the same guest, without its quote',
      { [STATUS]: complete, [ORDER]: { ...payload(), id: 44 } },
      'RLD',
    ],
    [
      'recorded locally',
      { [STATUS]: { ...complete, retailDispenseTicketId: null, captureMode: 'local_only' } },
      'LOCAL_ONLY',
    ],
    ['a gap sale', { [STATUS]: gap, [GAP]: gap }, 'LOCAL_ONLY'],
    ['a gap sale that got through', { [STATUS]: inTurn(gap, complete), [GAP]: complete }, 'RLD'],
  ])('%s', async (_, script, reusedCompliance) => {
    const { service, sale, outcome } = recover(script);
    expect(await outcome).toMatchObject({ orderId: 44, reusedCompliance });
    // The order is written again just when no dispense is reused. A dispensed or gap order stays
    // as it is, because its record belongs to these very lines.
    expect(service.sent().includes(SAVE)).toBe(reusedCompliance === null);
    // A second pass over the same order must reach the same verdict. In the last row the status
    // has moved from gap to complete by then, and the answer is still RLD.
    expect(await updateRecoveredUnpaidOrder(sale, 44)).toBe(reusedCompliance);
  });

  test('is known as paid though the state can’t be asked', async () => {
    // Payment is read from the order itself, so a failed status request must not hide it.
    const { outcome } = recover({ [STATUS]: failure(400), [ORDER]: { id: 44, paid: true } });
    expect((await outcome).recovered).toMatchObject({ paid: true });
  });

  test.each([
    ['q', { cannabisQuoteId: 'q', cannabisCartHash: 'h' }],
    [null, {}],
  ])('is written again under the quote that it has: %s', async (cannabisQuoteId, quote) => {
    const service = scriptAppService({ [STATUS]: failure(404), [ORDER]: { ...payload(), id: 44, ...quote } });
    // The ticket comes without a quote. If the saved order has one for the same guest and goods,
    // underSavedQuote puts it on the ticket; if not, the field stays null.
    await createOrRecoverOrder({ ...payload(), businessType: 'cannabis' }, 44, false);
    expect(service.requests.at(-1)?.body).toMatchObject({ id: 44, cannabisQuoteId });
  });

  test.each([
    ['was made for another guest', orderGuestPayload({ id: 8 })],
    ['sells another product', { orderDetailsModelList: otherLines.items }],
  ])('lends a ticket no quote when it %s', (_, saved) => {
    // The saved part comes last and replaces the guest or the lines. Either difference is enough,
    // since one patient's quote must not cover another patient or other goods.
    const order = { ...payload(), cannabisQuoteId: 'q', cannabisCartHash: 'h', ...saved };
    expect(underSavedQuote(payload(), order).cannabisQuoteId).toBeNull();
  });

  test.each([
    ['the same amount from the keypad is the same sale, also under a new quote', 10, 'h', 'RLD'],
    ['another amount is another sale', 5, 'h', null],
    ['and so is one beside other cannabis', 10, 'other', null],
  ])('%s', (_, amount, cannabisCartHash, provider) => {
    // Product 0 gives a keypad amount nothing to be matched by, so the sale is recognised by its
    // cart hash, the text of what is sold and the total without tip.
    const keypad = { lineId: 'b', lineType: 'custom', productId: 0, name: 'Keypad Product' } as const;
    const saleOf = (unitPrice: number) => {
      const cart = [cartLine(), cartLine({ ...keypad, unitPrice })];
      return buildCashierCheckoutPayload(storeSnapshot(), ticketWith({ cart }));
    };
    const saved = { ...saleOf(10), cannabisQuoteId: 'q', cannabisCartHash: 'h' };
    const again = { ...saleOf(amount), cannabisQuoteId: 'newer', cannabisCartHash };
    // With 10 and hash h the quotes differ, q against newer, but hash, goods and total agree,
    // which gives RLD. With 5 the comparison of the sale fails, and with hash other it ends at
    // once because both hashes are set and differ.
    expect(confirmedCannabisProvider(complete, saved, again)).toBe(provider);
  });

  test.each<[Script, string, number | null]>([
    [{ [STATUS]: { orderId: 44, status: 'UNKNOWN' } }, 'already has a cannabis compliance attempt', 44],
    [
      { [STATUS]: complete, [ORDER]: { id: 44, cannabisQuoteId: 'other', cannabisCartHash: 'h' } },
      'compliance attempt',
      44,
    ],
    [{ [STATUS]: complete, [ORDER]: otherLines }, 'compliance attempt', 44],
    [{ [STATUS]: complete, [ORDER]: () => ({ ...payload(), id: 44, ...orderGuestPayload({ id: 8 }) }) }, 'attempt', 44],
    [{ [STATUS]: gap, [ORDER]: otherLines }, 'saved gap order with different lines', null],
    [{ [STATUS]: gap, [GAP]: { ...gap, orderId: 45 } }, 'The saved gap order could not be confirmed.', null],
    [{ [STATUS]: gap, [GAP]: complete }, 'The RLD or gap fallback could not be confirmed.', null],
  ])('is refused and left unchanged (%#)', async (script, message, lockedId) => {
    const { service, outcome } = recover(script);
    await expect(outcome).rejects.toThrow(message);
    // Every row names order 44 as saved, but only the error about a compliance attempt locks it.
    // The gap errors are thrown without that tag, so their second place is null.
    expect(tagsOf(await caught(outcome))).toEqual([44, lockedId]);
    expect(service.sent()).not.toContain(SAVE);
  });
});

test.each([
  ['RLD dispense could not be confirmed.', 44],
  [CANNABIS_CHECKOUT_PENDING_MESSAGE, 44],
  ['Out of stock.', null],
])('the failure "%s" locks order %s', async (message, lockedId) => {
  // The lock is decided by the message of the failure: an unconfirmed dispense or a pending
  // checkout keeps the ticket from being changed, while a lack of stock can be solved by changing
  // it.
  const error = await caught(withSavedMobileCheckout(44, () => Promise.reject(new Error(message))));
  expect(tagsOf(error)).toEqual([44, lockedId]);
});

test("an order whose deal isn't worth its total to the cent doesn't pass for changed each time it is looked at", async () => {
  const deal = { basePrice: 12.5, quantity: 1, allocatedUnitPrice: 12.51 };
  // At base prices the lines come to 2 × 12.50 + 12.50 = 37.50, and with the allocated price to
  // 37.51, while the order says 37.49. A comparison with a total recomputed from the lines would
  // report a change at each read.
  const order = { id: 44, orderDetails: [{ basePrice: 12.5, quantity: 2 }, deal], totalAmount: 37.49 };
  scriptAppService({ [ORDER]: order });
  // What was shown is the normalized order, and what comes back is the order as the service sent
  // it. The two must be compared in the same form.
  expect(await readAsShown(normalizeMobileSavedOrder(order))).toEqual(order);
});

test('only an order of the service can be paid', () => {
  // The second id stands in only when the first is null; with neither there is no order yet, which
  // is no error.
  expect([resolvePaymentOrderId(null, 15), resolvePaymentOrderId(null)]).toEqual([15, null]);
  // A bad first id is refused although 15 is at hand, since falling back could put the payment on
  // another order. The text '15' fails too: an id must be a positive number.
  for (const id of [0, -3, '15'])
    expect(() => resolvePaymentOrderId(id, 15)).toThrow('The saved payment order is invalid.');
});
