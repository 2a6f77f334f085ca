/*
 * Checks the session handlers by opening a register against a scripted service, calling its
 * actions, and comparing the ticket, the visible state and the requests sent. A script maps a
 * method and path to a reply, and a test may replace an entry midway so that later requests get
 * another answer. Held replies keep a request open until released, which lets a test end the sale
 * or choose another table in between. Tests that depend on delays switch to fake timers after the
 * register has opened and then move the clock themselves.
 */
import { failure, heldReply, inTurn, settle, type Script } from '@brivel/api/testing';
import { connectivityStore } from '@brivel/core';
import { adultGuest, cartLine } from '@brivel/payments/testing';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { openRegister } from '../../testing';
import { createPostCheckoutTicket, createPostClearCartTicket } from '../../ticket';

/**
 * The path has the bare ten digits. '+1 (575) 555-0100' and '5755550100' must both end at this
 * key, or the scripted reply isn't found.
 */
const LOOK_UP = 'GET user/mobileNumber/5755550100';
const ana = adultGuest().rawGuest;

test('a service mode brings its order type and form, and only dine-in keeps the table', async () => {
  // The form belongs to order type 2, which "pickup" selects. Its field is numOnly, so typing "no.
  // 17" must leave "17" on the ticket.
  const script = { 'GET checkout-form/orderTypeId/2': [{ id: 1, fieldName: 'Pager', numOnly: true, active: true }] };
  const { actions, ticket, state } = await openRegister({ script, ticket: { selectedTableId: 5 } });
  await actions.onServiceModeChange('dine_in');
  expect(ticket().selectedTableId).toBe(5);
  await actions.onServiceModeChange('pickup');
  actions.onCheckoutFieldChange('Pager', 'no. 17');
  expect(ticket()).toMatchObject({
    selectedOrderTypeId: 2,
    selectedTableId: null,
    checkoutFieldValues: { Pager: '17' },
  });
  expect(state().status).toBe('ready');
});

// Two refusals with different causes. Pickup means type 2, which the special's [1, 3] leaves out.
// Type 3 is allowed, but reading its form fails with a 400. The ticket must stay on type 1, since
// a type without its form would be half a change.
test('an order type is not taken when a special forbids it, or when its form cannot be read', async () => {
  const { actions, ticket, state } = await openRegister({
    script: { 'GET checkout-form/orderTypeId/3': failure(400, 'No form.') },
    ticket: { selectedOrderTypeId: 1, cart: [cartLine({ productId: 50, allowedOrderTypeIds: [1, 3] })] },
  });
  await actions.onServiceModeChange('pickup');
  expect(state().error).toMatch(/^This special is not available/);
  await actions.onOrderTypeSelect(3);
  expect([state().error, ticket().selectedOrderTypeId]).toEqual(['No form.', 1]);
});

// Columns are the label, the kind, the kinds the special allows, and whether the type is taken. A
// kind that was sent outranks the label, so "Bar" counts as dine-in. Without one the label
// decides. An empty or absent list restricts nothing.
test.each([
  ['To Go', undefined, ['DINE_IN'], false],
  // The service has sent no kind with this one.
  ['Dine In Patio', undefined, ['DINE_IN'], true],
  ['Bar', 'DINE_IN', ['DINE_IN'], true],
  ['To Go', 'TO_GO', ['DINE_IN', 'TO_GO'], true],
  ['To Go', 'TO_GO', [], true],
  ['To Go', 'TO_GO', undefined, true],
])('"%s" of kind %s is taken with a special for %j: %s', async (type, kind, allowedOrderTypes, isTaken) => {
  const orderTypes = [
    { id: 1, type: 'Dine In', kind: 'DINE_IN', active: true },
    { id: 2, type, kind, active: true },
  ];
  const special = cartLine({ marketingOfferCode: 'KQ-1', marketingOfferTerms: { allowedOrderTypes } });
  const { actions, state, ticket } = await openRegister({
    script: { 'GET store/3/orderTypes': orderTypes, 'GET store/3/orderTypes/cashier': orderTypes },
    ticket: { selectedOrderTypeId: 1, cart: [special, cartLine({ lineId: 'b', productId: 2 })] },
  });
  await actions.onOrderTypeSelect(2);
  expect([ticket().selectedOrderTypeId, state().error]).toEqual(
    isTaken ? [2, null] : [1, expect.stringMatching(/^This special is not available/)],
  );
  // With the special gone and the plain line "b" still in the cart, the same type is accepted.
  // This shows that the special alone caused the refusal.
  actions.onRemoveLine(special.lineId);
  await actions.onOrderTypeSelect(2);
  expect(ticket().selectedOrderTypeId).toBe(2);
});

