/*
 * Plays a whole business day through the real API client against the demo, once as a restaurant
 * and once as a cannabis shop. The helper functions are the parts of that day, and the main test
 * runs them in sequence on one session, so later parts see what earlier ones changed. Many calls
 * have no expectation of their own: they pass if they do not reject and if no reply was refused.
 * Refused replies are collected by a wrapper around the demo's fetch, and a stubbed network shows
 * whether anything tried to leave the device. A last test covers a request that has to be refused.
 */
import {
  brivelApi,
  cashierApi,
  httpClient,
  onboardingRepository,
  paymentRepository,
  readGuestOrders,
  registerLocalDemoFetch,
  wasRefused,
} from '@brivel/api';
import { resetCoreState } from '@brivel/core/testing';
import { asRecord } from '@brivel/core/values';
import { testDevice } from '@brivel/device/testing';
import { expect, test, vi } from 'vitest';
import { installLocalDemo, localDemoFetch } from './install';
import { activateDemoRuntimeSession, startLocalMobileDemoSession } from './session';
import { LOCAL_DEMO_STAFF_PIN } from './workspace';

const { cannabisCompliance, catalog, guests, loyalty, orders, payments, posPolicy, settings, workforce, workspace } =
  brivelApi;

/**
 * Wide enough for any present timestamp, so records made during the run are within the range.
 */
const ALL_TIME = { storeId: 1, from: 0, to: Number.MAX_SAFE_INTEGER };
const LINE = { productId: 1, quantity: 1, basePrice: 10 };
/**
 * The total equals its one line, 1 × 10. Keep the two in step, as later amounts are worked out
 * from them.
 */
const TICKET = { storeId: 1, totalAmount: 10, orderDetails: [LINE] };

/**
 * Takes the unawaited call, so it can wrap a request directly. A record without an id gives NaN.
 */
const idOf = async (reply: Promise<unknown>) => Number(asRecord(await reply).id);

async function openRegister() {
  // These calls do not use each other's results, so they are sent together, and one rejection
  // fails the test.
  await Promise.all([
    cashierApi.users.getProfile(),
    brivelApi.adminUserSetup.ownerSetupStatus(),
    onboardingRepository.fetchAccessStatus(1),
    onboardingRepository.fetchLegalGate(),
    workspace.fetchStations(1),
    workspace.fetchDrawers(1),
    posPolicy.fetchPosPolicy(1, 'device'),
    settings.fetchCashDrawer(1),
    brivelApi.bootstrap.loadBootstrap({ storeId: 1 }),
    cashierApi.checkoutForms.getByOrderTypeId(1),
    cashierApi.bundles.getActiveByMenu(1),
    cashierApi.coupons.getByStoreAndClientType(1),
    cashierApi.payments.getPaymentConfig(1),
    cashierApi.payments.getStripeAccountForStore(1),
  ]);
}

async function browseCatalog() {
  expect(await cashierApi.menu.getProducts({ menuId: 1, pageSize: 2, pageIndex: 0 })).toHaveLength(2);
  await Promise.all([
    catalog.fetchMenuList(),
    catalog.fetchPosCatalog(1, { storeId: 1 }),
    catalog.fetchAllProductsForMenu(1),
    catalog.fetchProductDetailForPos(1),
    catalog.fetchProductModifiersForPos(1),
    catalog.fetchVariantGroupsForMenu(1),
    catalog.fetchAddOnsForMenu(1),
    catalog.fetchProductTagDefinitions(),
    catalog.resolveProductScan({ code: '1' }),
  ]);
  // Only product 2 is repriced. The sales use product 1, so their amounts stay the same.
  await catalog.updateProduct(2, { basePrice: 12 });
  expect(await catalog.fetchProductById(2)).toMatchObject({ basePrice: 12 });
}

/**
 * Has to run on an unpaid order that already exists, which is why it is handed to `sellForCash` as
 * a step before payment.
 */
