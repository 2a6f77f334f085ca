/*
 * Drives the register's checkout actions against a scripted service and reads the outcome from the
 * state, the ticket and the request bodies that were sent. A test opens a sale with openSale, or
 * through a local helper that first goes offline or opens a card sheet, then presses an action and
 * checks what the cashier would see. Replies made with heldReply keep a request open, so that
 * something else can happen in the middle of a payment. The order of calls matters for that
 * reason: start the action, settle, interfere, release, and only then await the action. The
 * amounts rest on one default dish that comes to 10.8, which is 1080 cents on a card sheet.
 */
import { once } from 'node:events';
import { createServer } from 'node:net';
import { Endpoint } from '@brivel/api';
import { failure, heldReply, settle } from '@brivel/api/testing';
import {
  connectivityStore,
  getActiveCashierSession,
  getNativeRegisterAccess,
  lockNativeRegister,
  setActiveCashierSession,
} from '@brivel/core';
import { asRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { createFakeCardReader, type FakeCardReader, testDevice } from '@brivel/device/testing';
import { answeringDialogs, CASH_RECEIVED, ENABLE_OFFLINE, grantForTest } from '@brivel/offline/testing';
import {
  beginNativeCard,
  cashSaleIdOf,
  nativeCashRows,
  nativeOfflineReturnBlocker,
  offlineCashLedger,
  prepareOfflineCatalog,
  prepareOfflineOperator,
  reviewCashIntent,
} from '@brivel/offline';
import { checkoutRepository, createCardReaderFlow } from '@brivel/payments';
import { adultGuest, cartLine } from '@brivel/payments/testing';
import { saveAutoPrintEnabled, saveOpenDrawerOnCash, saveRoledPrinters } from '@brivel/printing';
import type { RestaurantPosTicket } from '@brivel/records';
import { toastMessage } from '@brivel/ui/messages';
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { PRODUCTS, startRegister, unlockRegister } from '../../testing';
import type { RestaurantPosActions } from '../actions.types';
import { CREATE_ORDER, openSale, PAY_CASH, SAVE_ORDER } from '../../testing/selling';

// Some tests here make shared objects fail, such as device.storage.setItem. Without the restore,
// the next test would start with a disk that refuses every write.
afterEach(() => void vi.restoreAllMocks());

describe('cash', () => {
  // Columns are the tender, the amount sent and the change. No tender, or one below the total such
  // as 5, counts as exact payment: 10.8 with change 0. A tender of 20 gives 20 - 10.8 = 9.2, but a
  // changeDue that is passed along wins over that sum, so 9 stays 9.
  test.each([
    [undefined, 10.8, 0],
    [{ cashTendered: 5 }, 10.8, 0],
    [{ cashTendered: 20 }, 20, 9.2],
    [{ cashTendered: 20, changeDue: 9 }, 20, 9],
  ])('the tender %o is recorded as %d with change %d, once for two presses', async (tender, amount, change) => {
    const { actions, state, bodiesOf } = await openSale();
    // Both presses start before either has finished, so a guard that is only set after the first
    // await would let two payments out.
    await Promise.all([actions.onPrepareCashCheckout(tender), actions.onPrepareCashCheckout(tender)]);
    // toMatchObject compares the length of arrays too, so this list with one element also proves
    // that a single payment was sent.
    expect(bodiesOf(PAY_CASH)).toMatchObject([{ totalAmount: 10.8, amount, change }]);
    // The cart is emptied, yet the confirmation still has its label lines. They must be taken from
    // the cart before the sale clears it.
    expect(state()).toMatchObject({
      message: 'Cash payment recorded for order #44.',
      ticket: { cart: [], checkoutStatus: 'completed', latestOrderId: 44 },
      cashConfirmation: { totalDue: 10.8, cashTendered: amount, changeDue: change, labelLines: [{ id: 'a', qty: 1 }] },
    });
  });

  // The order is created before the payment is sent, so a refused payment leaves order 44 behind.
  // The retry has to reuse that id: a second create would leave the kitchen or the books with two
  // orders for one meal.
  test('a failed payment keeps its order, and the next one pays it', async () => {
    const { actions, service, state, bodiesOf } = await openSale({
      script: { [PAY_CASH]: failure(409, 'No drawer.') },
    });
    await actions.onPrepareCashCheckout();
    expect(state()).toMatchObject({ status: 'error', ticket: { latestOrderId: 44, checkoutStatus: 'error' } });
    // The script is read when a request arrives, so replacing an entry changes the answer for the
    // next try only.
    service.script[PAY_CASH] = {};
    await actions.onPrepareCashCheckout();
    // Two attempts at paying, but one create request in total.
    expect([bodiesOf(CREATE_ORDER).length, state().ticket.checkoutStatus]).toEqual([1, 'completed']);
  });

  test("it waits for the kitchen's send, and pays the order that this made", async () => {
    const send = heldReply();
    // The save is held open, which keeps the order without an id while the cash payment is already
    // under way.
    const script = { 'GET configuration/getByParameter/sendToKDS': failure(404), [SAVE_ORDER]: send.reply };
    const { actions, service, bodiesOf, keepOrder } = await openSale({ script });
    const paying = actions.onPrepareCashCheckout();
    await settle();
    // The request in flight already has its held reply. Later saves of the same order must find an
    // ordinary answer, so the entry is swapped before the release.
    service.script[SAVE_ORDER] = keepOrder;
    await send.release({ id: 44 });
    await paying;
    // No create request was sent: the payment used id 44 from the released save. Had it not
    // waited, it would have made an order of its own.
    expect([bodiesOf(CREATE_ORDER), bodiesOf(PAY_CASH).length]).toEqual([[], 1]);
  });

  test('a kill during the payment brings the ticket back with its key', async () => {
    // This reply is never released, so the payment stays open for good and must not be awaited.
    const { actions, ticket, close } = await openSale({ script: { [PAY_CASH]: heldReply().reply } });
    void actions.onPrepareCashCheckout();
    await settle();
    close();
    // A second register starts from what the first one had stored. The same clientOrderKey is what
    // ties a later attempt to the order that may already exist, so the key has to be on disk
    // before the payment goes out.
    expect((await startRegister()).ticket()).toMatchObject({ clientOrderKey: ticket().clientOrderKey, cart: [{}] });
  });

  test('a full disk stops cards before anything is sent, and no cash', async () => {
    const { actions, state, bodiesOf } = await openSale();
    // The storage only fails after the sale has opened, so the failure hits the writes of the
    // checkout itself.
    vi.spyOn(device.storage, 'setItem').mockRejectedValue(new Error('Disk full.'));
    actions.onPaymentOptionSelect(2);
    await actions.onPrepareCardPresentCheckout();
    // A card charge that could not be written down first could not be found again after a restart,
    // so the refusal comes before the order is created.
    expect([state().error, bodiesOf(CREATE_ORDER)]).toEqual([expect.stringContaining('no card can be charged'), []]);
    // Cash goes on in spite of the same failing storage, and the payment is sent once.
    await actions.onPrepareCashCheckout();
    expect([state().ticket.checkoutStatus, bodiesOf(PAY_CASH).length]).toEqual(['completed', 1]);
  });

  test('after a sale, a refusal leaves its order to the guest who paid it', async () => {
    const { actions, context, ticket, service } = await openSale();
    await actions.onPrepareCashCheckout();
    // A late refusal must not turn the completed status into an error. The status is how the next
    // action knows that this ticket is finished and that a new one has to begin.
    context.setTicketError('Enter a 10-digit phone number.');
    expect(ticket().checkoutStatus).toBe('completed');
    // Counting the requests so far lets the check below look only at what the next guest's actions
    // sent.
    const sent = service.sent().length;
    // The table goes to a fresh ticket with no order id. If the paid order were still attached,
    // the new table and guest could be written to order 44.
    await actions.onTableSelect(5);
    actions.onGuestAnonymous();
    expect(ticket()).toMatchObject({ latestOrderId: null, selectedTableId: 5, checkoutError: null });
    expect(
      service
        .sent()
        .slice(sent)
        .filter((call) => call.includes('order/44')),
    ).toEqual([]);
  });

  // Columns are the case, the percentage the cashier sets afterwards, the tip expected on a dish
  // of 30, and the percentage of the next ticket. The customer's fixed 5 stays 5 although the
  // percentage beside it is 50, which would be 15 of 30. A cashier's 20 percent gives 6.
  test.each([
    ['the next one has the percentage of before', undefined, 5, 15],
    ['what the cashier sets after it stays', 20, 6, 20],
  ])("a customer's $5 outlast their only dish, and end with the sale: %s", async (_, cashiers, tip, next) => {
    const { actions, register, ticket } = await openSale({ ticket: { selectedTipPercent: 15 } });
    actions.onTipChange(10, { amount: 1 });
    // The customer chooses twice. What comes back after the sale is the 15 from before the first
    // choice, not the 10 that this second one replaced.
    actions.onTipChange(50, { amount: 5 });
    // Removing the only line empties the cart for a moment, which must not reset the tip as the
    // start of a new ticket would.
    actions.onRemoveLine('a');
    actions.onAddCustomProduct(30);
    if (cashiers) actions.onTipChange(cashiers);
    expect(register.getState().checkout.tip).toBe(tip);
    await actions.onPrepareCashCheckout();
    expect(ticket()).toMatchObject({ checkoutStatus: 'completed', selectedTipPercent: next });
  });

  // Each row is something that can change the total while the prompt is open: a dish added at the
  // register, or a tip chosen by the customer.
  test.each([
    ['A cart that changed', ({ onAddCustomProduct }: RestaurantPosActions) => onAddCustomProduct(30)],
    ["A tip from the customer's display", ({ onTipChange }: RestaurantPosActions) => onTipChange(20)],
  ])('%s under the PIN prompt is not paid with the change of before', async (_, meanwhile) => {
    // The policy asks for a PIN on each sale, which gives the payment a point where it waits for
    // the cashier.
    const script = {
      'GET pos/policy': { security: { perSalePin: true } },
      'POST pos/sale-authorization/pin': { id: 1, authorizationToken: 'granted', expiresAt: Date.now() + 60_000 },
    };
    const { actions, register, state, bodiesOf } = await openSale({ script });
    // The change of 9.2 was worked out for a total of 10.8. Once the total moves, that number is
    // wrong, and handing it out would leave the drawer short.
    const paying = actions.onPrepareCashCheckout({ cashTendered: 20, changeDue: 9.2 });
    await settle();
    meanwhile(actions);
    // The PIN itself is accepted, so the refusal can only come from comparing the ticket again
    // after the prompt.
    await register.salePinPrompt.submit('1234');
    await paying;
    expect([state().error, bodiesOf(PAY_CASH)]).toEqual([expect.stringMatching(/^The ticket changed/), []]);
  });

  test('a ticket whose card may be on the reader is not paid again after reconnecting', async () => {
    // The ticket opens online with a negative order id, as offline work leaves behind. Paying it
    // as an ordinary order could take the money twice, so the refusal comes before the order is
    // saved.
    const { actions, state, bodiesOf } = await openSale({ ticket: { latestOrderId: -1_000_000_001 } });
    await actions.onPrepareCashCheckout();
    expect([state().error, bodiesOf(SAVE_ORDER)]).toEqual([expect.stringMatching(/preserved for review/), []]);
  });

  test('a slow search and late deals leave a running payment alone', async () => {
    // Two independent holds let the search finish, and the deals arrive, while the payment is
    // still open.
    const [search, payment] = [heldReply(), heldReply()];
    const { actions, core, service, state } = await openSale({
      script: { [PAY_CASH]: payment.reply },
      ticket: { cart: [cartLine({ quantity: 3 })] },
    });
    service.script['GET product/25/0'] = search.reply;
    void actions.onSearchChange('burr');
    const paying = actions.onPrepareCashCheckout();
    await settle();
    await search.release([]);
    const terms = {
      dealType: 'AUTOMATIC_QUANTITY',
      pricingMode: 'VOLUME_TIER',
      fixedPrice: 0,
      requiredQuantity: 3,
    } as const;
    // The dish has quantity 3 and so meets minQuantity 3. At 8 apiece the deal would lower the
    // price of a ticket whose payment has already been sent.
    const priceTiers = [{ minQuantity: 3, unitPrice: 8 }];
    const options = [{ id: 1, productId: 1, quantity: 1, priceAdjustment: 0 }];
    const slots = [{ id: 1, name: 'Tacos', minSelections: 1, maxSelections: 3, options }];
    core.setState({ packDeals: [{ id: 1, name: 'Three for 24', active: true, ...terms, priceTiers, slots }] });
    await settle();
    // The finished search would normally leave the register ready. It has to stay loading, since
    // that is what shows that the payment is still running.
    expect(state().status).toBe('loading');
    await payment.release({});
    await paying;
    // The total is still 3 x 10.8 = 32.4, the amount the payment started with, and not one
    // repriced by the deal.
    expect(state().cashConfirmation).toMatchObject({ totalDue: 32.4 });
  });

  test('a lock waits for the payment', async () => {
    const payment = heldReply();
    const { actions, ticket } = await openSale({ script: { [PAY_CASH]: payment.reply } });
    const paying = actions.onPrepareCashCheckout();
    await settle();
    // The lock is asked for while the payment is unanswered. Both must hold in the end: the sale
    // was completed with its session intact, and the register is locked.
    lockNativeRegister();
    await payment.release({});
    await paying;
    expect([ticket().checkoutStatus, getNativeRegisterAccess().locked]).toEqual(['completed', true]);
  });

  test('a look at another tab during the payment costs neither the drawer that was chosen by hand nor the change due', async () => {
    const payment = heldReply();
    const { actions, register, state } = await openSale({ script: { [PAY_CASH]: payment.reply } });
    await actions.onStationSelectContext(4);
    // Drawer 8 is picked by hand, so it differs from what a fresh lookup of the session might
    // choose.
    await actions.onDrawerSelectContext(8);
    unlockRegister();
    const paying = actions.onPrepareCashCheckout({ cashTendered: 20 });
    await settle();
    // Coming back to the register refreshes it in the middle of the payment. That refresh must
    // neither replace the chosen drawer nor clear the result that the payment is about to write.
    register.resume();
    await settle();
    await payment.release({});
    await paying;
    expect([getActiveCashierSession().drawerId, state().cashConfirmation?.changeDue]).toEqual([8, 9.2]);
  });

  test('after a change of cashier the result is dropped, and the register is free to find the order paid', async () => {
    const payment = heldReply();
    const { actions, core, state } = await openSale({ script: { [PAY_CASH]: payment.reply } });
    const paying = actions.onPrepareCashCheckout();
    await settle();
    // The answer now belongs to a cashier who is no longer there, so it must not show its
    // confirmation or clear the cart for the new one.
    setActiveCashierSession({ cashierId: 20 });
    await payment.release({});
    await paying;
    expect(state()).toMatchObject({ status: 'ready', cashConfirmation: null, ticket: { cart: [{}] } });
    // Dropping the result must still release the payment guard. If it stayed set, the new cashier
    // could not try again and learn that the order is paid.
    expect(core.isPaymentInProgress()).toBe(false);
  });

  // Columns are automatic printing, opening the drawer, the note on the confirmation and the
  // message. A missing receipt changes the main message, while a drawer that did not open is only
  // told on the confirmation.
  test.each([
    [true, false, /^Receipt not printed automatically: /, /^Cash sale saved\. No receipt printer is set up\./],
    [false, true, /^Cash drawer did not open: /, /^Cash payment recorded/],
  ])('without a printer the sale stands (receipt %s, drawer %s)', async (prints, opens, receipt, message) => {
    const { actions, state } = await openSale();
    // The settings are saved after the register has opened, so the checkout has to read them at
    // the time of the sale.
    await Promise.all([saveAutoPrintEnabled(prints), saveOpenDrawerOnCash(opens)]);
    await actions.onPrepareCashCheckout();
    expect(state().cashConfirmation?.receiptStatusMessage).toMatch(receipt);
    expect(state().message).toMatch(message);
    // Printing by hand fails too, and must put printingReceipt back to false, or the button would
    // look busy forever.
    await actions.onPrintCashReceipt();
    expect(state().cashConfirmation).toMatchObject({
      printingReceipt: false,
      receiptStatusMessage: expect.stringMatching(/^Receipt print failed: /),
    });
  });

  // With automatic printing the message said that no receipt came out, and a later print makes
  // that untrue, so it is replaced. Without it the message was about the payment and remains true,
  // so it stays.
  test.each([
    [true, /^Cash sale saved\. No receipt printer/, 'Receipt sent to printer.'],
    [false, /^Cash payment recorded/, 'Cash payment recorded for order #44.'],
  ])('a receipt printed later replaces only the news that it was not (%s)', async (prints, before, after) => {
    // A real socket stands in for the printer. resume() reads and discards the bytes, so the
    // sender is not held up by a full buffer.
    const printer = createServer((socket) => socket.resume());
    onTestFinished(() => void printer.close());
    // Port 0 lets the system pick a free one, which is why the number is read back from the server
    // once it is listening.
    await once(printer.listen(0, '127.0.0.1'), 'listening');
    const { port } = asRecord(printer.address());
    const { actions, state } = await openSale();
    await saveAutoPrintEnabled(prints);
    await actions.onPrepareCashCheckout();
    expect(state().message).toMatch(before);
    const transport = { kind: 'tcp', host: '127.0.0.1', port: Number(port) } as const;
    // The printer is set up only after the sale, so the automatic print had nowhere to go and the
    // one by hand succeeds.
    await saveRoledPrinters([{ id: 'counter', label: 'Counter', role: 'receipt', transport }]);
    await actions.onPrintCashReceipt();
    expect([state().cashConfirmation?.receiptStatusMessage, state().message]).toEqual([
      'Receipt sent to printer.',
      after,
    ]);
  });
});

test("the change is shown, and the next guest's sale can be charged, while the receipt waits for its printer", async () => {
  const printer = heldReply();
  const { actions, service, state, bodiesOf } = await openSale();
  // The print job asks for its layout first, so holding this request stalls the receipt after the
  // payment has been recorded.
  service.script['GET configuration/getByParameter/ReceiptLayoutV1'] = printer.reply;
  await saveAutoPrintEnabled(true);
  const first = actions.onPrepareCashCheckout({ cashTendered: 20 });
  // The action is still pending here, but the change is on the screen already: the cashier must
  // not wait for a printer to hand out 9.2.
  await settle();
  expect(state().cashConfirmation).toMatchObject({ changeDue: 9.2, printingReceipt: true });

  actions.onDismissCashConfirmation();
  actions.onAddCustomProduct(5);
  // The payment guard must be free before printing ends, otherwise a slow printer would block the
  // next guest.
  expect(await actions.onPreflightCharge()).toBe(true);
  // The second sale asks for the layout as well, so it gets an immediate answer instead of the
  // held one.
  service.script['GET configuration/getByParameter/ReceiptLayoutV1'] = {};
  await printer.release({});
  await first;
  // The confirmation that would have said so is closed.
  expect(state()).toMatchObject({
    message: expect.stringMatching(/^Cash sale saved\. No receipt printer/),
    cashConfirmation: null,
  });
  // The cart with the custom product survived the late end of the first sale, so it can be paid as
  // a second sale.
  await actions.onPrepareCashCheckout();
  expect(bodiesOf(PAY_CASH)).toHaveLength(2);
});

test('cash on delivery is not taken at the register', async () => {
  // The refusal depends on a field of the order form together with the order type, not on the
  // payment option that is selected.
  const ticket = { selectedOrderTypeId: 3, checkoutFieldValues: { 'Payment Mode': 'CASH_ON_DELIVERY' } };
  const { actions, state } = await openSale({ ticket });
  expect([await actions.onPreflightCharge(), state().error]).toEqual([false, expect.stringMatching(/driver collects/)]);
});

describe('offline', () => {
  const LOST = { code: 'READER_DISCONNECTED', message: 'The reader is out of reach.' };

  // Opens a register that is ready to sell without a network. The operator, the catalog and the
  // policy must be in place while the service still answers, so the connection is cut near the
  // end.
  async function openOffline(ticket: Partial<RestaurantPosTicket> = {}) {
    // Product replies are keyed by method and path with the query cut off. The policy lasts one
    // hour and allows 50,000 cents, so neither its age nor its limit stands in the way of a sale
    // of 1080 cents.
    const opened = await openSale({
      ticket,
      script: {
        'POST native-offline-grants': grantForTest(),
        ...Object.fromEntries(
          PRODUCTS.map((product) => [`GET ${Endpoint.PRODUCT_POS_DETAIL(product.id)}`.replace(/\?.*/, ''), product]),
        ),
        'GET payment/fees/offline-policy': {
          offlineEnabled: true,
          effectiveFrom: 0,
          expiresAt: Date.now() + 3_600_000,
          maxOfflineAgeMs: 3_600_000,
          currency: 'usd',
          maxOfflineAmountCents: 50_000,
          policySnapshotId: 'p1',
        },
      },
    });
    const { snapshot } = opened.state();
    if (!snapshot) throw new Error('The store did not load.');
    // The session's cashier 12 is the same person for whom the offline operator is prepared below.
    setActiveCashierSession({ cashierId: 12, stationId: 4, drawerId: 6 });
    unlockRegister();
    await prepareOfflineOperator('123456', { id: 12, role: 'OWNER' });
    await prepareOfflineCatalog({ ...snapshot, initialProductsComplete: true });
    connectivityStore.setNetworkConnected(false);
    // The policy arrives asynchronously. Without this wait, a test could press a payment action
    // before the register knows what it may do offline.
    await vi.waitFor(() => expect(opened.core.security.getPolicy()).not.toBeNull());
    return opened;
  }

  test('cash goes into the ledger, and has its local id for an order', async () => {
    const { actions, state } = await openOffline();
    // The dialogs are answered in the order given: first the switch to offline selling, then the
    // confirmation that the cash was received.
    await answeringDialogs(actions.onPrepareCashCheckout({ cashTendered: 20 }), ENABLE_OFFLINE, CASH_RECEIVED);
    expect(state()).toMatchObject({ status: 'ready', ticket: { cart: [] }, cashConfirmation: { changeDue: 9.2 } });
    // Orders made on the device have negative ids, so they cannot collide with those of the
    // service.
    expect(state().cashConfirmation?.orderId).toBeLessThan(0);
  });

  // With a printer for the kitchen alone, the cashier is warned that the cook has nothing on
  // paper. With the role "both" no warning is given.
  test.each([
    ['kitchen', 'The kitchen has no ticket of this order yet. Make sure the cook knows of it.'],
    ['both', null],
  ] as const)('with a printer for "%s", whoever saves or sells hears of the kitchen: %s', async (role, notice) => {
    const { actions, state } = await openOffline({ selectedOrderTypeId: 1 });
    const transport = { kind: 'tcp', host: '127.0.0.1', port: 9 } as const;
    await saveRoledPrinters([{ id: 'tcp:127.0.0.1:9', label: 'Grill', role, transport }]);
    await saveAutoPrintEnabled(true);
    const toast = vi.spyOn(toastMessage, 'warningToastWith15Seconds').mockReturnValue();
    await actions.onSaveTicket();
    expect(state().message).toMatch(/^Order saved offline/);
    // The notice is shown once for a save, and not at all where it is null.
    expect(toast.mock.calls).toEqual(notice ? [[notice]] : []);

    actions.onAddCustomProduct(5);
    // A sale carries the same notice on its confirmation instead of relying on the toast.
    await answeringDialogs(actions.onPrepareCashCheckout(), ENABLE_OFFLINE, CASH_RECEIVED);
    expect(state().cashConfirmation).toMatchObject({
      kitchenNotice: notice,
      receiptStatusMessage: expect.stringMatching(/^Offline receipt not printed/),
    });
  });

  test('Test Mode opens no reader', async () => {
    const { actions, state } = await openOffline();
    actions.onTestModeChange(true);
    // The mode has to take effect before the payment option that goes with it is selected.
    await settle();
    actions.onPaymentOptionSelect(-999);
    await actions.onPrepareCardPresentCheckout();
    expect(state()).toMatchObject({
      terminalPayment: null,
      error: expect.stringMatching(/^Test Mode charges no card/),
    });
  });

  test('a ticket without a key gets one, by which its payment is found again', async () => {
    // The key is emptied on purpose. A payment without one could not be matched with its ticket
    // after a restart.
    const { actions, core, ticket } = await openOffline({ clientOrderKey: '', selectedPaymentCapabilityId: 2 });
    await answeringDialogs(actions.onPrepareCardPresentCheckout(), ENABLE_OFFLINE);
    expect(ticket().clientOrderKey).toMatch(/^offline-card-\d{13}-[\da-z]+$/);
    // The sheet is closed before the ticket changes to cash, so that the second half starts
    // without a card under way.
    await actions.onDismissTerminalPayment();
    core.changeTicket({ clientOrderKey: '', selectedPaymentCapabilityId: 1 });
    // Offline selling was enabled above and is not asked about again, so the only dialog is the
    // one about the cash. Cancelling it still leaves the new key on the ticket, because the key is
    // given before the question is asked.
    await answeringDialogs(actions.onPrepareCashCheckout(), 'Cancel');
    expect(ticket().clientOrderKey).toMatch(/^offline-[\da-z]{8}-[\da-z]+$/);
  });

  test('a cash sale goes to the kitchen once it is uploaded, under the number that it got', async () => {
    const { actions, service, state } = await openOffline();
    service.script['POST order/44/kitchen-print-request'] = { message: 'Queued.' };
    const transport = { kind: 'tcp', host: '10.0.0.1', port: 9100 } as const;
    await saveRoledPrinters([{ id: 'tcp:10.0.0.1:9100', label: 'Grill', role: 'kitchen', transport }]);
    await answeringDialogs(actions.onPrepareCashCheckout(), ENABLE_OFFLINE, CASH_RECEIVED);
    await actions.onSendToKitchen();
    // The sale has only a local id so far, and the kitchen request needs the number of an order
    // that the service knows.
    expect(state().error).toMatch(/^Sync this offline order/);

    const [row] = await nativeCashRows();
    const clientSaleId = row?.sale.clientSaleId ?? '';
    const answer = { clientSaleId, financialStatus: 'CASH_RECORDED', revision: 1, complianceStatus: 'ACCEPTED' };
    // The receipt is written into the ledger directly, in place of an upload. It links the local
    // sale to order 44, which the next send has to look up.
    await (await offlineCashLedger()).recordReceipt(clientSaleId, { ...answer, orderId: 44 });
    connectivityStore.setNetworkConnected(true);
    await answeringDialogs(actions.onSendToKitchen(), 'Send to kitchen');
    expect(state()).toMatchObject({ error: null, message: 'Queued.' });
  });

  // Columns are the state of the cash, the way of paying again, the decision, the refusal and the
  // lines left. While the cash is unconfirmed, the cart keeps its line, since the sale may still
  // have to be finished. Once it counts as collected, the cart is emptied with the refusal.
  test.each([
    ['is unconfirmed', 'online', null, /^Cash confirmation is pending/, 1],
    ['was confirmed in device work', 'online', 'COLLECTED', /already paid on this device/, 0],
    ['was confirmed in device work', 'by card', 'COLLECTED', /already paid on this device/, 0],
    ['was confirmed in device work', 'as a saved order', 'COLLECTED', /already paid on this device/, 0],
    ['was confirmed in device work', 'with a coupon', 'COLLECTED', /already paid on this device/, 0],
  ] as const)('a ticket whose cash %s is not paid again %s', async (_, way, decision, refusal, lines) => {
    const { actions, service, state, ticket, bodiesOf } = await openOffline();
    service.script['GET promo-code/cashier/3/SAVE2'] = { id: 6, active: true, discountType: 'fixed', couponValue: 2 };
    // The actions are called off another object here, so they must not depend on their own "this".
    const pay = {
      online: actions.onPrepareCashCheckout,
      'by card': actions.onPrepareCardPresentCheckout,
      'as a saved order': actions.onSaveTicket,
      'with a coupon': () => actions.onApplyCouponCode('SAVE2'),
    };
    // Cancelling the second dialog leaves the intent stored but undecided, which is the state that
    // the first row examines.
    await answeringDialogs(actions.onPrepareCashCheckout(), ENABLE_OFFLINE, 'Cancel');
    // The decision is made outside the checkout, so the open ticket has to find it in the ledger
    // by its key.
    if (decision) await reviewCashIntent(cashSaleIdOf(ticket().clientOrderKey), decision);
    // Two ways are tried with a connection and two without, because the check has to come before
    // the split between online and offline.
    connectivityStore.setNetworkConnected(way === 'online' || way === 'with a coupon');
    await settle();
    actions.onPaymentOptionSelect(2);
    await pay[way]();
    expect(state()).toMatchObject({ error: expect.stringMatching(refusal), terminalPayment: null });
    expect([ticket().cart.length, bodiesOf(CREATE_ORDER)]).toEqual([lines, []]);
  });

  // The refusal names the order, so that staff can find the one that will be left over.
  const RING_UP_AGAIN = /If nobody has paid yet, remove all items, ring them up again, .* order #44\./;

  test.each([
    ['in cash', 1, 'onPrepareCashCheckout', [ENABLE_OFFLINE, CASH_RECEIVED]],
    ['by card', 2, 'onPrepareCardPresentCheckout', [ENABLE_OFFLINE]],
  ] as const)('a guest whose dishes the kitchen has pays %s as the refusal says', async (_, option, pay, answers) => {
    // Order 44 exists at the service, so while offline nobody can tell whether it was paid
    // elsewhere.
    const { actions, state, ticket } = await openOffline({ latestOrderId: 44, selectedPaymentCapabilityId: option });
    await actions[pay]();
    expect(state().error).toMatch(RING_UP_AGAIN);
    // This follows the advice of the refusal step by step. Emptying the cart must cut the tie to
    // order 44, or the new dishes would meet the same refusal.
    for (const { lineId } of ticket().cart) actions.onRemoveLine(lineId);
    actions.onAddCustomProduct(10);
    await answeringDialogs(actions[pay](), ...answers);
    expect(state().error).toBeNull();
    // The sale got a local id of its own and did not pay order 44 under its old number.
    expect(ticket().latestOrderId).toBeLessThan(0);
  });

  test('after a payment whose answer was lost, nobody is told to ring the dishes up again and take it twice', async () => {
    const { actions, service, state } = await openOffline();
    connectivityStore.setNetworkConnected(true);
    // The request fails without an answer, so the service may or may not have recorded the cash.
    service.script[PAY_CASH] = new TypeError('Network request failed');
    // The clock is replaced only now, because opening the register waits in real time. The ten
    // seconds let the waits inside the payment run out at once.
    vi.useFakeTimers();
    const paying = actions.onPrepareCashCheckout();
    await vi.advanceTimersByTimeAsync(10_000);
    await paying;
    connectivityStore.setNetworkConnected(false);
    await actions.onPrepareCashCheckout();
    expect(state()).toMatchObject({
      error: expect.stringMatching(
        /another payment\. Once back online, press Charge again, and keep any cash [^.]*\.$/,
      ),
      ticket: { latestOrderId: 44 },
    });
  });

  test.each([
    ['online', /preserved for review/],
    ['offline', /prior order work/],
  ])('a draft that lost its started card takes no cash %s, and is not called paid', async (way, refusal) => {
    const { actions, state, core } = await openOffline({ selectedPaymentCapabilityId: 2 });
    await answeringDialogs(actions.onPrepareCardPresentCheckout(), ENABLE_OFFLINE);
    // The id has to be read before the sheet is dismissed, since that clears terminalPayment.
    const intentId = state().terminalPayment?.nativeOfflineIntentId ?? '';
    await actions.onDismissTerminalPayment();
    // Marks the intent as started after the ticket has let go of it. From here on, a card may have
    // been charged without the draft knowing.
    await beginNativeCard(intentId);
    core.changeTicket({ selectedPaymentCapabilityId: 1 });
    connectivityStore.setNetworkConnected(way === 'online');
    await settle();
    await actions.onPrepareCashCheckout();
    // Both refusals leave the result open: no confirmation appears, because nothing proves that
    // the card went through.
    expect(state()).toMatchObject({ error: expect.stringMatching(refusal), cashConfirmation: null });
  });

  /** The reader has been asked for a card. */
  async function openReader(trouble: Partial<FakeCardReader>) {
    // The reader is put in place before the register opens. The given trouble overrides parts of a
    // working fake.
    const reader = (testDevice.cardReader = Object.assign(createFakeCardReader(), trouble));
    await reader.initialize();
    const { actions, state } = await openOffline({ selectedPaymentCapabilityId: 2 });
    // Else the report of the failure gets through, and the register is online.
    testDevice.fetch = () => Promise.reject(new TypeError('Network request failed'));
    await answeringDialogs(actions.onPrepareCardPresentCheckout(), ENABLE_OFFLINE);
    const { terminalPayment } = state();
    if (!terminalPayment) throw new Error('No sheet was opened.');
    // 10.8 in dollars becomes 1080 in cents.
    expect(terminalPayment).toMatchObject({ totalCents: 1080, currency: 'USD' });
    // The flow gets a copy of the payment as it was when the sheet opened, so it can still report
    // on it after the state has dropped the sheet.
    const sheet = createCardReaderFlow(() => ({
      ...terminalPayment,
      mode: 'card_present',
      onSuccess: actions.onTerminalPaymentSuccess,
      onDecline: () => void actions.onTerminalPaymentDecline(),
      onClose: () => void actions.onDismissTerminalPayment(),
    }));
    sheet.start();
    // Not awaited, because with a reader that hangs it would not end by itself. It is returned
    // inside an object, since an async function that returned the promise directly would wait for
    // it.
    const paying = sheet.pay();
    // Cancelling before the reader is asked for a card would be a different and easier case.
    await vi.waitFor(() => expect(reader.calls.at(-1)?.name).toMatch(/^(collect|confirm)/));
    await settle();
    return { reader, actions, state, sheet, paying };
  }

  // Nothing was charged in these cases, so the ticket must come free. Only the decline has news
  // for the cashier, as the other two were given up before an answer.
  test.each<[string, Partial<FakeCardReader>, string | null]>([
    ['is left while it waits for a card', { card: 'hangs' }, null],
    [
      'is lost while it reads the card',
      { before: (name) => (name === 'collectPaymentMethod' ? LOST : undefined) },
      null,
    ],
    ['declines the card', { card: 'declines' }, 'The card was declined, and not charged. Take another card, or cash.'],
  ])('a reader that %s leaves the ticket to cash, and the register to whoever goes home', async (_, trouble, error) => {
    const { reader, actions, state, sheet, paying } = await openReader(trouble);
    sheet.cancel();
    await paying;
    await settle();

    expect(state()).toMatchObject({
      terminalPayment: null,
      message: null,
      error,
      ticket: { latestOrderId: null },
    });
    // The second value is what would stop a cashier from handing back the register. A leftover
    // card intent would show up there.
    expect([reader.charged, await nativeOfflineReturnBlocker()]).toEqual([[], null]);
    actions.onPaymentOptionSelect(1);
    // Offline selling was enabled for the card already, so the cash confirmation is the only
    // dialog left.
    await answeringDialogs(actions.onPrepareCashCheckout(), CASH_RECEIVED);
    expect(state().error).toBeNull();
  });

  test('a reader that still waits for a card keeps the ticket from cash', async () => {
    // The sheet is not cancelled here, so a card could still be presented after the cash was
    // taken.
    const { actions, state } = await openReader({ card: 'hangs' });
    actions.onPaymentOptionSelect(1);
    await actions.onPrepareCashCheckout();
    expect(state()).toMatchObject({ error: expect.stringMatching(/prior order work/), cashConfirmation: null });
  });

  test('a card that is turned down after its sheet was closed leaves the ticket to cash as well', async () => {
    const charge = heldReply();
    const { reader, actions, state, sheet, paying } = await openReader({
      // The hook holds back the confirmation and then reports it as cancelled. At that moment the
      // card has been read, and whether it is charged is still open.
      async before(name) {
        if (name !== 'confirmPaymentIntent') return undefined;
        await charge.reply();
        return { code: 'CANCELED', message: 'The command was canceled.' };
      },
    });
    await vi.waitFor(() => expect(reader.calls.at(-1)?.name).toBe('confirmPaymentIntent'));
    // Closing the sheet does not settle the charge, so the ticket stays blocked for cash until the
    // reader has answered.
    sheet.cancel();
    await settle();
    actions.onPaymentOptionSelect(1);
    await actions.onPrepareCashCheckout();
    expect(state().error).toMatch(/prior order work/);

    await charge.release();
    // The end of the flow is what writes down that the card was not charged, so cash is tried
    // again only after it.
    await paying;
    await answeringDialogs(actions.onPrepareCashCheckout(), CASH_RECEIVED);
    expect(state()).toMatchObject({ error: null, ticket: { cart: [] } });
  });

  test('an accepted card ends the sale under its local id, with nothing sent, and the cashier hears of the kitchen', async () => {
    const { actions, service, state } = await openOffline({ selectedPaymentCapabilityId: 2 });
    const transport = { kind: 'tcp', host: '127.0.0.1', port: 9 } as const;
    await saveRoledPrinters([{ id: 'tcp:127.0.0.1:9', label: 'Grill', role: 'kitchen', transport }]);
    const toast = vi.spyOn(toastMessage, 'warningToastWith15Seconds').mockReturnValue();
    await answeringDialogs(actions.onPrepareCardPresentCheckout(), ENABLE_OFFLINE);
    // Kept from before the sale ends, because success clears the sheet that holds it.
    const latestOrderId = state().terminalPayment?.orderId;
    // The second argument says that the payment is stored on the reader, so it is not reported to
    // the service as an ordinary card payment.
    await actions.onTerminalPaymentSuccess('pi_1', true);
    expect(state()).toMatchObject({ terminalPayment: null, ticket: { cart: [], latestOrderId } });
    expect(service.sent().filter((line) => line.startsWith('POST order'))).toEqual([]);
    await settle();
    expect(toast.mock.calls).toEqual([[expect.stringMatching(/^The kitchen has no ticket/)]]);
  });
});

describe('cards', () => {
  const RECORD = 'POST order/payment/paid/card-reader/44/pi_1';

  // Opens the sheet through the ordinary online route, which creates order 44 first. The tests
  // then call the callbacks of the sheet themselves, with no reader involved.
  async function openReaderSheet() {
    const opened = await openSale({
      ticket: { selectedPaymentCapabilityId: 2 },
      script: { 'POST payment-gateway/client/stripe/client_secret/3': { clientSecret: 'pi_1_secret_a' } },
    });
    await opened.actions.onPrepareCardPresentCheckout();
    expect(opened.state()).toMatchObject({ error: null, terminalPayment: { orderId: 44, totalCents: 1080 } });
    return opened;
  }

  test('a failed recording rejects with the sheet open, and the next one ends the sale', async () => {
    const { actions, service, state } = await openReaderSheet();
    service.script[RECORD] = failure(409, 'Try again.');
    // The rejection tells the sheet that the payment is not recorded yet. If the error were only
    // shown, the sheet would close on a card that has been charged.
    await expect(actions.onTerminalPaymentSuccess('pi_1')).rejects.toThrow('Try again.');
    expect(state()).toMatchObject({ terminalPayment: { orderId: 44 }, ticket: { latestOrderId: 44 } });

    service.script[RECORD] = {};
    // The retry uses the same payment id, so the charge is recorded and not made a second time.
    await actions.onTerminalPaymentSuccess('pi_1');
    expect(state()).toMatchObject({
      terminalPayment: null,
      ticket: { cart: [], latestPaymentIntentId: 'pi_1' },
      cashConfirmation: { method: 'card', totalDue: 10.8 },
    });
  });

  // The order now costs 13.8 and the card brought 10.8, so 3 are open. The card part is recorded,
  // but marking the order as paid is refused. The sheet closes because its own payment is settled,
  // while the ticket keeps the order for the rest.
  test('a typed card whose order owes more by now is on it, and its sheet has nothing more to ask', async () => {
    const { actions, core, service, state } = await openSale({ ticket: { latestOrderId: 44 } });
    const manualCardPayment = { publishableKey: 'pk', clientSecret: 'pi_1_secret_a', totalCents: 1080, orderId: 44 };
    core.setState({ manualCardPayment });
    Object.assign(service.script, {
      'GET order/admin/44': {
        id: 44,
        paid: false,
        totalAmount: 13.8,
        orderPaymentModelList: [{ paymentType: 'card', amount: 10.8 }],
      },
      'POST order/payment/partial-pay/manual-card/44': {},
      'PATCH order/paid/44': failure(400, 'Payment does not cover the order balance.'),
    });
    await actions.onManualCardPaymentSuccess('pi_1');
    expect(state()).toMatchObject({
      manualCardPayment: null,
      error: expect.stringContaining('owes more by now. Take the rest under Orders.'),
      ticket: { cart: [{}], latestOrderId: 44 },
    });
  });

  test('a recording that fails after a change of cashier still rejects, so that the sheet keeps the payment', async () => {
    const { actions, service, state } = await openReaderSheet();
    // A function as script entry runs when the request comes in, so the cashier changes exactly
    // during the recording.
    service.script[RECORD] = () => {
      setActiveCashierSession({ cashierId: 20 });
      return failure(409, 'Try again.');
    };
    // For other results a change of cashier means silence. Here the failure must still reach the
    // sheet, which alone knows of the charged card.
    await expect(actions.onTerminalPaymentSuccess('pi_1')).rejects.toThrow();
    expect(state()).toMatchObject({ status: 'ready', terminalPayment: { orderId: 44 } });
  });

  // Columns are the case, stored, verified and the message. In one case the payment is already
  // confirmed, in the other the reader will send it later, so a recording from here would be one
  // too many.
  test.each([
    ['verified', false, true, 'Square payment verified for order #44.'],
    [
      'stored on the reader',
      true,
      false,
      'Card payment stored offline on reader. It will sync when connectivity returns.',
    ],
  ])('a payment that is %s is not recorded from here', async (_, stored, verified, message) => {
    const { actions, state, bodiesOf } = await openReaderSheet();
    connectivityStore.setNetworkConnected(!stored);
    await actions.onTerminalPaymentSuccess('pi_1', stored, verified);
    expect(state()).toMatchObject({ message, terminalPayment: null, ticket: { cart: [] } });
    expect(bodiesOf(RECORD)).toEqual([]);
  });

  test.each([
    [true, { cart: [{}], latestOrderId: 44, checkoutStatus: 'review' }],
    [false, { cart: [], latestOrderId: null }],
  ])('a decline that keeps the order: %s', async (preserveOrderForRetry, ticket) => {
    const { actions, state } = await openReaderSheet();
    // The answer is returned directly and not as a promise, so the sheet can decide about a retry
    // at once.
    expect(actions.onTerminalPaymentDecline({ preserveOrderForRetry })).toEqual({ orderId: 44, retryAllowed: true });
    expect(state()).toMatchObject({ terminalPayment: null, ticket });
  });

  test('the news of a declined card ends with the next ticket', async () => {
    const { actions, state } = await openReaderSheet();
    actions.onTerminalPaymentDecline();
    expect(state().message).toMatch(/^Payment was declined for order #44/);
    // The new dish starts the next ticket, so the cart holds one line and the old message would
    // now speak of the wrong order.
    actions.onAddCustomProduct(4);
    expect(state()).toMatchObject({ message: null, ticket: { cart: [{}] } });
  });

  test('Test Mode records a mock and opens no sheet', async () => {
    const { actions, state } = await openSale();
    actions.onTestModeChange(true);
    await settle();
    actions.onPaymentOptionSelect(-999);
    // An order is still made, as the message names its number, but the sheet for typing a card
    // stays shut.
    await actions.onPrepareManualCardCheckout();
    expect(state()).toMatchObject({
      message: 'Test Mode mock card payment recorded for order #44.',
      manualCardPayment: null,
      cashConfirmation: { receiptStatusMessage: 'Test Mode receipt is ready to print.' },
    });
  });

  // The kind of store is checked before the selected option. A cannabis store hears that cards are
  // not available, and is not told to choose a reader that it could not use.
  test.each([
    ['cannabis', /unavailable for cannabis/],
    ['restaurant', /^Select a card reader/],
  ])('with cash selected, a %s store refuses before any order', async (businessType, refusal) => {
    const { actions, state, bodiesOf } = await openSale({ businessType, ticket: { selectedPaymentCapabilityId: 1 } });
    await actions.onPrepareCardPresentCheckout();
    expect([state().error, bodiesOf(CREATE_ORDER)]).toEqual([expect.stringMatching(refusal), []]);
  });
});

test.each([true, false])(
  'a card for a dish on the house is refused before anything is sent (online: %s)',
  async (online) => {
    const { actions, service, state } = await openSale({ ticket: { selectedPaymentCapabilityId: 2 } });
    connectivityStore.setNetworkConnected(online);
    // A discount of 100 percent brings the total to 0, and there is nothing to charge to a card.
    actions.onUpdateLineDiscount('a', { label: 'On the house', mode: 'percent', value: 100 });
    await settle();
    // Counted after settling, so that requests caused by the discount are not taken for those of
    // the checkout.
    const sent = service.sent().length;
    await actions.onPrepareCardPresentCheckout();
    expect([state().error, service.sent().slice(sent)]).toEqual([
      'This ticket costs nothing. Choose cash, or save the ticket and complete it under Orders.',
      [],
    ]);
    // The cash half needs the service here, because this register was opened without the grant and
    // the catalog that offline selling depends on.
    if (!online) return;
    actions.onPaymentOptionSelect(1);
    await actions.onPrepareCashCheckout();
    expect(state()).toMatchObject({ error: null, ticket: { checkoutStatus: 'completed' } });
  },
);

describe('in a dispensary', () => {
  // Builds a line that needs no quote, so tests about discounts and retries are not stopped by the
  // rule for regulated goods.
  const merchandise = (lineId: string, unitPrice: number) =>
    cartLine({ lineId, unitPrice, cannabisClassification: 'MERCHANDISE' });

  test('a reward must leave a cent on each line, and what is said of it ends with it', async () => {
    // The lines add up to 10. Three lines need a cent each, so at most 9.97 can be taken off: 9.98
    // would leave 2 cents for three lines.
    const cart = [merchandise('a', 5), merchandise('b', 3), merchandise('c', 2)];
    const { actions, state, ticket } = await openSale({ businessType: 'cannabis', ticket: { cart } });
    const reward = { rewardId: 1, rewardName: 'Big', pointsRequired: 10 };
    actions.onApplyLoyaltyReward({ ...reward, discountAmount: 9.98 });
    expect([ticket().loyaltyRedemption, state().error]).toEqual([null, expect.stringContaining('smaller reward')]);
    actions.onApplyLoyaltyReward({ ...reward, discountAmount: 9.97 });
    expect([state().error, state().message]).toEqual([null, 'Reward "Big" applied to this ticket.']);
    // The reward belongs to the guest, so clearing the guest removes it together with the message
    // that announced it.
    actions.onGuestClear();
    expect([ticket().loyaltyRedemption, state().message]).toEqual([null, null]);
  });

  test('the next try at paying says that it is under way, also where the ticket discount ended', async () => {
    const { actions, service, state, ticket } = await openSale({
      businessType: 'cannabis',
      ticket: { cart: [merchandise('a', 5)], selectedGuest: adultGuest() },
      script: { [CREATE_ORDER]: failure(400, 'Refused.') },
    });
    actions.onUpdateCartDiscount({ label: 'Fifth off', mode: 'percent', value: 20 });
    // The discount on the line ends the one on the ticket. The notice about that must not cover
    // the progress message below.
    actions.onUpdateLineDiscount('a', { label: 'Dollar off', mode: 'fixed', value: 1 });
    await actions.onPrepareCashCheckout();
    expect(state().error).toBe('Refused.');
    const slow = heldReply();
    service.script[CREATE_ORDER] = slow.reply;
    const paying = actions.onPrepareCashCheckout();
    await settle();
    // Read while the second create is held, since both the old error and the progress text are
    // gone once it has answered.
    expect([state().message, ticket().checkoutError]).toEqual(['Recording cash payment...', null]);
    // The held request is answered so that the payment ends within this test and does not run on
    // into the next.
    await slow.release(failure(400, 'Refused.'));
    await paying;
  });

  test('a regulated line without a quote is not paid', async () => {
    // The line has a barcode but no quote. Both the preflight and the payment itself must refuse
    // it, because the payment can be called without the preflight.
    const cart = [cartLine({ cannabisClassification: 'REGULATED', productCannabisModel: { barcodeId: 'B-1' } })];
    const { actions, state, bodiesOf } = await openSale({ businessType: 'cannabis', ticket: { cart } });
    expect(await actions.onPreflightCharge()).toBe(false);
    await actions.onPrepareCashCheckout();
    expect([state().ticket.checkoutStatus, bodiesOf(CREATE_ORDER)]).toEqual(['error', []]);
  });

  test('a cart that changes during the preflight leaves the register ready, and the sheet shut', async () => {
    const { actions, core, state } = await openSale({
      businessType: 'cannabis',
      ticket: { cart: [merchandise('a', 5)] },
    });
    // The stub changes the price from 5 to 6 before it answers, so its order 44 was made for a
    // cart that no longer exists.
    vi.spyOn(checkoutRepository, 'preflightCannabisCheckout').mockImplementation(async () => {
      core.changeTicket({ cart: [merchandise('a', 6)] });
      return { orderId: 44 };
    });
    expect(await actions.onPreflightCharge()).toBe(false);
    // Order 44 must not be attached to the ticket, or the changed cart would be paid at the old
    // price. The status returns to ready, so the cashier can simply charge again.
    expect(state()).toMatchObject({ status: 'ready', ticket: { latestOrderId: null } });
  });
});