test("a guest's own special doesn't pass to the next guest", async () => {
  const guest = { id: 7, displayName: 'Bo', loyaltyPoints: null };
  const cart = [cartLine({ marketingOfferCode: 'KQ-1' })];
  const { actions, ticket, state } = await openRegister({
    script: { 'GET user/9': ana },
    ticket: { cart, selectedGuest: guest },
  });
  const refusal = 'This ticket has an email special for Bo. Remove it before changing the guest.';
  await actions.onGuestSelect(9);
  expect([state().error, ticket().selectedGuest]).toEqual([refusal, guest]);
  // Clearing is refused as well as replacing. Otherwise a cashier could clear Bo first and then
  // attach somebody else to Bo's special.
  actions.onGuestClear();
  expect([state().error, ticket().selectedGuest]).toEqual([refusal, guest]);
  actions.onRemoveLine(cart[0]?.lineId ?? '');
  await actions.onGuestSelect(9);
  expect(ticket().selectedGuest?.id).toBe(9);
});

// The calls column is what the service may hear. An empty cart, no order id and a negative order
// id each keep both the table and the form from being sent.
test.each([
  [41, 1, ['PATCH order/41/tableNumber/12', 'PATCH order/41/checkout-data']],
  // Its next line begins the next guest's sale, and the order stays at its own table.
  [41, 0, []],
  [null, 1, []],
  [-1000000001, 1, []],
])('order %s with %d lines hears of its table, and once of all that was typed', async (latestOrderId, lines, calls) => {
  const checkoutFieldValues = { 'Delivery City': 'Taos', 'Delivery Latitude': '36.4' };
  const cart = lines > 0 ? [cartLine()] : [];
  const { actions, ticket, service } = await openRegister({ ticket: { latestOrderId, cart, checkoutFieldValues } });
  await actions.onTableSelect(5);
  // The clock is faked only after the table's request has finished. The restore is registered at
  // once, so a failing assertion can't leave fake timers to the next test.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Typing the city that is already there keeps the latitude. Changing Taos to Mora below empties
  // it, because the coordinates belong to the old address.
  actions.onCheckoutFieldChange('Delivery City', 'Taos');
  expect(ticket().checkoutFieldValues['Delivery Latitude']).toBe('36.4');
  await vi.advanceTimersByTimeAsync(400);
  actions.onCheckoutFieldChange('Delivery City', 'Mora');
  // The second edit comes 400 ms after the first, and 600 ms later the form must have gone out.
  // For order 41 with a line, both edits together make one checkout-data request.
  await vi.advanceTimersByTimeAsync(600);
  expect(ticket().checkoutFieldValues['Delivery Latitude']).toBe('');
  // The comparison covers order and count, so a second checkout-data request would fail it as
  // surely as a missing one.
  expect(service.sent().filter((call) => /tableNumber|checkout-data/.test(call))).toEqual(calls);
});

// Columns are the label, the look-up's reply, the accounts made and the guest attached. A 404 or
// 400 counts as "no such guest" and leads to a new account. A 503 or a network failure says
// nothing about the guest, so making an account then could duplicate an existing one.
test.each<[string, Script[string], number, number | undefined]>([
  ['known', ana, 0, 9],
  ['unknown', failure(404), 1, 9],
  ['refused as unknown', failure(400), 1, 9],
  ['not looked for', failure(503), 0, undefined],
  ['not answered', new TypeError('Failed to fetch'), 0, undefined],
])('a phone number that is %s', async (_, reply, accountsMade, guestId) => {
  const { actions, ticket, service, state } = await openRegister({
    script: { [LOOK_UP]: reply, 'POST user/create': 9, 'GET user/9': ana },
  });
  // The retry waits on a timer. The attach therefore has to run alongside the advancing clock,
  // since awaiting it alone under fake timers would never finish.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // The client tries a failed read again before it gives up.
  await Promise.all([actions.onGuestPhoneAttach('+1 (575) 555-0100'), vi.advanceTimersByTimeAsync(10_000)]);
  expect(service.sent().filter((call) => call === 'POST user/create')).toHaveLength(accountsMade);
  expect([ticket().selectedGuest?.id, state().status]).toEqual([guestId, guestId ? 'ready' : 'error']);
});