async function dispense(orderId: number) {
  await cannabisCompliance.capabilities(1);
  await cannabisCompliance.transitionStatus(1);
  await cannabisCompliance.syncRldInventoryAndRetrieve(1, {});
  await cannabisCompliance.purchaseCost(1, 1);
  await cannabisCompliance.verifyMedicalPatient(1, { medicalCannabisCardId: 'DEMO-MMJ-0102' });
  const sale = { saleMode: 'ADULT_USE', roomType: 'retail' } as const;
  // The quote's id and cart hash are passed on to `dispense`, so the quote has to come first. Sale
  // mode and room are shared through `sale`, which keeps the two requests in agreement.
  const { quoteId, cartHash } = await cannabisCompliance.purchaseLimitQuote(1, {
    ...sale,
    customerId: null,
    medicalVerificationId: null,
    cartRevision: '1',
    fulfillmentMode: 'PICKUP',
    lines: [{ lineId: '1', productId: 1, inventoryId: '990000001', quantity: 1 }],
  });
  // An adult-use sale, so no medical card is given; the card verified above plays no part in it.
  await cannabisCompliance.dispense(orderId, {
    ...sale,
    quoteId: quoteId ?? '',
    cartHash: cartHash ?? '',
    customerType: 'adult-use',
    medicalCannabisCardId: null,
    dispenseType: 'in-store',
  });
  expect(await cannabisCompliance.statusWithAudit(orderId)).toMatchObject({ status: 'COMPLETE' });
  expect(await cannabisCompliance.validateMedicalCard(1, 'NEW-1')).toMatchObject({ usedLast90Days: 0 });
}

/**
 * `beforePayment` gets the order's id after the kitchen steps and before the cash is taken.
 * Without it the sale goes straight on to payment.
 */
async function sellForCash(beforePayment?: (orderId: number) => Promise<void>) {
  await orders.fetchKdsOrderSync(1, 'pos:1');
  await posPolicy.quoteDiscount({ discountType: 'FIXED', subtotalCents: 1000, requestedAmountCents: 100 });
  const id = await idOf(orders.saveRunningOrder(TICKET));
  await orders.updateOrderType(id, 2);
  await orders.updateCheckoutData(id, []);
  await orders.updateTableNumber(id, 2);
  await orders.updateGuest(id, 101);
  await posPolicy.fetchCustomerPosContext(101, 1);
  expect(await loyalty.fetchBalance(101, 1)).toEqual({ balance: 25 });
  // Adds a second line of 10, which brings the order from 10 to 20.
  await orders.addItemToOrder(id, LINE);
  await orders.applyDiscount(id, 1, 2);
  // The discount is taken off again before payment, so the total expected at the end is the full
  // 20.
  await orders.removeDiscount(id);
  await orders.previewKitchenSend(id);
  await orders.commitKitchenSend(id, { printed: true });
  await orders.reserveKitchenAutoPrint(id);
  await orders.completeKitchenAutoPrint(id, { claimToken: 'claim', status: 'SUCCEEDED', failureMessage: null });
  await beforePayment?.(id);
  // Pays exactly the two lines of 10; the order is then expected to be paid with a total of 20.
  await orders.markCashPaid(id, { amount: 20 });
  expect(await loyalty.fetchLoyaltyProgram(1)).toMatchObject({ enabled: false });
  expect(await orders.getAdminOrder(id)).toMatchObject({ paid: true, totalAmount: 20 });
}

async function sellByCardAndReview() {
  const id = await idOf(orders.createCashierCheckout(TICKET));
  await cashierApi.payments.quoteFees({ subtotalCents: 1000 });
  await paymentRepository.getDefaultStripeLocationId(1);
  // Opens a session for 1000 cents, the ticket's total of 10, and cancels it at once, so the
  // payments below start from nothing paid.
  await payments.cancelPaymentSession(await idOf(payments.createPaymentSession({ orderId: id, amountCents: 1000 })));
  await orders.createPartialManualCardPayment(id, { amount: 4 });
  // 4 by manual card and 6 here add up to the ticket's 10.
  await orders.createCardPayment(id, 'intent', { amount: 6 });
  await orders.markOrderAsPaid(id);
  await orders.updateTip(id, 2);
  await orders.fetchTipOwnerAudit(id);
  // Deleted, listed among the deleted orders, then restored. The order matters: the listing has
  // something to show only between the other two calls.
  await cashierApi.orderManagement.delete(id);
  await orders.fetchDeletedCashierOrders(ALL_TIME);
  await cashierApi.orderManagement.restore(id);
  await orders.fetchCashierOrdersByRange(ALL_TIME);
  await orders.fetchUnpaidOrders();
  await orders.fetchInternalOrderNotes(ALL_TIME);
}

async function workShift() {
  await workspace.fetchCashiersForStore(1);
  await workforce.employeeManagementFeature(1);
  await workforce.breakPolicy(1);
  // The PIN yields the user id that every later punch in this shift needs.
  const { id: userId } = await workforce.identifyPin(1, LOCAL_DEMO_STAFF_PIN);
  await posPolicy.verifyCashierPin(userId, LOCAL_DEMO_STAFF_PIN);
  // Clock-in, break and clock-out each build on the state left by the one before, so they are
  // awaited one at a time.
  const punch = { storeId: 1, userId };
  await workforce.clockIn(punch);
  await workforce.startBreak(punch);
  expect(await workforce.status(1, userId)).toMatchObject({ activeSession: { status: 'ON_BREAK' } });
  await workforce.endBreak(punch);
  await workforce.clockOut(punch);
  await workforce.attendance(1, ALL_TIME.from, ALL_TIME.to);
  await workforce.listSchedules(1);
  // Looks for an employee's name, which column headings alone would not supply.
  expect(await workforce.exportCsv(1, ALL_TIME.from, ALL_TIME.to)).toContain('Demo Cashier');
  await settings.closeCashDrawer(1, { amount: 220 });
  await settings.fetchDrawerHistory(1);
}