test('a guest who is found only after their sale has ended is not put on the next', async () => {
  const slow = heldReply();
  const { actions, core, ticket, state } = await openRegister({ script: { [LOOK_UP]: slow.reply } });
  const attached = actions.onGuestPhoneAttach('5755550100');
  // Lets the look-up reach the service, where its reply is held, before the state is read and the
  // sale is ended.
  await settle();
  // Nothing is being saved, and the cover must not say so.
  expect(state()).toMatchObject({ status: 'loading', reading: 'store' });
  // Replaces the ticket with the next sale's while the look-up is still open. The late answer must
  // then be dropped, yet the loading state must still end in "ready".
  core.setTicket(createPostClearCartTicket(ticket(), state().snapshot));
  await slow.release(ana);
  await attached;
  expect([ticket().selectedGuest, state().status]).toEqual([null, 'ready']);
});

// The same empty result needs two messages. When connected, nobody was found. When offline, the
// answer covers this device alone and must not sound final.
test.each([
  [[ana], true, /^Guest results loaded/],
  [[], true, /^No guest was found for “ana”\.$/],
  [[], false, /only this device was searched/],
])('a search for a guest that finds %o (connected: %s) says so', async (found, isConnected, message) => {
  const { actions, state } = await openRegister({ script: { 'GET user/customer/20/0': found } });
  connectivityStore.setNetworkConnected(isConnected);
  // The leading space is deliberate: the message quotes “ana” without it.
  actions.onGuestSearchChange(' ana');
  await actions.onGuestSearch();
  expect(state()).toMatchObject({
    message: expect.stringMatching(message),
    guestResults: found.map(() => ({ id: 9 })),
  });
});

test('whom a search finds only after its sale has ended is not listed on the next ticket', async () => {
  const slow = heldReply();
  const { actions, core, ticket, state } = await openRegister({ script: { 'GET user/customer/20/0': slow.reply } });
  actions.onGuestSearchChange('ana');
  const searched = actions.onGuestSearch();
  await settle();
  // The sale ends between the search and its answer, so Ana belongs to nobody's list. The results
  // stay empty and the status still returns to "ready".
  core.setTicket(createPostClearCartTicket(ticket(), state().snapshot));
  await slow.release([ana]);
  await searched;
  expect([state().guestResults, state().status]).toEqual([[], 'ready']);
});

// A 408 leaves open whether the account was made. The second attempt must repeat the first one's
// idempotency key, by which the service can recognise the same request.
test('an account whose answer was lost is made once', async () => {
  const { actions, service, ticket } = await openRegister({
    script: { [LOOK_UP]: failure(404), 'POST user/create': inTurn(failure(408), 9), 'GET user/9': { id: 9 } },
  });
  await actions.onGuestPhoneAttach('5755550100');
  await actions.onGuestPhoneAttach('5755550100');
  const keys = service.requests.flatMap(({ path, headers }) =>
    path === 'user/create' ? headers['x-idempotency-key'] : [],
  );
  // Two create requests went out, with one distinct key between them, and guest 9 ends up on the
  // ticket.
  expect([keys.length, new Set(keys).size, ticket().selectedGuest?.id]).toEqual([2, 1, 9]);
});

test('a patient buys at medical prices until she is taken off the ticket', async () => {
  const productCannabisModel = { type: 'Flower', barcodeId: 'B7' };
  const { actions, ticket, context, service } = await openRegister({
    ticket: {
      latestOrderId: 41,
      cart: [cartLine({ adultUseUnitPrice: 10, medicalUnitPrice: 8, productCannabisModel })],
    },
  });
  // Puts the guest among the search results, from which the selection takes her. The spaces and
  // capitals in ' MEDICAL ' must not hide that she is a patient, so the line goes from 10 to 8.
  context.setGuestResults([adultGuest({ customerType: ' MEDICAL ' })]);
  await actions.onGuestSelect(9);
  expect(ticket()).toMatchObject({ cannabisSaleMode: 'MEDICAL', cart: [{ unitPrice: 8 }] });
  expect(service.sent()).toContain('PATCH order/41/customer/9');
  // Clearing has to undo the sale mode and the price along with the guest. Otherwise the next
  // buyer would pay 8 instead of 10.
  actions.onGuestClear();
  expect(ticket()).toMatchObject({ cannabisSaleMode: 'ADULT_USE', selectedGuest: null, cart: [{ unitPrice: 10 }] });
});

test('a dispensary’s saved order gets a patient only with their prices, whatever else is sent to it', async () => {
  const { actions, context, service, state } = await openRegister({
    businessType: 'cannabis',
    script: { 'GET order/admin/41': { id: 41, customerId: 9, cannabisSaleMode: 'ADULT_USE' } },
    ticket: { latestOrderId: 41, cart: [cartLine()] },
  });
  async function select(id: number, customerType: string): Promise<void> {
    context.setGuestResults([adultGuest({ customerType }, { id })]);
    await actions.onGuestSelect(id);
  }
  // Guest 8 is new to the order and guest 9 is already its customer. Neither may be sent, because
  // the saved order still has adult-use prices.
  for (const patientId of [8, 9]) await select(patientId, 'Medical');
  expect(state().message).toMatch(/when you save or charge/);
  // The table and the order type are written to the same order while a patient waits on the
  // ticket. Neither write may take the patient along.
  await actions.onTableSelect(5);
  await actions.onServiceModeChange('pickup');
  // A recreational guest fits the order's adult-use prices and is sent at once. The single
  // customer request expected below is therefore for guest 10.
  await select(10, 'Recreational');
  expect(service.sent().filter((sent) => sent.includes('/customer/'))).toEqual(['PATCH order/41/customer/10']);
});

const REWARD = { rewardId: 1, rewardName: '$5 off', pointsRequired: 50, discountAmount: 5 };

// The ticket already has patient 9. Choosing a guest drops the reward in every row, but the advice
// to apply it again appears only if there was a reward and the guest is the same. Guest 8 gets no
// such advice, as the reward was another guest's.
test.each([
  [9, null, REWARD, 'Customer attached — points will be earned on this order. Apply the reward again.'],
  [9, 41, REWARD, 'Guest saved to order #41. Apply the reward again.'],
  // The order has an adult's prices.
  [9, 42, REWARD, 'Order #42 gets this guest when you save or charge the ticket. Apply the reward again.'],
  [9, 41, null, 'Guest saved to order #41.'],
  [8, 41, REWARD, 'Guest saved to order #41.'],
])('guest %d found again, with order %s and the reward %o', async (id, latestOrderId, loyaltyRedemption, message) => {
  const patient = adultGuest({ customerType: 'Medical' });
  const { actions, context, state, ticket } = await openRegister({
    businessType: 'cannabis',
    script: {
      'GET order/admin/41': { id: 41, customerId: 9, cannabisSaleMode: 'MEDICAL' },
      'GET order/admin/42': { id: 42, customerId: 9, cannabisSaleMode: 'ADULT_USE' },
    },
    ticket: { latestOrderId, cart: [cartLine()], selectedGuest: patient, loyaltyRedemption },
  });
  context.setGuestResults([{ ...patient, id }]);
  await actions.onGuestSelect(id);
  expect([state().message, ticket().loyaltyRedemption]).toEqual([message, null]);
});