async function welcomeGuest() {
  const { id } = await guests.createGuest({ firstName: 'Ana', lastName: 'Ruiz', mobileNumber: '5755550199' });
  // Changes the last name before the search below, so finding 'soto' shows both that the update
  // was stored and that case is ignored.
  await guests.updateGuest(Number(id), { lastName: 'Soto' });
  // An array in `toMatchObject` must also match in length, so exactly one guest may be found.
  expect(await guests.fetchGuestsByPage({ pageSize: 20, pageIndex: 0, search: 'soto' })).toMatchObject([{ id }]);
  await guests.fetchGuestByMobileNumber('5755550199', 1);
  await settings.fetchGuestCount(1);
  await settings.searchGuestsByLicense('123', 1);
  await settings.fetchOrdersByCustomerId(101);
  expect(readGuestOrders(await httpClient.get('order/customer/101'))[0]).toMatchObject({ status: 'Completed' });
  await settings.setCustomerOnlineOrderingBan({ customerUserId: 101, ban: true });
  await settings.checkInGuest({ userModel: { id }, checkInTime: Date.now(), tableNumber: null, checkOutTime: null });
  // Comes last, because the update, the search and the check-in all need the guest to exist.
  await guests.deleteGuest(Number(id));
}

async function changeSettings() {
  await settings.updateTaxSettingsForStore(1, { tax: 6 });
  await settings.updateConfiguration({ parameter: 'cashRoundingEnabled', value: '1' });
  // The tax was sent as the number 6 and is read as text. The unrelated write in between must not
  // disturb it.
  expect(await settings.fetchTaxSettingsForStore(1)).toMatchObject({ tax: '6' });
  await settings.fetchCannabisSettingsForStore(1);
  await settings.fetchPrintersForStation(1);
  await settings.patchPrinterConnectionStatus(1, false);
  await settings.fetchScaleForStation(1);
  await settings.fetchFoodPrepLabelItems();
  await settings.fetchUnresolvedSecurityAlerts(1);
  await workspace.updateAccountSettings({ restaurantName: 'Mine' });
}

test.each(['restaurant', 'cannabis'])(
  'the %s demo answers a whole day, and nothing leaves the device',
  async (type) => {
    // Rejects and also counts its calls. Code that swallows the rejection would still be caught by
    // the check at the end.
    const network = vi.fn(() => Promise.reject(new Error('A request left the device.')));
    testDevice.fetch = network;
    resetCoreState();
    installLocalDemo();

    // The client takes some failures for "none", so the replies themselves are watched.
    const refused = new Set<string>();
    registerLocalDemoFetch(async (address, init) => {
      const reply = await localDemoFetch(address, init);
      // A response body can be read only once, so a clone is read here and the client gets the
      // untouched reply.
      if (!reply.ok) refused.add(await reply.clone().text());
      return reply;
    });
    // Started after the watcher is registered, so that requests made while starting the session
    // are watched too.
    activateDemoRuntimeSession(await startLocalMobileDemoSession(type));

    await openRegister();
    await browseCatalog();
    // Only the cannabis day includes dispensing; for the restaurant the step is left out.
    await sellForCash(type === 'cannabis' ? dispense : undefined);
    await sellByCardAndReview();
    await workShift();
    await welcomeGuest();
    await changeSettings();

    // Compared as a list rather than by size, so a failure prints the texts of the refused
    // replies.
    expect([...refused]).toEqual([]);
    expect(network).not.toHaveBeenCalled();
  },
);

test('a change that the demo lacks is refused, so nobody is asked to send it again', async () => {
  resetCoreState();
  installLocalDemo();
  activateDemoRuntimeSession(await startLocalMobileDemoSession('restaurant'));
  const refund = httpClient.post('order/payment/refund', { orderPaymentId: 1, amount: 3 });
  // The catch turns the rejection into a value that `wasRefused` can judge. Had the request
  // succeeded, its reply would be judged instead.
  expect(wasRefused(await refund.catch((error: unknown) => error))).toBe(true);
});