describe('the table that was chosen last', () => {
  // Table ids and labels differ for the last one: ids 5, 6 and 7 have their own number as label,
  // while id 8 is "Patio". Tickets hold the id, and requests carry the label.
  const TABLES = [5, 6, 7, 'Patio'].map((tableNumber, index) => ({ id: 5 + index, tableNumber }));
  const SAVE = 'POST order/kiosk/save';

  // Opens at table 5 with kitchen sending configured. The caller's script is spread last, so it
  // can replace any of the default replies.
  async function openTable(script: Script = {}) {
    const opened = await openRegister({
      script: {
        'GET table': TABLES,
        'GET configuration/getByParameter/sendToKDS': { value: '1' },
        'GET order/admin/41': { id: 41, tableNumber: '5' },
        [SAVE]: { id: 41 },
        ...script,
      },
      ticket: { selectedOrderTypeId: 1, selectedTableId: 5 },
    });
    // Each call replaces the cart by one line. Another quantity makes it a change that is sent to
    // the kitchen as a save.
    const ring = async (quantity: number) => {
      opened.core.changeTicket({ cart: [cartLine({ quantity })] });
      await settle();
    };
    const tablesSent = () => opened.service.sent().filter((sent) => sent.includes('/tableNumber/'));
    return { ...opened, ring, tablesSent };
  }

  // Dish 1 has no order yet when the table is chosen, while dish 2 goes to the existing order 41.
  // The two take different paths to the same result.
  test.each([1, 2])(
    'is not set back by dish %i, on whose way it was chosen, and doesn’t cover the next one',
    async (number) => {
      const [dish, moved] = [heldReply(), heldReply()];
      const { actions, ring, service, state, tablesSent } = await openTable();
      if (number > 1) await ring(number - 1);
      // The held replies are put in after the preparing dish, which would otherwise wait for a
      // release too.
      Object.assign(service.script, { [SAVE]: dish.reply, 'PATCH order/41/tableNumber/6': moved.reply });
      await ring(number);
      // Both choices fall while the dish is open. Table 7 is overtaken by 6 and must not appear
      // among the last two tables sent.
      const choosing = Promise.all([actions.onTableSelect(7), actions.onTableSelect(6)]);
      await dish.release({ id: 41 });
      // The request for table 6 is still held here, and the register must already be usable for
      // the next dish.
      expect(state().status).toBe('ready');
      await moved.release();
      await choosing;
      expect(tablesSent().slice(-2)).toEqual(['PATCH order/41/tableNumber/5', 'PATCH order/41/tableNumber/6']);
    },
  );

  test('stays chosen with letters in its label, of which the service may keep none', async () => {
    const { actions, ring, service, ticket } = await openTable();
    await ring(1);
    await actions.onTableSelect(8);
    // The order read keeps answering with table 5 throughout. Three more dishes must neither move
    // the ticket back to it nor lose the "Patio" label.
    for (const quantity of [2, 3, 4]) await ring(quantity);
    const saves = service.requests.filter(({ path }) => path === 'order/kiosk/save');
    expect([saves.at(-1)?.body, ticket().selectedTableId]).toMatchObject([{ tableNumber: 'Patio' }, 8]);
  });

  test('reaches the order with a save that began before the first dish had its answer, and doesn’t uncover it', async () => {
    const [dish, saved] = [heldReply(), heldReply()];
    const { actions, ring, service, state, tablesSent } = await openTable({ [SAVE]: dish.reply });
    await ring(1);
    const work = Promise.all([actions.onTableSelect(6), actions.onSaveTicket()]);
    // The first dish's request already waits on its own reply, so this entry is for the save that
    // follows.
    service.script[SAVE] = saved.reply;
    await dish.release({ id: 41 });
    // The dish has its answer but the save has not, so the cover stays until the second reply.
    expect(state()).toMatchObject({ status: 'loading', ticket: { checkoutStatus: 'submitting' } });
    await saved.release({ id: 41 });
    await work;
    expect(tablesSent()).toEqual(['PATCH order/41/tableNumber/5', 'PATCH order/41/tableNumber/6']);
  });

  test('is the later of two, also when the order is read or written with the earlier one just then', async () => {
    const [read, written] = [heldReply(), heldReply()];
    const { actions, ring, service, tablesSent, ticket } = await openTable();
    await ring(1);
    service.script['GET order/admin/41'] = read.reply;
    await actions.onTableSelect(6);
    await actions.onTableSelect(8);
    // This answer names table 6, though 8 was chosen while it was on its way. The stale read must
    // not replace the later choice.
    await read.release({ id: 41, tableNumber: 6 });
    expect(ticket().selectedTableId).toBe(8);

    service.script['GET order/admin/41'] = { id: 41, tableNumber: 6 };
    service.script[SAVE] = written.reply;
    await ring(2);
    // Now a write is open instead of a read. The dish left with table 6, so 7 has to be sent after
    // it.
    const choosing = actions.onTableSelect(7);
    service.script['GET order/admin/41'] = { id: 41, tableNumber: 7 };
    await written.release({ id: 41 });
    await choosing;
    expect([tablesSent().at(-1), ticket().selectedTableId]).toEqual(['PATCH order/41/tableNumber/7', 7]);
  });

  test('is none for a ticket that has become one to go, whatever its order still says', async () => {
    const { core, service, ticket } = await openTable();
    core.stampTicket({ cart: [cartLine()], latestOrderId: 41, serviceMode: 'pickup', selectedTableId: null });
    await settle();
    // Proves that the order was read, and that it answered with table 5. Without this the null
    // below could merely mean that nobody asked.
    expect(service.sent()).toContain('GET order/admin/41');
    expect(ticket().selectedTableId).toBeNull();
  });

  test('is that of Orders, also for a dish that follows at once, and then that of the register again', async () => {
    const { actions, ring, service, tablesSent, ticket } = await openTable();
    await ring(1);
    // The order now says 7 while the ticket still says 5, as if the table had been changed in
    // Orders. The next dish must go out with 7 and bring the ticket along.
    service.script['GET order/admin/41'] = { id: 41, tableNumber: 7 };
    await ring(2);
    expect(service.requests.filter(({ path }) => path === 'order/kiosk/save').at(-1)?.body).toMatchObject({
      tableNumber: '7',
    });
    expect([tablesSent().at(-1), ticket().selectedTableId]).toEqual(['PATCH order/41/tableNumber/7', 7]);

    // A new choice on the register wins again over the 7 taken from the order.
    await actions.onTableSelect(6);
    service.script['GET order/admin/41'] = { id: 41, tableNumber: 6 };
    await actions.onSaveTicket();
    expect(tablesSent().at(-1)).toBe('PATCH order/41/tableNumber/6');
  });

  test('is that of Orders for "Save Ticket" too, when no dish has followed', async () => {
    const { actions, ring, service, tablesSent } = await openTable();
    await ring(1);
    service.script['GET order/admin/41'] = { id: 41, tableNumber: 7 };
    await actions.onSaveTicket();
    // The first dish made a save too, so the last one is looked for.
    const save = service.requests.findLast(({ path }) => path === 'order/kiosk/save');
    expect([save?.body, tablesSent().at(-1)]).toMatchObject([{ tableNumber: '7' }, 'PATCH order/41/tableNumber/7']);
  });
});

// The order's customer is guest 9, the same as the ticket's. The message therefore speaks of the
// table alone, without saying that the guest will follow later.
test('a guest whom the order has already is not promised to it while the state holds it', async () => {
  const { actions, state } = await openRegister({
    businessType: 'cannabis',
    script: {
      'GET order/admin/41': { id: 41, customerId: 9 },
      'GET cannabis-compliance/orders/41/status': { orderId: 41, status: 'COMPLETE' },
    },
    ticket: { latestOrderId: 41, cart: [cartLine()], selectedGuest: adultGuest() },
  });
  await actions.onTableSelect(5);
  expect(state().message).toBe('Saved ticket table saved to order #41.');
});

// Attaching this patient would change the line's price from 10 to 8 on an order that is locked.
// The refusal must leave no guest and no success message beside the error.
test('a guest whom the regulator lock refuses is not reported as attached', async () => {
  const productCannabisModel = { type: 'Flower', barcodeId: 'B7' };
  const cart = [cartLine({ adultUseUnitPrice: 10, medicalUnitPrice: 8, productCannabisModel })];
  const { actions, ticket, context, state } = await openRegister({
    ticket: { latestOrderId: 41, rldCheckoutLockedOrderId: 41, cart },
  });
  context.setGuestResults([adultGuest({ customerType: 'Medical' })]);
  await actions.onGuestSelect(9);
  expect(ticket().selectedGuest).toBeNull();
  expect(state()).toMatchObject({ status: 'error', error: expect.stringContaining('checked with RLD'), message: null });
});

test('a form typed just before the payment is not emptied on the paid order', async () => {
  const { actions, ticket, state, core, service } = await openRegister({
    ticket: { latestOrderId: 41, cart: [cartLine()] },
  });
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  actions.onCheckoutFieldChange('Pager', '17');
  // The sale is paid before the typed form is due. A delayed send that read the ticket at that
  // point would find the new one's fields and write those over order 41.
  core.setTicket(createPostCheckoutTicket(ticket(), state().snapshot, 1, 41));
  await vi.advanceTimersByTimeAsync(600);
  expect(service.sent()).not.toContain('PATCH order/41/checkout-data');
});
